import { expect, test } from 'vitest'
import { reportTime } from './reportTime'

test.each([
  ['2026-03-13 20:00:00', '20:00'],
  ['2026-03-13 09:00:00', '昨天'],
  ['2026-03-08 15:00:00', '6天前'],
  ['2026-03-01 15:00:00', '1周前'],
  ['2026-02-13 15:00:00', '4周前'],
  ['2026-02-12 15:00:00', '2026-02-12'],
  ['', ''],
  [null, ''],
])('%s reads %j', (text, shown) => expect(reportTime(text, new Date(2026, 2, 14, 15, 0))).toBe(shown))
