import { expect, test } from 'vitest'
import { firstWordIn, searchFor, splitAtWords } from './search'

test.each([
  ['Netflix ', true],
  ['netflix', true],
  ['password wifi', true],
  ['家里　wifi', true],
  ['', true],
  [' ', true],
  ['wifi code', false],
  ['(', false],
])('a search for %j', (search, isFound) => expect(searchFor(search)('Netflix', '家里的WiFi password', null)).toBe(isFound))

test('each word is marked, whatever its characters and case', () => {
  expect(splitAtWords('A+b, a+B c', 'a+b C ')).toEqual(['', 'A+b', ', ', 'a+B', ' ', 'c', ''])
  expect(splitAtWords('wifi', 'wi wifi')).toEqual(['', 'wifi', ''])
  expect(splitAtWords('', ' ')).toEqual([''])
  expect([firstWordIn('the wifi', 'x WIFI'), firstWordIn('the wifi', ' '), firstWordIn('', ' ')]).toEqual([4, -1, -1])
})
