import { expect, test } from 'vitest'
import { bmiOf, complaintAbout, dayEntries, filterTrendByRange, sampleTrendList, statisticsOf, trendAxis, withChanges } from './weight'

const entriesOf = (...days: [time: string, weight: number | null, weight1?: number][]) =>
  dayEntries(days.map(([time, weight, weight1 = null], id) => ({ id, revision: 1, time, weight, weight1 })))

test.each([
  [73.4, 175, 0, '24.0 超重'],
  [146.8, 175, 1, '24.0 超重'],
  [56.6, 175, 0, '18.5 正常'],
  [56.4, 175, 0, '18.4 过轻'],
  [112, 200, 0, '28.0 肥胖'],
  [70, 0, 0, undefined],
  [0, 175, 0, undefined],
] as const)('the BMI of %s at %s cm in unit %s is %s', (value, height, remark, expected) => {
  const bmi = bmiOf(value, { height, remark })
  expect(bmi && `${bmi.text} ${bmi.band.text}`).toBe(expected)
})

test('a day shows its morning value, or else its evening value, and is compared with the previous recorded day', () => {
  const entries = entriesOf(['2024-03-01', 65.3, 66], ['2024-02-29', 0, 65.26], ['2023-12-31', 64.9, 64.2])
  expect(withChanges(entries).map(({ time, primary, change }) => [time, primary, change])).toEqual([
    ['2023-12-31', 64.9, undefined],
    ['2024-02-29', 65.3, 0.4],
    ['2024-03-01', 65.3, 0],
  ])
  expect(statisticsOf(entries)).toEqual({ min: 64.2, max: 66, change: 0.4 })
  expect(statisticsOf(entries.slice(0, 1))).toEqual({ min: 64.2, max: 64.9, change: undefined })
  expect(statisticsOf([])).toBeUndefined()
})

test('the trend: its days, its points and its axis', () => {
  const entries = entriesOf(['2026-03-11', 60], ['2026-03-12', 60], ['2026-04-03', 60], ['2026-04-04', 60], ['2026-04-05', null])
  const ranges = ['7d', '30d', 'all'] as const
  expect(ranges.map((range) => filterTrendByRange(entries, range, '2026-04-10').length)).toEqual([1, 3, 4])

  const points = sampleTrendList([...Array(100).keys()])
  expect([new Set(points).size, points.slice(0, 6), points.slice(-2)]).toEqual([64, [0, 2, 3, 5, 6, 8], [97, 99]])

  expect(trendAxis({ min: 64.2, max: 65 }, null)).toEqual({ min: 61, max: 68 })
  expect(trendAxis({ min: 64.2, max: 65 }, 70)).toEqual({ min: 63, max: 71 })
})

test.each([
  ['65.', false, '请输入有效数字'],
  ['65.123', false, '请输入有效数字'],
  ['0.00', false, '请输入有效体重'],
  ['1000', false, false],
  ['1000.01', false, '请输入有效体重'],
  ['300', true, false],
  ['300.5', true, '请输入有效身高'],
])('%s typed (as a height: %s): %s', (typed, isHeight, complaint) => expect(complaintAbout(typed, isHeight)).toBe(complaint))
