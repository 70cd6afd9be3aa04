import { momentOf, readMoment } from '../model/day'
import { Refusal } from '../model/refusal'
import type { House } from './house'
import type { Store } from './store'

export const SIGNED_OUT = new Refusal('登录失效', 300)

/**
 * A request to an operation that only reads. It may go through very many rows, so other requests are served in between. That is
 * why it has to wait for its rows, and can't write.
 */
export interface Reading {
  readonly writes: boolean
  house: Omit<House, 'store'>
  store: Pick<Store, 'all' | 'one'>
  /** The account that the token belongs to. 0 if an `open` operation is called without a sign-in. */
  user: number
  /** The token of the request, which is needed to end it. */
  token: string
  /** The fields of the query or the body. */
  input: Record<string, unknown>
  /** The body, if it is a list. */
  list: Record<string, unknown>[]
  /** The uploaded picture, if the operation takes one. */
  picture?: Buffer
  /** The id of the record, from the end of the path, the query or the body. */
  id: number
  now: Date
  /** The time on the user's own clock. */
  moment: string
  /** The day on the user's own clock. What the user does now belongs to this day. */
  today: string
  /** The network address of the sender. It is only used for limits. */
  address: string
  /** Aborts when the user has gone, so that long work can stop. */
  signal: AbortSignal
  /** Wait for this before you keep much in memory. No other request of the account can do so until this one's reply is sent. */
  alone(): Promise<void>
  /** Writes something that isn't essential. If the disk is full, it is skipped, so that people can still read. */
  writeIfRoom(write: (call: Call) => unknown): void
}

/** A request that writes. It runs in one go, in a transaction. */
export interface Call extends Reading {
  readonly writes: true
  house: House
  store: Store
}

/** A handler that writes in steps. It waits for something outside the database, and starts its transactions itself. */
export type AsyncHandler<A = unknown> = (call: Call) => Promise<A>

/** A reply that is a file. */
export class FileReply {
  constructor(
    readonly type: string,
    /** The content is read while it is sent. */
    readonly content: AsyncIterable<Uint8Array>,
    readonly fileName = '',
  ) {}
}

/** Whether a value was really sent. "", "null" and "undefined" count as missing, but "0" doesn't. */
export const isGiven = (value: unknown) =>
  value !== undefined && value !== null && value !== '' && value !== 'null' && value !== 'undefined'

/** The id of a record as a whole number. 0 if there is none, and -1 if it isn't valid. */
export function readId(value: unknown): number {
  if (!isGiven(value)) return 0
  const id = Number(value)
  return Number.isSafeInteger(id) && id >= 0 ? id : -1
}

const MINUTE_MS = 60_000
/** Converts a time that the operators' entries have from the server's clock to the user's. */
export function onUsersClock({ now, moment }: Reading, written: string): string {
  const ahead = Math.round((+readMoment(moment) - +now) / MINUTE_MS)
  return momentOf(new Date(+readMoment(written) + ahead * MINUTE_MS))
}
