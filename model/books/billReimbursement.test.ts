import { expect, test } from 'vitest'
import { filterAmount } from './billReimbursement'

test.each([
  ['12345678', '1234567'],
  ['12.345', '12.34'],
  ['1.2.3', '1.2'],
  ['12.', '12.'],
  ['abc5', '5'],
  ['-3', '3'],
  ['.5', '5'],
  ['abc', ''],
])('after typing %s, "%s" is left', (typed, left) => expect(filterAmount(typed)).toBe(left))
