import { createHash } from 'node:crypto'
import { Readable } from 'node:stream'
import { text } from 'node:stream/consumers'
import { isMoment, momentOf, readMoment } from '../model/day'
import { type Operation, operations } from '../model/operations'
import { keepEvents } from './calendar/events'
import { type Call, FileReply, type Reading, SIGNED_OUT, isGiven, readId } from './call'
import type { House } from './house'
import { Conflict, type Kind } from './ownedKind'
import { measureTexts, withinQuota } from './quota'
import { replyOf } from './reply'
import { sql } from './store'
import { takingTurns } from './turns'
import { type Identity, accountOf, earlierReply, keepReply } from './account/signIn'

interface Request {
  token: unknown
  /**
   * The app's own id for the request. If the reply is lost and the request is sent again with the same id, it isn't done again.
   */
  requestId: unknown
  /** The time on the phone's clock. */
  moment?: unknown
  address: string
  /** The id of the record at the end of the path. */
  id?: string
  query: Record<string, unknown>
  body: unknown
  picture?: Buffer
  signal?: AbortSignal
  alone?: Reading['alone']
}

export const BASE = '/prod-api'

/** Each path once, because several names may share one. */
export const routes = [
  ...new Map(
    Object.values(operations).map((operation) => [`${operation.verb} ${operation.kind}/${operation.end}`, operation as Operation]),
  ).values(),
]

const done = (data: unknown, { flat }: Operation) => ({ code: 200, msg: '操作成功', ...(flat ? (data as object) : { data: data ?? null }) })

const DAY_MS = 86_400_000
/**
 * Time zones are up to 26 hours apart. If the difference is larger, the phone's clock is wrong, and the server's own clock is
 * used.
 */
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
    // Handlers that only read get the call as a `Reading`.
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
    signal: request.signal ?? new AbortController().signal,
    alone: request.alone ?? (async () => {}),
    writeIfRoom: (write) => house.store.writeIfRoom(() => write({ ...call, writes: true })),
  }
  return call
}

const digest = (...parts: unknown[]) => createHash('sha256').update(JSON.stringify(parts)).digest('base64')

const identityOf = ({ kind, end }: Operation, { requestId, id, query, body }: Request): Identity => ({
  requestId: digest(requestId, kind),
  content: digest(requestId, kind, end, id, query, body),
})

/** The id of the saved record. A save returns either the id alone or the record. */
const idIn = (data: unknown) => readId(Object(data) === data ? (data as { id?: unknown }).id : data)

/**
 * The form for a new record keeps its request id until the record is saved. If a request with that id has other values than the
 * first one, the first save worked, but its reply was lost, and the user has changed the form since. So this request changes the
 * record that the first one has created.
 */
function onRecordMade(call: Call, kind: Kind, earlierReply: string): Call {
  const { data, revision } = JSON.parse(earlierReply) as { data: unknown; revision?: number }
  const id = idIn(data)
  const onRecord = { ...call, id, input: { ...call.input, id } }
  const { alwaysNew, entersMore } = kind.rules
  const isMadeAnew = alwaysNew || (entersMore && !call.id && kind.isAsMade(call, id, revision))
  if (!isMadeAnew) return call.id ? call : onRecord
  if (kind.find(call, sql`"id" = ${id}`)) kind.handlers.appDelete!(onRecord)
  return call
}

/** The ends of operations that save one record and return its id. */
const SAVES = ['appUpdate', 'appAdd', 'appEdit', 'appRecharge']

/** The text of a reply, in pieces if it is long, or a file. */
export type Answer = string | AsyncIterable<string | Buffer> | FileReply

/** The whole text of a reply that isn't a file. */
export const textOf = (answer: Exclude<Answer, FileReply>) => (typeof answer === 'string' ? answer : text(Readable.from(answer)))

const kindOf = (house: House, name: string) => house.kinds.find(({ kind }) => kind === name)!

export async function run(house: House, operation: Operation, request: Request): Promise<Answer> {
  const call = callOf(house, operation, request)
  if (operation.writes === true) return write(operation, request, call)
  const data = await kindOf(house, operation.kind).handlers[operation.end]!(call)
  return data instanceof FileReply ? data : replyOf(done(data, operation), house.store)
}

/**
 * Runs an operation that writes, in a transaction. If the record has changed since the sender read it, the reply contains the
 * current record.
 */
async function write(operation: Operation, request: Request, call: Call): Promise<Answer> {
  const { house, store, user } = call
  const kind = kindOf(house, operation.kind)
  const turn = takingTurns()
  const identity = request.requestId && user ? identityOf(operation, request) : undefined
  // Calculating the digest of a long text takes time.
  await turn()
  if (user) await measureTexts(house, user)
  // A handler of the kind's own may delete less than the whole record.
  if (operation.end === 'appDelete' && !kind.rules.handlers?.appDelete) await kind.clear(call, sql`"id" = ${call.id}`)
  try {
    return store.transaction(() => writeOnce(operation, call, kind, identity))
  } catch (error) {
    if (!(error instanceof Conflict)) throw error
    const record = await kindOf(house, error.kind).detail({ ...call, id: error.id })
    return replyOf({ code: error.code, msg: error.message, data: record }, store)
  }
}

/**
 * If the reply to a write is lost, the app sends it again with the same request id. It then gets the same reply, and nothing is
 * done twice.
 */
function writeOnce(operation: Operation, call: Call, kind: Kind, identity?: Identity): string {
  const { house, store, user } = call
  const earlier = identity && earlierReply(house, user, identity)
  if (earlier?.isSame) return earlier.reply
  const before = store.written
  const isSave = SAVES.includes(operation.end)
  const isAboutRecord = isSave || operation.end === 'appDelete'
  const data = withinQuota(house, user, () => {
    const data = kind.handlers[operation.end]!(earlier && isAboutRecord ? onRecordMade(call, kind, earlier.reply) : call)
    // The reminders are sent with their record, and are saved or refused with it.
    if (isGiven(call.input.calendarEvents)) keepEvents(call, operation.kind, data)
    return data
  })
  const answer = JSON.stringify({ ...done(data, operation), ...(isSave && { revision: kind.revisionOf(store, idIn(data)) }) })
  if (identity && store.written > before) keepReply(house, user, identity, answer, call.now)
  return answer
}
