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
/** Grows as a write is sent and as it is answered: what was read while it stood still needs no second reading. */
export const writesSoFar = () => writeSteps

/** The names of writes of which nobody knows what became, by what they do. */
const unanswered = new Map<string, string>()
/** The waits before a write without an answer is asked for again. */
const AGAIN_MS = [300, 1000, 2500]
/** Whoever has waited for so long is told. */
const LONGEST_MS = 20_000

/**
 * A write has a name, under which the server does it once however often it is asked. If a reply gets lost, the write is asked
 * for again until it is known what became of it. If the user has to be told that nobody knows, and does the same again, it is
 * that same write. A second one while the first is still under way is one of its own.
 */
async function once<T>(act: () => string, write: (requestId: string) => Promise<Envelope<T>>): Promise<Envelope<T>> {
  const name = unanswered.size ? act() : ''
  const requestId = unanswered.get(name) ?? newRequestId()
  unanswered.delete(name)
  const start = Date.now()
  let reply = await write(requestId)
  for (const ms of AGAIN_MS) {
    if (!isLost(reply) || !navigator.onLine || Date.now() - start > LONGEST_MS) break
    await new Promise((done) => setTimeout(done, ms))
    reply = await write(requestId)
  }
  if (isLost(reply)) unanswered.set(act(), requestId)
  return reply
}

async function send(operation: Operation, data: object = {}, id?: Id) {
  const { verb, withId, loading, signedOut, form, file, flat, writes } = operation
  const ask = (requestId?: string) =>
    http({
      url: operationPath(operation) + (withId ? `/${id}` : ''),
      method: verb,
      data,
      hideLoading: !loading,
      signedOut,
      form,
      file,
      requestId,
    })
  if (writes) writeSteps++
  // A form has a name of its own, under which it can still be corrected.
  const { requestId } = data as { requestId?: string }
  // The same tap a minute later has another time, but not another day.
  const act = () => requestId ?? JSON.stringify([operationPath(operation), id, data, clock.today()]).replace(/ \d\d:\d\d:\d\d/g, '')
  const reply = await (writes === true && !signedOut ? once(act, (drawn) => ask(requestId ?? drawn)) : ask())
  if (writes) writeSteps++
  if (writes && reply.msg === GONE) {
    events.emit('recordGone')
    // Somebody was quicker, or an earlier reply got lost.
    if (operation.end === 'appDelete') return { ...reply, code: 200 }
  }
  return flat && isDone(reply) ? { ...reply, data: reply } : reply
}

const senders = Object.fromEntries(
  Object.entries(operations).map(([name, operation]) => [name, (data?: object, id?: Id) => send(operation, data, id)]),
) as { [N in OperationName]: Sender<N> }

/** Kinds whose records ring: they keep the ids of their events. */
export type Ringing = { [K in keyof Kinds]: Kinds[K] extends { eventIds: string } ? K : never }[keyof Kinds]
/** What changes when one of them rings, or whether: all of their writes but a new order. */
type RingingWrite = {
  [N in OperationName]: Operations[N] extends { kind: Ringing; end: 'appSort' }
    ? never
    : Operations[N] extends { kind: Ringing; writes: true }
      ? N
      : never
}[OperationName]

/** The compiler's answer to whoever calls one past them. */
interface GoesThroughRemindersOf {
  remindersOf: never
}

/**
 * Every operation of the server as a function of its name. Its reply is an envelope, also when it failed. A record that
 * rings goes through its book's `remindersOf`: saved past it, the record would ring as before, and go on once it is deleted.
 */
export const $api = senders as unknown as Omit<typeof senders, RingingWrite> & Record<RingingWrite, GoesThroughRemindersOf>
/** For what keeps the reminders in step itself, and for changes of which none depends. */
export const withoutReminders: Pick<typeof senders, RingingWrite> = senders

const operationOf = (kind: string, end: string) =>
  Object.values<Operation>(operations).find((operation) => operation.kind === kind && operation.end === end)

/** A kind's own save and deletion, for what works with records of any kind. */
export const ownOperations = (kind: keyof Kinds) => ({
  save: (body: object) => send(operationOf(kind, 'appUpdate')!, body) as Promise<Envelope<number>>,
  remove: (id: number) => send(operationOf(kind, 'appDelete')!, { id }, id),
})

/** What a record of any kind is called; undefined where that can't be found out. */
export async function nameOf(kind: string, id: number): Promise<string | undefined> {
  const operation = operationOf(kind, 'appDetail')
  const reply = operation && (await send(operation, { id }, id))
  if (!reply || !isDone(reply)) return undefined
  // Where more than the record is answered, it stands there under its kind.
  const data = reply.data as Record<string, { name?: string }> & { name?: string }
  return (data[kind] ?? data).name
}
