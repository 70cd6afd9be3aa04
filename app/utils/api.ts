import type { Answer, Id, Kinds, RequestOf } from '@model/kinds'
import { type Operation, type OperationName, type Operations, operationPath, operations } from '@model/operations'
import { GONE } from '@model/refusal'
import { clock } from '@/shell/clock'
import { events } from '@/shell/events'
import { newRequestId } from './requestIds'
import { type Envelope, http, isDone, isLost } from './requset'

type Arguments<N extends OperationName> = Operations[N]['withId'] extends true
  ? [data: RequestOf<N>, id: Id]
  : object extends RequestOf<N>
    ? [data?: RequestOf<N>]
    : [data: RequestOf<N>]
type Sender<N extends OperationName> = (...sent: Arguments<N>) => Promise<Envelope<Answer<N>>>

let writeSteps = 0
/** Increases when a write is sent and when its reply arrives. If it hasn't changed since records were read, they needn't be read again. */
export const writesSoFar = () => writeSteps

/**
 * Writes that would add something and got no reply, by what they add to. Once the screen shows whether it was added, the same tap
 * is a new one.
 */
const unanswered = new Map<string, { act: string; requestId: string; at: number; writes: number }>()
events.on('upToDate', ({ writes }) => {
  for (const [thing, lost] of unanswered) if (lost.writes <= writes) unanswered.delete(thing)
})
/** How long to wait each time before a write without a reply is repeated. */
const AGAIN_MS = [300, 1000, 2500]
/** After this time the write isn't repeated any more, and the user is told. */
const LONGEST_MS = 20_000

/**
 * Each write has a request id, and the server performs it only once, however often it is sent. If a reply gets lost, the write is
 * repeated until the result is known. If it stays unknown, the user is told.
 */
async function once<T>(requestId: string, write: (requestId: string) => Promise<Envelope<T>>): Promise<Envelope<T>> {
  const start = Date.now()
  let reply = await write(requestId)
  for (const ms of AGAIN_MS) {
    if (!isLost(reply) || !navigator.onLine || Date.now() - start > LONGEST_MS) break
    await new Promise((done) => setTimeout(done, ms))
    reply = await write(requestId)
  }
  return reply
}

/**
 * If the user's next action is the same one again, it keeps the same id. A second write that starts while the first is still
 * running gets its own id.
 */
async function added<T>(thing: string, act: string, write: (requestId: string) => Promise<Envelope<T>>, unseen = 0): Promise<Envelope<T>> {
  const before = unanswered.get(thing)
  unanswered.delete(thing)
  const isAgain = before?.act === act && !(unseen && Date.now() > before.at + unseen * 60_000)
  const requestId = isAgain ? before.requestId : newRequestId()
  const reply = await once(requestId, write)
  // What the first tap added has been deleted since.
  if (isAgain && reply.msg === GONE) return added(thing, act, write, unseen)
  if (isLost(reply)) unanswered.set(thing, { act, requestId, at: Date.now(), writes: unseen ? Infinity : writeSteps + 1 })
  return reply
}

async function send(operation: Operation, data: object = {}, id?: Id) {
  const { verb, withId, loading, signedOut, unasked, form, file, flat, writes } = operation
  const ask = (requestId?: string) =>
    http({
      url: operationPath(operation) + (withId ? `/${id}` : ''),
      method: verb,
      data,
      hideLoading: !loading,
      signedOut,
      unasked,
      form,
      file,
      requestId,
    })
  if (writes) writeSteps++
  // A form has a request id of its own, so that a new record can still be corrected by it.
  const { requestId, ...sent } = data as { id?: Id; requestId?: string }
  // To set the same value again does no harm, and another one may have been set since.
  const isSet = id || sent.id || operation.end === 'appChecked'
  function write() {
    if (requestId || isSet) return once(requestId ?? newRequestId(), ask)
    // The same tap a minute later differs in its time, but not in its day.
    const act = JSON.stringify([operationPath(operation), data, clock.today()]).replace(/ \d\d:\d\d:\d\d/g, '')
    const thing = [operation.kind, ...Object.entries(data).filter(([name]) => /id$/i.test(name))].join()
    return added(thing, act, ask, operation.unseen)
  }
  const reply = await (writes === true && !signedOut ? write() : ask())
  if (writes) writeSteps++
  // What was added without a reply may be what was changed or deleted now. The same tap then adds it again.
  if ((isSet || operation.end === 'appDelete') && isDone(reply)) unanswered.delete(operation.kind)
  if (writes && (reply.msg === GONE || isLost(reply))) events.emit('outOfDate')
  // The record was already deleted, by another device or by an earlier request whose reply got lost.
  if (reply.msg === GONE && operation.end === 'appDelete') return { ...reply, code: 200 }
  return flat && isDone(reply) ? { ...reply, data: reply } : reply
}

const senders = Object.fromEntries(
  Object.entries(operations).map(([name, operation]) => [name, (data?: object, id?: Id) => send(operation, data, id)]),
) as { [N in OperationName]: Sender<N> }

/** Kinds whose records can have reminders. They store the ids of their events. */
export type Ringing = { [K in keyof Kinds]: Kinds[K] extends { eventIds: string } ? K : never }[keyof Kinds]
/** The writes that may change a reminder. These are all writes but sorting. */
type RingingWrite = {
  [N in OperationName]: Operations[N] extends { kind: Ringing; end: 'appSort' }
    ? never
    : Operations[N] extends { kind: Ringing; writes: true }
      ? N
      : never
}[OperationName]

/** This name appears in the compiler's error if a book calls one of them directly. */
interface GoesThroughRemindersOf {
  remindersOf: never
}

/**
 * Every operation of the server as a function. The reply is always an envelope, even if the request failed. A record with
 * reminders has to be written through its book's `remindersOf`. Otherwise the old reminders would stay, even after the record is
 * deleted.
 */
export const $api = senders as unknown as Omit<typeof senders, RingingWrite> & Record<RingingWrite, GoesThroughRemindersOf>
/** Only for code that updates the reminders itself, and for changes that don't affect any. */
export const withoutReminders: Pick<typeof senders, RingingWrite> = senders

const operationOf = (kind: string, end: string) =>
  Object.values<Operation>(operations).find((operation) => operation.kind === kind && operation.end === end)

/** How to save and delete records of any kind. */
export const ownOperations = (kind: keyof Kinds) => ({
  save: (body: object) => send(operationOf(kind, 'appUpdate')!, body) as Promise<Envelope<number>>,
  remove: (id: number) => send(operationOf(kind, 'appDelete')!, { id }, id),
})

/** The name of a record of any kind. Undefined if it can't be found. */
export async function nameOf(kind: string, id: number): Promise<string | undefined> {
  const operation = operationOf(kind, 'appDetail')
  const reply = operation && (await send(operation, { id }, id))
  if (!reply || !isDone(reply)) return undefined
  // If the reply contains more than the record, the record is under the name of its kind.
  const data = reply.data as Record<string, { name?: string }> & { name?: string }
  return (data[kind] ?? data).name
}
