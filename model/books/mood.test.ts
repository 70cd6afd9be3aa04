import { expect, test } from 'vitest'
import { addDays, daysFrom } from '../day'
import { monthFigures, streakOf } from './mood'

const on = (days: string[]) => days.map((remark) => ({ remark }))

test.each([
  [[], 0],
  [[0, 0, 1, 3], 2],
  [[4, 1, 2, 3], 4],
  [[0, 2], 1],
  [[2, 3], 0],
  [[-1, 0, 1], 0],
])('moods %j days ago are a streak of %i, even across a leap day', (ago, streak) => {
  const today = '2024-03-01'
  expect(streakOf(on(ago.map((days) => addDays(today, -days))), today)).toBe(streak)
})

test.each([
  ['2026-03', 10, 32],
  ['2026-04', 15, 50],
  ['2024-02', 28, 97],
])('in %s, %i days with two moods each are %i percent', (month, days, rate) => {
  const all = daysFrom(`${month}-01`, days)
  expect(monthFigures(on([...all, ...all]), month)).toEqual({ days, rate })
})
