import { expect, test } from 'vitest'
import {
  type Entry,
  type KeyRules,
  WATER_KEYS,
  deleteNum,
  emptyEntry,
  numTapA,
  numTapC,
  operationalTapB,
  operationalTapC,
} from './calculator'

function press(entry: Entry, key: string, rules?: KeyRules): Entry {
  if (key === '<') return deleteNum(entry)
  if (key === '.') return numTapC(entry, rules)
  if (key === '=') return operationalTapC(entry, rules)
  return key === '+' || key === '-' ? operationalTapB(entry, key) : numTapA(entry, key, rules)
}

test.each([
  // The keys, the expression, the number, and whether "=" is shown.
  ['2-3=', '', '-1', false],
  ['0.1+0.2=', '', '0.3', false],
  ['200-199.99=', '', '0.01', false],
  ['99999999999.99+0.02=', '', '100000000000.01', false],
  ['5+3-10=', '', '-2', false],
  ['05', '', '5', false],
  ['0.', '', '0.', false],
  ['.', '', '0.', false],
  ['1.234', '', '1.23', false],
  ['1..2', '', '1.2', false],
  ['+', '', '', true],
  ['+=', '', '', true],
  ['+7=', '', '7', false],
  ['5.+=', '', '5.', true],
  ['-', '', '-', true],
  ['-4+6=', '', '2', false],
  ['8+-3=', '', '5', false],
  ['20+18.5', '20 +', '18.5', true],
  // After deleting an operator, the user continues with the number before it.
  ['5+<', '', '5', false],
  ['5+<3+', '53 +', '', true],
  ['5+<3=', '', '53', false],
  ['1+2-<', '1 +', '2', true],
  ['1+2-<5=', '', '26', false],
  ['12<<<', '', '', false],
  ['9999999999.99-0.01=', '', '9999999999.98', false],
  [`${'9'.repeat(400)}+1=`, '', 'Infinity', false],
  [`${'9'.repeat(400)}+1=7`, '', '7', false],
])('%s', (keys, expression, number, pending) => {
  expect([...keys].reduce((entry, key) => press(entry, key), emptyEntry)).toEqual({ expression, number, pending })
})

test.each([
  ['05', '0', false],
  ['.5', '5', false],
  ['0.1+0.2=', '0.3', false],
  ['1.234+1=', '2.234', false],
  ['100+50-=', '150', true],
  ['100+50-==', '150', false],
  ['+=', '', true],
])('water: %s', (keys, number, pending) => {
  expect([...keys].reduce((entry, key) => press(entry, key, WATER_KEYS), emptyEntry)).toEqual({ expression: '', number, pending })
})
