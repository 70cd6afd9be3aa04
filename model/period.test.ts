import { expect, test } from 'vitest'
import { addDays } from './day'
import { dayText, dayTitle } from './dayText'
import { periodAround, periodName, periodText, stepPeriod } from './period'

test.each([
  [0, '2024-03-01', -1, '2024-02-29', '2024-02-29', '2024年2月29日'],
  [1, '2025-12-28', 1, '2025-12-29', '2026-01-04', '12/29 - 01/04'],
  [2, '2024-03-31', -1, '2024-02-01', '2024-02-29', '2024年2月'],
  [3, '2024-02-29', 1, '2025-01-01', '2025-12-31', '2025年'],
] as const)('period %d around %s, stepped by %d', (queryType, day, by, from, to, text) => {
  const period = stepPeriod(periodAround(queryType, day), by)
  expect([period.from, period.to, periodText(period)]).toEqual([from, to, text])
})

test('days are named relative to today', () => {
  const days = ['2026-01-02', '2026-01-01 23:59:00', '2025-12-31', '2025-12-30']
  expect(days.map((day) => dayTitle(day, '2026-01-01', { week: true }))).toEqual(['1月2日 周五', '今天', '昨天', '2025年12月30日 周二'])
  expect([dayText('2026-03-05 08:00', { year: true, zeros: true }), dayText(null)]).toEqual(['2026年03月05日', ''])
})

test('every day of a week gives it the same name, and every month has a first week', () => {
  const names = (from: string, weeks: number) =>
    Array.from({ length: weeks }, (_, i) => {
      const week = Array.from({ length: 7 }, (_, day) => periodName({ queryType: 1, day: addDays(from, 7 * i + day) }))
      return [...new Set(week)].join()
    })
  expect(names('2026-11-30', 6)).toEqual(['12月第1周', '12月第2周', '12月第3周', '12月第4周', '1月第1周', '1月第2周'])
  expect(names('2026-05-25', 2)).toEqual(['5月第5周', '6月第1周'])
})
