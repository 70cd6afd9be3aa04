import type { Kind } from '../ownedKind'
import about from '../common/about'
import assets from '../books/asset/assets'
import bankAssets from '../books/asset/bankAssets'
import bankAssetsDetail from '../books/asset/bankAssetsDetail'
import bill from '../books/bill/bill'
import billBook from '../books/bill/billBook'
import billType from '../books/bill/billType'
import calendarEvent from '../calendar/calendarEvent'
import calendarFeed from '../calendar/calendarFeed'
import commonInfo from '../common/commonInfo'
import dayView from '../common/dayView'
import diary from '../books/diary/diary'
import feature from '../common/feature'
import icon from '../common/icon'
import link from '../books/website/link'
import matter from '../books/tarbar/matter'
import matterType from '../books/tarbar/matterType'
import schedule from '../books/tarbar/schedule'
import scheduleLog from '../books/tarbar/scheduleLog'
import serviceNotice, { noticeRead } from '../common/serviceNotice'
import memo from '../books/memo/memo'
import memoType from '../books/memo/memoType'
import memoVersion from '../books/memo/memoVersion'
import serviceUser from '../account/serviceUser'
import userSuggest from '../common/userSuggest'
import type from '../common/type'
import userFeature from '../common/userFeature'
import userSet from '../common/userSet'
import warn from '../common/warn'

/** Every record kind that the server keeps; one line a kind. */
export const kinds = [
  about,
  assets,
  bankAssets,
  bankAssetsDetail,
  bill,
  billBook,
  billType,
  calendarEvent,
  calendarFeed,
  commonInfo,
  dayView,
  diary,
  feature,
  icon,
  link,
  matter,
  matterType,
  schedule,
  scheduleLog,
  noticeRead,
  serviceNotice,
  memo,
  memoType,
  memoVersion,
  serviceUser,
  userSuggest,
  type,
  userFeature,
  userSet,
  warn,
] as unknown as readonly Kind[]
