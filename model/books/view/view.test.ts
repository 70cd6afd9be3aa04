import { expect, test } from 'vitest'
import { periodAround } from '../../period'
import { colorOfIndex, darkenHex } from './colours'
import { viewTitle } from './entry'

test.each([
  [0, '2023-06-03', '6/3'],
  [1, '2024-06-08', '6月第1周'],
  [1, '2024-12-31', '2025年1月第1周'],
  [2, '2024-12-01', '12月'],
  [2, '2023-12-01', '2023年12月'],
] as const)('the title of period %i around %s', (type, day, title) => expect(viewTitle(periodAround(type, day), '2024-06-05')).toBe(title))

test.each([
  ['fresh', 1, '#123456'],
  ['fresh', 2, '#5BA3D9'],
  ['custom', 2, '#A8C8E8'],
  ['fresh', 5, '#98D9A8'],
])('under the theme %s, place %i is %s', (currentTheme, index, colour) =>
  expect(colorOfIndex({ currentTheme, moduleColors: { 1: '#123456' } }, index)).toBe(colour),
)

test('a darker colour rounds down', () => expect(darkenHex('#98D906')).toBe('#79ad04'))
