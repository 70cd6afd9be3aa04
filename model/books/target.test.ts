import { expect, test } from 'vitest'
import { daysText, percentReached, remaining, stateOf } from './target'

test.each([
  [3, 8, '2024-03-01', 38, 5, 'running', '剩余 2 天'],
  [0.7, 1, '2024-02-28', 70, 0.3, 'running', '今天截止'],
  [-1, 8, '2023-12-31', -13, 9, 'expired', '已超期 59 天'],
  [12, 10, '2024-02-27', 120, 0, 'completed', ''],
  [996, 1000, '2024-02-28', 99, 4, 'running', '今天截止'],
  [2, 0, '', 0, 0, 'running', ''],
])('%d of %d until "%s", on 28 February 2024', (progress, num, endTime, ...expected) => {
  const [one, today] = [{ progress, num, endTime }, '2024-02-28']
  expect([percentReached(one), remaining(one), stateOf(one, today), daysText(one, today)]).toEqual(expected)
})
