import { expect, test } from 'vitest'
import { average, fixed, round, sum } from './decimal'

test.each([
  [1.005, 2, 1.01],
  [1.15 * 3, 1, 3.5],
  [2.5, 0, 3],
  [-2.5, 0, -3],
  [-0.04, 1, 0],
  [1e-7, 2, 0],
  [NaN, 1, 0],
  [Infinity, 1, 0],
])('%d rounded to %d decimals is %d', (value, decimals, rounded) => expect(round(value, decimals)).toBe(rounded))

test('sums and averages have no rounding errors', () => {
  expect(sum(Array.from({ length: 10 }, () => 0.1))).toBe(1)
  expect(sum([0.3, -0.1, null, -0.2])).toBe(0)
  expect(sum([1000.1, 1e-7, 0.1 + 0.2])).toBe(1000.4000001)
  expect([average([0.1, 0.2], 1), average([])]).toEqual([0.2, 0])
  expect([fixed(8.345, 2), fixed(-0.01, 1)]).toEqual(['8.35', '0.0'])
})
