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
 * The types of each operation's request and reply. For list, detail, save, sort and delete they follow from the kind. A book
 * whose operations differ says so in its own file:
 *
 *  declare module '../kinds' {
 *    interface Views { sleep: JudgedSleep }
 *    interface Requests { countSleep: { month: string } }
 *    interface Answers { countSleep: SleepCount }
 *  }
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

/** The stored record of each kind. A book's own file uses `RecordOf` instead, because this type would refer back to that file. */
export type Kinds = { [Declared in DeclaredIn<Files> as Declared['kind']]: RecordOf<Declared> }

/** Kinds whose lists and details return something other than the stored record. */
export interface Views {
  serviceNotice: service.Notice
  serviceUser: account.Profile
  userSuggest: service.Suggestion
}

/** The requests of operations that take something other than the usual request. */
export interface Requests {
  appSortFeature: { userId?: Id; featureId: number }[]
  listHabitIcon: ListRequest<'icon'> & { types?: string }
  namePlace: { latitude: number; longitude: number }
}

/** The replies of operations that return something other than the usual reply. */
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

/** An id may also be the text from a screen's address. */
export type Id = number | string

/** A field as it may be sent. A number may also be the typed text, and a structure may be JSON text. */
type Sent<V> = V extends number ? number | (number extends V ? string : `${V}`) : V extends object ? V | string : V

/** The body of a save. Without an `id` it creates a record, with one it changes the given fields. null empties a field. */
export type Save<K extends keyof Kinds> = { [F in keyof Kinds[K]]?: Sent<Kinds[K][F]> | null } & {
  /** Names what was typed, so that it can still be corrected after a lost reply. */
  requestId?: string
}

/**
 * Asks for the records that have these values, all of them or one page. A list that takes other parameters declares them in
 * `Requests`.
 */
export type ListRequest<K extends keyof Kinds> = {
  [F in Exclude<keyof Kinds[K], 'id' | 'createTime' | 'updateTime' | 'revision'>]?: Id | null
} & {
  pageNum?: number
  pageSize?: number
}

type Shown<K extends keyof Kinds> = K extends keyof Views ? Views[K] : Kinds[K]

/** What an operation takes, by the end of its path. Operations with the id in the path take nothing else. */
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

/** What an operation takes, such as the fields of a save, the id of a record, or the new order of a list. */
export type RequestOf<N extends OperationName> = N extends keyof Requests
  ? Requests[N]
  : UsualRequest<Operations[N]['kind'], Operations[N]['end'], Operations[N]['withId']>

/** What an operation returns, such as a list, a record, or the id of the saved one. It is `unknown` unless it is declared. */
export type Answer<N extends OperationName> = N extends keyof Answers
  ? Answers[N]
  : UsualAnswer<Operations[N]['kind'], Operations[N]['end']>
