import { type Call, readId } from '../../call'
import { name, sql } from '../../store'

const RECORDS = { memberCard: ['memberCardLog', 'cardId'], memberAccount: ['memberAccountLog', 'accountId'] } as const

/**
 * Saves a card or a subscription. An end that the user enters is its own from then on: the records so far
 * move it no more, and it holds again when the later ones are gone, in whatever order they go.
 */
export function saveWithOwnEnd(call: Call, parent: keyof typeof RECORDS): number {
  const kind = call.house.kind(parent)
  const { ownEndDate: _, ...values } = call.input
  const before = readId(values.id) ? kind.own(call, readId(values.id)).endDate : undefined
  const id = kind.save(call, values)
  const { endDate } = kind.own(call, id)
  if (endDate === before) return id
  const [records, field] = RECORDS[parent]
  call.store.run(sql`UPDATE ${name(records)} SET "movesEnd" = 0 WHERE "userId" = ${call.user} AND ${name(field)} = ${id}`)
  return kind.change(call, id, { ownEndDate: endDate })
}
