import type { Bill, BillDayGroup } from '@model/books/bill/bill'
import { expect, test, vi } from 'vitest'
import { billSnapshot } from './billWidget'

vi.mock('@/shell/system', () => ({}))

const bills = (time: string, count: number): BillDayGroup => ({
  time,
  sendAmount: 2 * count,
  receivedAmount: 0,
  billList: Array.from(
    { length: count },
    (_, id) => ({ id, time, amount: 2, type: 0, itemName: '餐饮', subItemName: '早餐', iconUrl: '/a.svg', remark: '' }) as Bill,
  ),
})

test('the widget gets the totals, every day, and the eight latest bills', () => {
  const days = [bills('2026-03-14', 5), bills('2026-03-13', 4), bills('2026-03-01', 3)]
  const month = { month: '2026-03', days, totals: { disburseTotal: 24, receivedTotal: 0 } }
  const snapshot = billSnapshot(month, '2026-03-14')
  expect(snapshot).toMatchObject({ year: 2026, month: 3, bookId: 0, bookName: '记账', budget: 0, monthExpense: 24, todayExpense: 10 })
  expect(snapshot.days).toHaveLength(3)
  expect(snapshot.records.map(({ time }) => time.slice(8)).join()).toBe('14,14,14,14,14,13,13,13')
  expect(snapshot.records[0]).toEqual({ id: 0, name: '餐饮-早餐', iconUrl: '/a.svg', amount: 2, type: 0, time: '2026-03-14', remark: null })
  expect(billSnapshot(month, '2026-03-15').todayExpense).toBe(0)
})
