import type { Ending } from '../../../model/books/card'
import { Refusal } from '../../../model/refusal'
import { type Call, type Reading, readId } from '../../call'
import { name, sql, within } from '../../store'

/** The kind of their records, with its fields for the parent and for the end date. */
const RECORDS = {
  memberCard: ['memberCardLog', 'cardId', 'expireDate'],
  memberAccount: ['memberAccountLog', 'accountId', 'endDate'],
} as const
type Parent = keyof typeof RECORDS

/** A card or a subscription ends on the day that the user has entered, or with the latest renewal since then. */
export function withEnds<R extends { id: number; endDate: string }>(call: Reading, parent: Parent, rows: readonly R[]): Ending<R>[] {
  const [records, field, end] = RECORDS[parent]
  const ids = rows.map(({ id }) => id)
  const renewed = call.store.all<{ id: number; last: string }>(
    sql`SELECT "parent"."id", max("record".${name(end)}) AS "last" FROM ${name(parent)} AS "parent"
      JOIN ${name(records)} AS "record" ON "record"."userId" = "parent"."userId" AND "record".${name(field)} = "parent"."id"
      WHERE ${within(sql`"parent"."id"`, ids)} AND "record"."id" > "parent"."renewedAfter" GROUP BY "parent"."id"`,
  )
  const lasts = new Map(renewed.map(({ id, last }) => [id, last]))
  return rows.map((row) => {
    const last = lasts.get(row.id) ?? ''
    const isRenewed = last > row.endDate
    return { ...row, endDate: isRenewed ? last : row.endDate, isRenewed }
  })
}

/** Saves a card or a subscription. If the end date differs from the current one, the user has entered it. */
export function saveWithEnd(call: Call, parent: Parent): number {
  const kind = call.house.kind(parent)
  const { endDate, renewedAfter: _, ...values } = call.input
  const id = readId(values.id)
  const [records, field] = RECORDS[parent]
  if (!id) return kind.save(call, { ...values, endDate })
  const [before] = withEnds(call, parent, [kind.own(call, id)])
  if (endDate === undefined || endDate === before!.endDate) kind.save(call, values)
  else {
    const last = sql`SELECT coalesce(max("id"), 0) AS "id" FROM ${name(records)} WHERE "userId" = ${call.user} AND ${name(field)} = ${id}`
    kind.save(call, { ...values, endDate, renewedAfter: call.store.one<{ id: number }>(last)!.id })
  }
  return id
}

export function checkEnd({ startDate, endDate }: { startDate: string; endDate: string }) {
  if (endDate <= startDate) throw new Refusal('结束时间小于开始')
}
