import type * as account from './account'
import type * as books from './books'
import type * as calendarEvent from './calendarEvent'
import type * as feature from './feature'
import type { RecordKind, RecordOf } from './fields'
import type { OperationName, Operations } from './operations'
import type * as service from './service'
import type * as system from './system'
import type * as types from './type'

/*
 * What each operation takes and answers. Its kind is enough for list, detail, save, sort and delete. A book whose
 * operations show, take or answer something else says so in its own file:
 *
 *   declare module '../kinds' {
 *     interface Views { sleep: JudgedSleep }
 *     interface Requests { countSleep: { month: string } }
 *     interface Answers { countSleep: SleepCount }
 *   }
 */

type Files =
  | typeof account
  | typeof calendarEvent
  | typeof feature
  | typeof service
  | typeof system
  | typeof types
  | (typeof books)[keyof typeof books]

type DeclaredIn<File> = File extends unknown ? Extract<File[keyof File], RecordKind> : never

/** Each kind's record, as it is kept. A book's own file names its type by `RecordOf`: by this one it would lead to itself. */
export type Kinds = { [Declared in DeclaredIn<Files> as Declared['kind']]: RecordOf<Declared> }

/** Kinds whose lists and details show another record than the kept one. */
export interface Views {
  serviceNotice: service.Notice
  serviceUser: account.Profile
  userSuggest: service.Suggestion
}

/** Operations that take something else than is usual for their end. */
export interface Requests {
  appSortFeature: { userId?: Id; featureId: number }[]
  listHabitIcon: ListRequest<'icon'> & { types?: string }
  namePlace: { latitude: number; longitude: number }
}

/** Operations that answer something else than is usual for their end. */
export interface Answers {
  accountExists: boolean
  appQrCode: { uuid: string; secret: string }
  appQrCodeResult: account.SignedInUser | null
  appView: feature.ViewRow[]
  calendarFeed: string
  getAppUnReadNotice: number
  listDayRings: calendarEvent.DayRing[]
  listFeatureNew: feature.FeatureRow[]
  listVisitor: feature.FeatureRow[]
  loginMail: account.SignedInUser
  namePlace: string | null
  qqLogin: account.SignedInUser
  renewCalendarFeed: string
  wxLogin: account.SignedInUser
}

/** An id may travel as the text that a screen's address gave. */
export type Id = number | string

/** A field as it may be sent: a number also as it was typed, a structure also as JSON text. */
type Sent<V> = V extends number ? number | (number extends V ? string : `${V}`) : V extends object ? V | string : V

/** The body of a save: without `id` it creates, with one it changes the fields that are present; null empties one. */
export type Save<K extends keyof Kinds> = { [F in keyof Kinds[K]]?: Sent<Kinds[K][F]> | null }

/** The records that have these values: all of them, or a page. Lists that take something else say so in `Requests`. */
export type ListRequest<K extends keyof Kinds> = {
  [F in Exclude<keyof Kinds[K], 'id' | 'createTime' | 'updateTime' | 'revision'>]?: Id | null
} & {
  pageNum?: number
  pageSize?: number
}

type Shown<K extends keyof Kinds> = K extends keyof Views ? Views[K] : Kinds[K]

/** What is taken at the end of a path, unless the id stands behind it. */
interface UsualRequests<K extends keyof Kinds> {
  appList: ListRequest<K>
  appUpdate: Save<K>
  appAdd: Save<K>
  appEdit: Save<K>
  appDelete: { id: Id; userId?: Id }
  appDetail: { id: Id | undefined; userId?: Id }
  detail: { id: Id | undefined; userId?: Id }
  appSort: readonly { id: Id }[]
}
interface UsualAnswers<K extends keyof Kinds> {
  appUpdate: number
  appAdd: number
  appEdit: number
  appList: Shown<K>[]
  appDetail: Shown<K>
  detail: Shown<K>
}
type UsualRequest<K extends keyof Kinds, End, WithId> = WithId extends true
  ? object
  : End extends keyof UsualRequests<K>
    ? UsualRequests<K>[End]
    : object
type UsualAnswer<K extends keyof Kinds, End> = End extends keyof UsualAnswers<K> ? UsualAnswers<K>[End] : unknown

/** What an operation takes: the fields of a save, the id of a detail or a delete, the new order of a sort. */
export type RequestOf<N extends OperationName> = N extends keyof Requests
  ? Requests[N]
  : UsualRequest<Operations[N]['kind'], Operations[N]['end'], Operations[N]['withId']>

/** What an operation answers: a list, one record, or the id that a save wrote; `unknown` until it is declared. */
export type Answer<N extends OperationName> = N extends keyof Answers
  ? Answers[N]
  : UsualAnswer<Operations[N]['kind'], Operations[N]['end']>
