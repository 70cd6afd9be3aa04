import { momentOf } from '../../model/day'
import { version } from '../../package.json'
import serviceUser from '../account/serviceUser'
import type { Book } from '../book'
import calendarEvent from '../calendar/calendarEvent'
import calendarFeed from '../calendar/calendarFeed'
import about from './about'
import { agreements } from './agreements'
import commonInfo from './commonInfo'
import dayView from './dayView'
import feature from './feature'
import icon from './icon'
import { iconRows, iconUrl } from './iconCatalogue'
import serviceNotice, { noticeRead } from './serviceNotice'
import { featureRows } from './tiles'
import type from './type'
import userFeature from './userFeature'
import userSet from './userSet'
import userSuggest from './userSuggest'
import warn from './warn'
import { welcome } from './welcome'

/** Everything that doesn't belong to a record book. Rows that the operator can edit are only created once. */
export default {
  kinds: [
    about,
    calendarEvent,
    calendarFeed,
    commonInfo,
    dayView,
    feature,
    icon,
    noticeRead,
    serviceNotice,
    serviceUser,
    type,
    userFeature,
    userSet,
    userSuggest,
    warn,
  ],
  seed({ store, clock }) {
    icon.seed(
      store,
      iconRows.map(({ id, type, name, drawing }) => ({ id, type, name, url: iconUrl(drawing) })),
    )
    feature.seed(store, featureRows())
    icon.seedOnce(store, [
      { id: 901, type: 1, name: version },
      { id: 911, type: 11, name: version },
    ])
    commonInfo.seedOnce(store, [{ id: 1 }])
    serviceNotice.seedOnce(store, [{ id: 1, ...welcome, createTime: momentOf(clock()), updateTime: momentOf(clock()) }])
    about.seedOnce(store, [{ id: 1, ...agreements }])
  },
} satisfies Book
