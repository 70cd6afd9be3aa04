import { expect, test } from 'vitest'
import { WEEK_CHARS, fromMonday, fromSunday, weekday } from './day'
import { monthGrid } from './monthGrid'

test.each([
  ['a 31-day month that begins on a Saturday', '2025-03', { pre: 6, day: 31, next: 5 }, '2025-02-23', '2025-04-05'],
  ['a 28-day February that begins on a Sunday', '2026-02', { pre: 0, day: 28, next: 14 }, '2026-02-01', '2026-03-14'],
  ['a leap February', '2024-02', { pre: 4, day: 29, next: 9 }, '2024-01-28', '2024-03-09'],
  ['December, which ends in another year', '2024-12', { pre: 0, day: 31, next: 11 }, '2024-12-01', '2025-01-11'],
])('%s', (_, month, counts, first, last) => {
  const cells = monthGrid(month)
  expect(Object.fromEntries(['pre', 'day', 'next'].map((type) => [type, cells.filter((cell) => cell.type === type).length]))).toEqual(
    counts,
  )
  expect([cells[0]!.date, cells.at(-1)!.date]).toEqual([first, last])
  expect(new Set(cells.map(({ date }) => date)).size).toBe(42)
  for (const weeks of [fromMonday, fromSunday])
    for (const [i, { date }] of monthGrid(month, weeks).entries())
      expect([weeks.heads[i % 7], weeks.placeOf(date)], date).toEqual([WEEK_CHARS[weekday(date)], i % 7])
})
