import { PERMANENT } from '../../../model/books/card'
import { groupBy } from '../../../model/group'
import { type Row, type Store, name, sql } from '../../store'

/*
 * Earlier versions kept the end that the user entered beside the one by now, and marked the records that moved it. What a
 * subscription began with was a record of the server's own or none at all, and another one could stand in its place.
 */

const readAll = (store: Store, kind: string) => store.all(sql`SELECT * FROM ${name(kind)} ORDER BY "id"`)

function tellEnds(store: Store, kind: string, parents: readonly Row[], records: Map<unknown, Row[]>) {
  for (const { id, endDate, ownEndDate } of parents) {
    const own = records.get(id) ?? []
    const first = own.findIndex(({ movesEnd }) => movesEnd)
    const renewedAfter = (first < 0 ? own.at(-1) : own[first - 1])?.id ?? 0
    store.run(sql`UPDATE ${name(kind)} SET "endDate" = ${ownEndDate || endDate!}, "renewedAfter" = ${renewedAfter} WHERE "id" = ${id!}`)
  }
}

export function tellCardEnds(store: Store) {
  tellEnds(
    store,
    'memberCard',
    readAll(store, 'memberCard'),
    groupBy(readAll(store, 'memberCardLog'), ({ cardId }) => cardId),
  )
}

export function tellPayments(store: Store) {
  const accounts = readAll(store, 'memberAccount')
  const records = groupBy(readAll(store, 'memberAccountLog'), ({ accountId }) => accountId)
  tellEnds(store, 'memberAccount', accounts, records)
  for (const account of accounts) {
    const own = records.get(account.id) ?? []
    const first = own.find(({ isFirst }) => isFirst)
    const { startDate, price } = first ?? { startDate: account.startDate, price: account.amount }
    // The user has recorded it himself: the same period, and of what is bought for good, which has but one, the same price.
    const isTold = own.some(
      (record) => record !== first && record.startDate === startDate && (account.paymentCycle !== PERMANENT || record.price === price),
    )
    if (first && isTold) store.run(sql`DELETE FROM "memberAccountLog" WHERE "id" = ${first.id!}`)
    if (first || isTold || account.firstKept || !price) continue
    const { id, userId, createTime, endDate, ownEndDate } = account
    store.run(sql`INSERT INTO "memberAccountLog" ("userId", "createTime", "updateTime", "accountId", "time", "startDate", "endDate", "price")
      VALUES (${userId!}, ${createTime!}, ${createTime!}, ${id!}, ${`${startDate} 00:00:00`}, ${startDate!}, ${ownEndDate || endDate!}, ${price})`)
  }
}
