import type { Profile, SignedInUser, serviceUser } from './account'
import type { DayRing, calendarEvent, calendarFeed } from './calendarEvent'
import type { Feature, FeatureRow, ViewRow, userFeature } from './feature'
import type { RecordOf } from './fields'
import type { OperationName, Operations } from './operations'
import type { Notice, Suggestion, noticeRead, serviceNotice, userSuggest } from './service'
import type { about, commonInfo, icon, userSet, warn } from './system'
import type { type } from './type'

/*
 * What each operation takes and answers. The four tables below hold what belongs to no record book;
 * a book adds its lines in its own file:
 *
 *   declare module '../kinds' {
 *     interface Kinds { sleep: RecordOf<typeof sleep> }
 *     interface Requests { countSleep: { month: string } }
 *     interface Answers { countSleep: SleepCount }
 *   }
 *
 * The line in `Kinds` is enough for list, detail, save, sort and delete.
 */

/** Each kind's record, as it is kept. */
export interface Kinds {
  about: RecordOf<typeof about>
  calendarEvent: RecordOf<typeof calendarEvent>
  calendarFeed: RecordOf<typeof calendarFeed>
  commonInfo: RecordOf<typeof commonInfo>
  feature: Feature
  icon: RecordOf<typeof icon>
  noticeRead: RecordOf<typeof noticeRead>
  serviceNotice: RecordOf<typeof serviceNotice>
  serviceUser: RecordOf<typeof serviceUser>
  type: RecordOf<typeof type>
  userFeature: RecordOf<typeof userFeature>
  userSet: RecordOf<typeof userSet>
  userSuggest: RecordOf<typeof userSuggest>
  warn: RecordOf<typeof warn>
}

/** Kinds whose lists and details show another record than the kept one. */
export interface Views {
  serviceNotice: Notice
  serviceUser: Profile
  userSuggest: Suggestion
}

/** Operations that take something else than is usual for their end. */
export interface Requests {
  appSortFeature: { userId?: Id; featureId: number }[]
  namePlace: { latitude: number; longitude: number }
}

/** Operations that answer something else than is usual for their end. */
export interface Answers {
  accountExists: boolean
  appQrCode: { uuid: string; secret: string }
  appQrCodeResult: SignedInUser | null
  appView: ViewRow[]
  calendarFeed: string
  getAppUnReadNotice: number
  listDayRings: DayRing[]
  listFeatureNew: FeatureRow[]
  listVisitor: FeatureRow[]
  loginMail: SignedInUser
  namePlace: string | null
  qqLogin: SignedInUser
  renewCalendarFeed: string
  wxLogin: SignedInUser
}

/** An id may travel as the text that a screen's address gave. */
export type Id = number | string

/** A field as it may be sent: a number also as it was typed, a structure also as JSON text. */
type Sent<V> = V extends number ? number | (number extends V ? string : `${V}`) : V extends object ? V | string : V

/** The body of a save: without `id` it creates, with one it changes the fields that are present; null empties one. */
export type Save<K extends keyof Kinds> = { [F in keyof Kinds[K]]?: Sent<Kinds[K][F]> | null } & {
  /** Of lists, what they held before the change: what others have added or taken away since stays so. */
  was?: object
}

type Shown<K> = K extends keyof Views ? Views[K] : K extends keyof Kinds ? Kinds[K] : unknown
type Saving = 'appUpdate' | 'appAdd' | 'appEdit'
type Reading = 'appDetail' | 'detail'

type UsualRequest<Kind, End, WithId> = WithId extends true
  ? object
  : End extends Saving
    ? Kind extends keyof Kinds
      ? Save<Kind>
      : object
    : End extends 'appDelete'
      ? { id: Id; userId?: Id }
      : End extends Reading
        ? { id: Id | undefined; userId?: Id }
        : End extends 'appSort'
          ? readonly { id: Id }[]
          : object

type UsualAnswer<Kind, End> = End extends Saving
  ? number
  : Kind extends keyof Kinds
    ? End extends 'appList'
      ? Shown<Kind>[]
      : End extends Reading
        ? Shown<Kind>
        : unknown
    : unknown

/** What an operation takes: the fields of a save, the id of a detail or a delete, the new order of a sort. */
export type RequestOf<N extends OperationName> = N extends keyof Requests
  ? Requests[N]
  : UsualRequest<Operations[N]['kind'], Operations[N]['end'], Operations[N]['withId']>

/** What an operation answers: a list, one record, or the id that a save wrote; `unknown` until it is declared. */
export type Answer<N extends OperationName> = N extends keyof Answers
  ? Answers[N]
  : UsualAnswer<Operations[N]['kind'], Operations[N]['end']>
