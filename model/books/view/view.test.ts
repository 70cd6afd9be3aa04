import { expect, test } from 'vitest'
import { periodAround } from '../../period'
import { viewTitle } from './entry'

test.each([
  [0, '2023-06-03', '6/3'],
  [1, '2024-06-08', '6月第2周'],
  [1, '2024-12-31', '2025年1月第1周'],
  [2, '2024-12-01', '12月'],
  [2, '2023-12-01', '2023年12月'],
] as const)('the title of period %i around %s', (type, day, title) => expect(viewTitle(periodAround(type, day), '2024-06-05')).toBe(title))
