import { addDays, dayOf } from '../../model/day'
import bill from '../../server/books/bill/bill'
import billType from '../../server/books/bill/billType'
import { type Account, type Bench, type Measure, asking, callOf } from './run'

/** Ten years of bills, which is about 27 a day. */
const BILLS = 100_000
const DAYS = 3650

/** The bills of a month and the statistics, for an account with 100,000 bills and for a new one. */
export function bills(bench: Bench) {
  const today = dayOf(new Date())
  const accountWith = (count: number) =>
    bench.prepare((house, account) => {
      const call = callOf(house, account)
      const types = Array.from({ length: 30 }, (_, i) => billType.insert(call, { name: `分类${i}`, type: i % 10 ? 1 : 0 }))
      for (let i = 0; i < count; i++)
        bill.insert(call, {
          time: addDays(today, -(i % DAYS)),
          amount: ((i * 37) % 20_000) / 100 + 1,
          type: i % 10 ? 0 : 1,
          itemId: types[i % types.length],
          remark: '和同事',
        })
    })
  const accounts: [string, Account][] = [
    ['100,000 bills', accountWith(BILLS)],
    ['a new account', accountWith(10)],
  ]
  const [year, month] = today.split('-')

  return async (): Promise<Measure[]> => {
    const measures: Measure[] = []
    for (const [who, account] of accounts) {
      const add = async (what: string, ...asked: Parameters<typeof asking>) =>
        measures.push({ title: `${what}, ${who} (p95)`, value: await bench.p95(account, asking(...asked)), unit: 'ms', goal: { most: 20 } })
      await add("A month's bills", 'listBill', { year, month, bookId: 0 })
      await add("A month's sums", 'countByTimeBill', { year, month, bookId: 0 })
      await add("A year's sums", 'countByTimeBill', { year, bookId: 0 })
      await add("A month's categories", 'countByItemBill', { year, month, bookId: 0 })
    }
    return measures
  }
}
