import { expect, test } from 'vitest'
import { colorOfIndex } from './kindColours'

test.each([
  ['fresh', 1, '#123456'],
  ['fresh', 2, '#5BA3D9'],
  ['custom', 2, '#A8C8E8'],
  ['fresh', 5, '#98D9A8'],
])('in the theme %s, the colour at position %i is %s', (currentTheme, index, colour) =>
  expect(colorOfIndex({ currentTheme, moduleColors: { 1: '#123456' } }, index)).toBe(colour),
)
