import { expect, test } from 'vitest'
import { averageText, healthRate } from './poop'

test.each([
  [[], '0分'],
  [[90, 31], '1分1秒'],
  [[3000, 5000], '66分40秒'],
  [[null, 30], '15秒'],
])('visits of %j seconds last %s on average', (durations, text) =>
  expect(averageText(durations.map((duration) => ({ duration })))).toBe(text),
)

test('the health rate is the percentage of visits without blood', () => {
  expect(healthRate([])).toBe(100)
  expect(healthRate([{ bleeding: 0 }, { bleeding: 1 }, { bleeding: 0 }])).toBe(67)
})
