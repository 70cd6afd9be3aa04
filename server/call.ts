import { momentOf, readMoment } from '../model/day'
import { Refusal } from '../model/refusal'
import type { House } from './house'
import type { Store } from './store'

export const SIGNED_OUT = new Refusal('登录失效', 300)

/**
 * One request to an operation that reads. However many rows it goes through, the others are answered in between: so it
 * waits for them, and can't write.
 */
export interface Reading {
  readonly writes: boolean
  house: Omit<House, 'store'>
  store: Pick<Store, 'all' | 'one'>
  /** The account that the token names; 0 when an open operation is called without a sign-in. */
  user: number
  /** The request's own token, for ending it. */
  token: string
  /** The fields of the query or the body. */
  input: Record<string, unknown>
  /** The body, when it is a list. */
  list: Record<string, unknown>[]
  /** What came as a file, where the operation takes a picture. */
  picture?: Buffer
  /** The record named at the end of the path, in the query or in the body. */
  id: number
  now: Date
  /** What the user's own clock shows. */
  moment: string
  /** Its day: the one on which he does what he asks for. */
  today: string
  /** The sender's network address, for limits only. */
  address: string
  /** Tells that he has gone: long work for him ends then. */
  signal: AbortSignal
  /** Awaited before much is kept in memory: no other request of the account does so until this one's reply is sent. */
  alone(): Promise<void>
  /** Writes what may be missed: on a full disk people still read. */
  writeIfRoom(write: (call: Call) => unknown): void
}

/** One that writes: it runs to its end at once, in one transaction. */
export interface Call extends Reading {
  readonly writes: true
  house: House
  store: Store
}

/** Of an operation that writes in steps: it waits for something outside the database, and opens its transactions itself. */
export type AsyncHandler<A = unknown> = (call: Call) => Promise<A>

/** An answer that is a file instead of the usual reply. */
export class FileReply {
  constructor(
    readonly type: string,
    /** Read while it is sent. */
    readonly content: AsyncIterable<Uint8Array>,
    readonly fileName = '',
  ) {}
}

/** A query value that says something: "", "null" and "undefined" count as absent, "0" is a value. */
export const isGiven = (value: unknown) =>
  value !== undefined && value !== null && value !== '' && value !== 'null' && value !== 'undefined'

/** A record id as a whole number; 0 when none was given. */
export function readId(value: unknown): number {
  if (!isGiven(value)) return 0
  const id = Number(value)
  return Number.isSafeInteger(id) && id >= 0 ? id : -1
}

const MINUTE_MS = 60_000
/** What the user's clock showed when the operators wrote: that bears the server's time. */
export function onUsersClock({ now, moment }: Reading, written: string): string {
  const ahead = Math.round((+readMoment(moment) - +now) / MINUTE_MS)
  return momentOf(new Date(+readMoment(written) + ahead * MINUTE_MS))
}
