import type { Answer, Id, Kinds, RequestOf } from '@model/kinds'
import { type Operation, type OperationName, type Operations, operationPath, operations } from '@model/operations'
import { GONE } from '@model/refusal'
import { events } from '@/shell/events'
import { type Envelope, http, isDone } from './requset'

type Arguments<N extends OperationName> = Operations[N]['withId'] extends true
  ? [data: RequestOf<N>, id: Id]
  : object extends RequestOf<N>
    ? [data?: RequestOf<N>]
    : [data: RequestOf<N>]
type Sender<N extends OperationName> = (...sent: Arguments<N>) => Promise<Envelope<Answer<N>>>

let writeSteps = 0
/** Grows as a write is sent and as it is answered: what was read while it stood still needs no second reading. */
export const writesSoFar = () => writeSteps

async function send(operation: Operation, data: object = {}, id?: Id) {
  const { verb, withId, loading, signedOut, form, file, flat, writes } = operation
  if (writes) writeSteps++
  const reply = await http({
    url: operationPath(operation) + (withId ? `/${id}` : ''),
    method: verb,
    data,
    hideLoading: !loading,
    signedOut,
    form,
    file,
  })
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
