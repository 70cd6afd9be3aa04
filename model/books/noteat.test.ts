import { expect, test } from 'vitest'
import { phaseOf, weekOf, windowOf } from './noteat'

const HOUR = 3600
test.each([
  ['16:8', 'normal', '10:30:45', 0, '9:00 – 17:00', false, 1.5, 6.5],
  ['16:8', 'normal', '08:00:00', 0, '9:00 – 17:00', true, 15, 1],
  ['16:8', 'normal', '17:00:00', 0, '9:00 – 17:00', true, 0, 16],
  ['16:8', 'custom', '02:30:00', 0, '20:30 – 04:30', false, 6, 2],
  ['OMAD', 'late', '14:00:00', 0, '12:00 – 13:00', true, 1, 22],
  ['18:6', 'early', '12:00:00', 3, '7:00 – 13:00', true, 2, 16],
  ['20:4', 'early', '12:00:00', 68, '7:00 – 11:00', false, 1, 3],
] as const)('%s %s at %s and %i hours later', (mode, preset, clock, later, text, isFasting, elapsed, remaining) => {
  const window = windowOf(mode, preset, '20:30')
  expect(window.text).toBe(text)
  expect(phaseOf(window, clock, later * HOUR)).toMatchObject({ isFasting, elapsed: elapsed * HOUR, remaining: remaining * HOUR })
})

test('a fast only ends on the next day if it includes midnight', () => {
  expect(['15:59', '16:00', '20:00'].map((start) => windowOf('16:8', 'custom', start).nextDay)).toEqual(['次日', '', ''])
})

test('marks stay on their days until Sunday, even across New Year', () => {
  const marks = [1, 0, 5, 1]
  expect(weekOf(marks, '2026-12-31', '2027-01-03')).toEqual([1, 0, -1, 1, -1, -1, -1])
  expect(weekOf(marks, '2026-12-31', '2027-01-04')).toEqual(Array(7).fill(-1))
})
