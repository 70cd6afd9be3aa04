import { type MoneyAccount, bankAssets, financeAmount } from '../../../model/books/asset/asset'
import type { Bill } from '../../../model/books/bill/bill'
import { addUp } from '../../../model/money'
import { ownedKind, pageOf } from '../../ownedKind'
import { sql } from '../../store'
import { assetFilters, inRange } from './assets'
import bankAssetsDetail from './bankAssetsDetail'
import bill from '../bill/bill'

export default ownedKind(bankAssets, {
  sorted: true,
  filters: assetFilters,
  // The total is only calculated here. It is the cash plus the value of the products.
  view(rows, call): MoneyAccount[] {
    const names = call.house.kind('type').rowNames(call)
    const products = new Map(
      call.store
        .all<{ id: number; cents: number }>(
          sql`SELECT "bankAssetsId" AS "id", sum("amount") AS "cents" FROM "bankAssetsDetail" WHERE "userId" = ${call.user} GROUP BY "bankAssetsId"`,
        )
        .map(({ id, cents }) => [id, cents / 100]),
    )
    return rows.map((row) => ({
      ...row,
      categoryName: names.get(row.category) ?? '',
      amount: addUp([row.price ?? 0, products.get(row.id) ?? 0]),
    }))
  },
  handlers: {
    async appList(call, kind) {
      const list = inRange(await kind.answer<MoneyAccount>(call, await kind.rows(call, kind.filtered(call))), call)
      const shown = new Set(list.map(({ id }) => id))
      const expected = (await bankAssetsDetail.rows(call)).filter(({ bankAssetsId }) => shown.has(bankAssetsId))
      return {
        list,
        totalAmount: addUp(list.map(({ amount }) => amount)),
        totalPrice: addUp(list.map(({ price }) => price ?? 0)),
        totalFinanceAmount: addUp(list.map(financeAmount)),
        totalExceptAmount: addUp(expected.map(({ expectAmount }) => expectAmount ?? 0)),
      }
    },
    async appDetail(call, kind) {
      const account = kind.own(call, call.id)
      const isPaid = sql`"account" = ${account.id}`
      const { billCount } = call.store.one<{ billCount: number }>(
        sql`SELECT COUNT(*) AS "billCount" FROM "bill" WHERE "userId" = ${call.user} AND ${isPaid}`,
      )!
      return {
        bankAssets: (await kind.answer<MoneyAccount>(call, [account]))[0]!,
        bankAssetsDetails: await bankAssetsDetail.rows(call, sql`"bankAssetsId" = ${account.id}`),
        bills: await bill.answer<Bill>(call, await bill.rows(call, isPaid, sql`"time" DESC, "id" DESC`, pageOf(call))),
        billCount,
      }
    },
  },
})
