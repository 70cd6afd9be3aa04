import type { Kind } from '../ownedKind'
import about from './about'
import assets from './assets'
import bankAssets from './bankAssets'
import bankAssetsDetail from './bankAssetsDetail'
import bill from './bill'
import billBook from './billBook'
import billType from './billType'
import calendarEvent from './calendarEvent'
import calendarFeed from './calendarFeed'
import commonInfo from './commonInfo'
import dayView from './dayView'
import diary from './diary'
import feature from './feature'
import icon from './icon'
import link from './link'
import matter from './matter'
import matterType from './matterType'
import schedule from './schedule'
import scheduleLog from './scheduleLog'
import serviceNotice, { noticeRead } from './serviceNotice'
import memo from './memo'
import memoType from './memoType'
import memoVersion from './memoVersion'
import serviceUser from './serviceUser'
import userSuggest from './userSuggest'
import type from './type'
import userFeature from './userFeature'
import userSet from './userSet'
import warn from './warn'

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
