import { expect, test } from 'vitest'
import { FACES, groupedNumber, isPaleFace } from './bankCard'

test.each([
  ['6', '6'],
  ['62220200', '6222 0200'],
  ['6222-02a00 1', '6222 0200 1'],
  ['12345678901234567890123', '1234 5678 9012 3456 789'],
  ['卡号', ''],
])('the card number %s is grouped as %s', (typed, grouped) => expect(groupedNumber(typed)).toBe(grouped))

test('a card background is stored as a gradient, and only pale ones have dark text', () => {
  expect(FACES[2]!.background).toBe('linear-gradient(135deg, #0f0c29 0%, #302b63 50%, #24243e 100%)')
  expect([FACES[17]!.background, FACES[16]!.background, 'navy'].map(isPaleFace)).toEqual([true, false, false])
})
