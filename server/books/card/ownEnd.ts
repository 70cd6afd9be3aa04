import { endOfMonths } from '../../../model/books/card'
import { type Call, readId } from '../../call'
import { name, sql } from '../../store'

/** The records of each, their field for the parent and that for the end which they bring. */
const RECORDS = {
  memberCard: ['memberCardLog', 'cardId', 'expireDate'],
  memberAccount: ['memberAccountLog', 'accountId', 'endDate'],
} as const

/** The ends that an editor may have proposed with the start: after each cycle, since that can change later. */
const proposed = (start: string) => (start ? [1, 3, 12, 1200].map((months) => endOfMonths(start, months)) : [])

/** A card or a subscription ends with the latest of its renewals, in whatever order they came, or where the user has said. */
export function follow(call: Call, parent: keyof typeof RECORDS, id: number) {
  const kind = call.house.kind(parent)
  const { startDate, endDate, ownEndDate } = kind.own(call, id)
  const [records, field, end] = RECORDS[parent]
  const { renewed } = call.store.one<{ renewed: string | null }>(
    sql`SELECT max(${name(end)}) AS "renewed" FROM ${name(records)} WHERE "userId" = ${call.user} AND ${name(field)} = ${id} AND "movesEnd" = 1`,
  )!
  const last = renewed && renewed > ownEndDate ? renewed : ownEndDate
  // The start may have been moved since; no record is kept from going by that.
  if (last !== endDate && (last > startDate || !startDate)) kind.change(call, id, { endDate: last })
}

/**
 * Saves a card or a subscription. An end that the user enters is its own from then on: the records so far
 * move it no more, and it holds again when the later ones are gone, in whatever order they go. A corrected start
 * brings its end along, and takes no renewal back.
 */
export function saveWithOwnEnd(call: Call, parent: keyof typeof RECORDS): number {
  const kind = call.house.kind(parent)
  const { ownEndDate: _, ...values } = call.input
  const before = readId(values.id) ? kind.own(call, readId(values.id)) : undefined
  const id = kind.save(call, values)
  const now = kind.own(call, id)
  const ends = proposed(now.startDate)
  if (before && now.startDate !== before.startDate && [before.endDate, ...ends].includes(now.endDate)) {
    const moved = ends[proposed(before.startDate).indexOf(before.ownEndDate)] ?? before.ownEndDate
    kind.change(call, id, { ownEndDate: now.endDate === before.endDate ? moved : now.endDate })
    follow(call, parent, id)
  } else if (now.endDate !== before?.endDate) {
    const [records, field] = RECORDS[parent]
    call.store.run(sql`UPDATE ${name(records)} SET "movesEnd" = 0 WHERE "userId" = ${call.user} AND ${name(field)} = ${id}`)
    kind.change(call, id, { ownEndDate: now.endDate })
  }
  return id
}
