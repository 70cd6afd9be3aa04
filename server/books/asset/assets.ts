import { type Asset, type MoneyAccount, assets, costOf } from '../../../model/books/asset/asset'
import { addUp } from '../../../model/money'
import { type Reading, isGiven } from '../../call'
import { ownedKind } from '../../ownedKind'
import { wordsIn } from '../../store'

/** The filters of goods and of money accounts. */
export const assetFilters = {
  name: wordsIn('name'),
}

/** The rows whose calculated amount is in the requested range. */
export function inRange<A extends { amount: number }>(rows: A[], { input: { minAmount, maxAmount } }: Reading): A[] {
  const [min, max] = [isGiven(minAmount) ? Number(minAmount) : -Infinity, isGiven(maxAmount) ? Number(maxAmount) : Infinity]
  return rows.filter(({ amount }) => amount >= min && amount <= max)
}

export default ownedKind(assets, {
  sorted: true,
  filters: assetFilters,
  view(rows, call): Asset[] {
    const names = call.house.kind('type').rowNames(call)
    return rows.map((row) => ({ ...row, ...costOf(row, call.today), categoryName: names.get(row.category) ?? '' }))
  },
  handlers: {
    /** The money accounts that can pay a bill. */
    async appAccountList(call) {
      const money = call.house.kind('bankAssets')
      const accounts = await money.answer<MoneyAccount>(call, await money.rows(call))
      return { list: accounts.map(({ id, name, colour, icon, categoryName, price }) => ({ id, name, colour, icon, categoryName, price })) }
    },
    async appList(call, kind) {
      const list = inRange(await kind.answer<Asset>(call, await kind.rows(call, kind.filtered(call))), call)
      const sum = (rows: Asset[], field: 'amount' | 'dayPrice') => addUp(rows.map((row) => row[field]))
      return {
        list,
        num: list.length,
        totalAmount: sum(list, 'amount'),
        totalDayAmount: sum(
          list.filter((row) => row.chargeMode === 0),
          'dayPrice',
        ),
        totalNumAmount: sum(
          list.filter((row) => row.chargeMode === 1),
          'dayPrice',
        ),
      }
    },
  },
})
