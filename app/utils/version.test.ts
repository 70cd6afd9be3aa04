import { expect, test } from 'vitest'
import { compareVersion } from './version'

test.each([
  ['1.9.6', '1.10.0', -1],
  ['1.9', '1.9.0', 0],
  ['2.0', '1.9.6', 1],
  ['1.9.6', '2.0', -1],
  ['1.2a.0', '1.0.0', 0],
  ['', '2.0', 0],
])('comparing %s with %s gives %i', (a, b, result) => expect(compareVersion(a, b)).toBe(result))
