import { expect, test } from 'vitest'
import { type ExtraLine, type assets, costOf, extraTotal, financeAmount, readExtraLines } from './asset'
import type { RecordOf } from '../../fields'
import { calcFields, canTransfer, incomeOf, monthsBetween, onEndTimeManual } from './finance'

test.each([
  ['2025-01-01', '2025-07-01', 6],
  ['2025-01-10', '2025-02-20', 1 + 10 / 31],
  ['2025-01-15', '2025-02-10', 1 - 5 / 31],
  ['2024-01-31', '2024-02-29', 1],
])('from %s to %s are %d months', (start, end, months) => expect(monthsBetween(start, end)).toBeCloseTo(months, 10))

test.each([
  [10000, 3, 12, 300],
  [10000, 2.5, 3, 62.5],
  [10000, 3, monthsBetween('2025-01-01', '2025-07-01'), 150],
  [null, 3, 12, undefined],
  [100, 0, 12, undefined],
])('%j at %d %% for %d months earns %j', (amount, rate, months, income) => expect(incomeOf(amount, rate, months)).toBe(income))

const deposit = { amount: '10000', rate: '3', startTime: '2025-01-31', endTime: '2025-07-01' }
test.each([
  [deposit, 12, { expectAmount: '300.00', endTime: '2026-01-31' }],
  [{ ...deposit, amount: '' }, 1, { endTime: '2025-02-28' }],
  [{ ...deposit, startTime: '' }, 3, { expectAmount: '75.00' }],
  [deposit, 0, {}],
])('%j with a term of %d months gets %j', (typed, months, follows) => expect(calcFields(typed, months)).toEqual(follows))

test('if the user enters the end date, the income follows, but not for dates before the purchase', () => {
  expect(onEndTimeManual({ ...deposit, startTime: '2025-01-01' })).toEqual({ expectAmount: '150.00' })
  expect(onEndTimeManual({ ...deposit, endTime: '2025-01-31' })).toEqual({})
})

test('money can only be transferred from an active product that has matured', () => {
  const day = '2026-03-14'
  const cases = [
    [0, day],
    [0, '2026-03-15'],
    [0, ''],
    [1, day],
    [2, day],
  ] as const
  expect(cases.map(([status, endTime]) => canTransfer({ status, endTime }, day))).toEqual([true, false, false, false, false])
})

test('the cost of goods includes their price and all extra lines, per day or per use', () => {
  const lines: ExtraLine[] = [
    { name: '维修 100%', price: '30', type: 1, date: '' },
    { name: '退税', price: '10.1', type: 0, date: '' },
  ]
  expect(extraTotal(lines)).toBe(19.9)
  expect(readExtraLines('{oops')).toBeUndefined()
  const goods = {
    price: 100,
    produceTime: '2026-03-05',
    endTime: '',
    chargeMode: 0,
    useNum: 3,
    otherItem: JSON.stringify(lines),
  } as RecordOf<typeof assets>
  expect(costOf(goods, '2026-03-14')).toEqual({ amount: 119.9, days: 10, dayPrice: 11.99 })
  expect(costOf({ ...goods, chargeMode: 1 }, '2026-03-14').dayPrice).toBe(39.97)
  expect(costOf({ ...goods, produceTime: '', otherItem: '' }, '2026-03-14')).toEqual({ amount: 100, days: 0, dayPrice: 0 })
  expect(costOf({ ...goods, produceTime: '2026-04-01' }, '2026-03-14').days).toBe(1)
  expect(financeAmount({ amount: 40, price: 100 })).toBe(0)
})
