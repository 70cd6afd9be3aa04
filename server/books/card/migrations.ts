import { PERMANENT } from '../../../model/books/card'
import { daysBetween } from '../../../model/day'
import { groupBy } from '../../../model/group'
import { type Row, type Store, name, sql } from '../../store'

/*
 * Earlier versions stored two end dates, the current one and the one that the user had entered, and marked the records that had
 * changed it. The first payment of a subscription was a record that the server had created, or it was missing, and another
 * payment could take its place.
 */

type Payment = Row & { startDate: string; endDate: string }

const readAll = <R = Row>(store: Store, kind: string) => store.all<R>(sql`SELECT * FROM ${name(kind)} ORDER BY "id"`)

function fillEnds(store: Store, kind: string, parents: readonly Row[], records: Map<unknown, Row[]>) {
  for (const { id, endDate, ownEndDate } of parents) {
    const own = records.get(id) ?? []
    const first = own.findIndex(({ movesEnd }) => movesEnd)
    const renewedAfter = (first < 0 ? own.at(-1) : own[first - 1])?.id ?? 0
    store.run(sql`UPDATE ${name(kind)} SET "endDate" = ${ownEndDate || endDate!}, "renewedAfter" = ${renewedAfter} WHERE "id" = ${id!}`)
  }
}

export function fillCardEnds(store: Store) {
  fillEnds(
    store,
    'memberCard',
    readAll(store, 'memberCard'),
    groupBy(readAll(store, 'memberCardLog'), ({ cardId }) => cardId),
  )
}

/** Whether both are the same purchase, although the start dates differ a little. */
const isSame = (first: Payment, other: Payment) =>
  first.price === other.price && Math.abs(daysBetween(first.startDate, other.startDate)) < 7

/** Keeps the payments that were included in the totals. Adds the purchase if it was included without having a record. */
export function fillPayments(store: Store) {
  const accounts = readAll(store, 'memberAccount')
  const records = groupBy(readAll<Payment>(store, 'memberAccountLog'), ({ accountId }) => accountId)
  fillEnds(store, 'memberAccount', accounts, records)
  for (const { id, userId, createTime, startDate, endDate, ownEndDate, amount, paymentCycle, firstKept } of accounts) {
    const own = records.get(id) ?? []
    const first = own.find(({ isFirst }) => isFirst)
    // The user has already recorded the same payment.
    if (first && own.some((other) => other !== first && isSame(first, other)))
      store.run(sql`DELETE FROM "memberAccountLog" WHERE "id" = ${first.id!}`)
    // A permanent subscription only has one period.
    const isEntered = firstKept || own.some((record) => paymentCycle === PERMANENT || record.startDate === startDate)
    if (isEntered || !amount) continue
    store.run(sql`INSERT INTO "memberAccountLog" ("userId", "createTime", "updateTime", "accountId", "time", "startDate", "endDate", "price")
      VALUES (${userId!}, ${createTime!}, ${createTime!}, ${id!}, ${`${startDate} 00:00:00`}, ${startDate!}, ${ownEndDate || endDate!}, ${amount})`)
  }
}
