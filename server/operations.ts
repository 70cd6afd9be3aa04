import { createHash } from 'node:crypto'
import { Readable } from 'node:stream'
import { text } from 'node:stream/consumers'
import { isMoment, momentOf, readMoment } from '../model/day'
import { type Operation, operations } from '../model/operations'
import { keepEvents } from './calendar/events'
import { type Call, FileReply, SIGNED_OUT, type House, isGiven, readId } from './call'
import { replyOf } from './reply'
import { sql } from './store'
import { takingTurns } from './turns'
import { accountOf, keepReply, repeatedReply } from './account/signIn'

interface Request {
  token: unknown
  requestId: unknown
  /** What the phone's clock shows. */
  moment?: unknown
  address: string
  /** The record id at the end of the path. */
  id?: string
  query: Record<string, unknown>
  body: unknown
  picture?: Buffer
}

export const BASE = '/prod-api'

/** Each path once: several names may share one. */
export const routes = [
  ...new Map(
    Object.values(operations).map((operation) => [`${operation.verb} ${operation.kind}/${operation.end}`, operation as Operation]),
  ).values(),
]

const done = (data: unknown, { flat }: Operation) => ({ code: 200, msg: '操作成功', ...(flat && (data as object)), data: data ?? null })

const DAY_MS = 86_400_000
/** Zones lie up to 26 hours apart. What is further off is nonsense, and the server's own clock holds. */
function momentThere(said: unknown, now: Date): string {
  const there = String(said)
  const isSound = there.length === 19 && isMoment(there) && Math.abs(+readMoment(there) - +now) < 2 * DAY_MS
  return isSound ? there : momentOf(now)
}

function callOf(house: House, operation: Operation, request: Request): Call {
  const now = house.clock()
  const user = accountOf(house.store, request.token, now)
  if (!user && !operation.open) throw SIGNED_OUT
  const { body, query } = request
  const moment = momentThere(request.moment, now)
  const sent = operation.verb === 'GET' ? query : body
  const input = (sent && typeof sent === 'object' && !Array.isArray(sent) ? sent : {}) as Record<string, unknown>
  const call: Call = {
    // What only reads gets a call that says so.
    writes: !!operation.writes as true,
    house,
    store: house.store,
    user,
    token: user ? String(request.token) : '',
    input,
    list: Array.isArray(sent) ? sent : [],
    picture: request.picture,
    id: readId([request.id, input.id, query.id].find(isGiven)),
    now,
    moment,
    today: moment.slice(0, 10),
    address: request.address,
    note: (write) => house.store.note(() => write({ ...call, writes: true })),
  }
  return call
}

/** A request's id together with all that it asks: under a known id, anything else is a new request. */
const boundId = ({ kind, end }: Operation, { requestId, id, query, body }: Request) =>
  createHash('sha256')
    .update(JSON.stringify([requestId, kind, end, id, query, body]))
    .digest('base64')

/** The reply's text, which comes in pieces when it is long, or a file. */
export type Answer = string | AsyncIterable<string | Buffer> | FileReply

/** The whole text of an answer that is no file. */
export const textOf = (answer: Exclude<Answer, FileReply>) => (typeof answer === 'string' ? answer : text(Readable.from(answer)))

/** Runs one operation. */
export async function run(house: House, operation: Operation, request: Request): Promise<Answer> {
  const { store } = house
  const call = callOf(house, operation, request)
  const kind = house.kinds.find(({ kind }) => kind === operation.kind)!
  const handler = kind.ends[operation.end]!
  if (operation.writes !== true) {
    const data = await handler(call)
    return data instanceof FileReply ? data : replyOf(done(data, operation), store)
  }
  const turn = takingTurns()
  // A save whose reply got lost is sent again with the same id, and answered again, not done again.
  const requestId = request.requestId && call.user ? boundId(operation, request) : ''
  await turn()
  // A handler of its own may delete less than the whole record.
  if (operation.end === 'appDelete' && !kind.rules.ends?.appDelete) await kind.clear(call, sql`"id" = ${call.id}`)
  return store.transaction(() => {
    const repeated = requestId && repeatedReply(house, call.user, requestId)
    if (repeated) return repeated
    const before = requestId ? store.written : 0
    const data = handler(call)
    // The record's reminders come with it, and are kept or refused with it.
    if (isGiven(call.input.calendarEvents)) keepEvents(call, operation.kind, data)
    const answer = JSON.stringify(done(data, operation))
    if (requestId && store.written > before) keepReply(house, call.user, requestId, answer, call.now)
    return answer
  })
}
