import { expect, test } from 'vitest'
import { mergedLists } from './commaList'
import { editOf, mergedRows } from './edit'
import { flag, listed, money, record, text } from './fields'

const outing = record(
  'outing',
  { name: text(20), price: money(), currency: flag(), images: listed(text(200)) },
  { together: [['price', 'currency']] },
)
const before = { name: '西湖', price: 12.5, currency: 0, images: 'a,b' }

test.each([
  ['nothing', {}, {}],
  ['the same in other words', { price: '12.50', name: '西湖' }, {}],
  ['one field', { name: '灵隐寺' }, { name: '灵隐寺' }],
  ['a price, and so its currency', { price: '13' }, { price: '13', currency: 0 }],
  ['a list, and what it was', { images: 'b,c' }, { images: 'b,c', was: { images: 'a,b' } }],
  ['a field that the record did not show', { place: '杭州' }, { place: '杭州' }],
  ['a value that will be refused', { price: '十三' }, { price: '十三', currency: 0 }],
])('an edit that changes %s', (_, changes, sent) => expect(editOf(outing, before, { ...before, ...changes })).toEqual(sent))

test("a value that only the form offers is sent as one for an empty field, what the user gives isn't", () => {
  const empty = { name: '西湖', price: null }
  const now = { name: '西湖', price: 0 }
  expect(editOf(outing, empty, now, () => true)).toEqual({ price: 0, was: { price: null } })
  expect(editOf(outing, empty, now)).toEqual({ price: 0 })
  expect(editOf(outing, { ...empty, price: 5 }, now, () => true)).toEqual({ price: 0 })
  const withCurrency = { ...now, currency: 1 }
  expect(editOf(outing, { ...empty, currency: 0 }, withCurrency, (name) => name === 'price')).toEqual({ price: 0, currency: 1 })
})

test.each([
  ['a,b', 'a,b,c', 'a,b,d', 'a,b,d,c'],
  ['a,b', 'b', 'a,b,d', 'b,d'],
  ['a,b', 'a,b,c', 'b', 'b,c'],
  ['a,b', 'b,a', 'a,b', 'b,a'],
  ['', 'c', 'c', 'c'],
  ['a', '', '', ''],
])('of the list %s one made %s and the other %s: it becomes %s', (was, mine, theirs, both) =>
  expect(mergedLists(was, mine, theirs)).toBe(both),
)

test.each([
  ['', [1], [2], [2, 1]],
  ['[1,1,2]', [1, 1, 2, 1], [1, 1, 3], [1, 1, 3, 1]],
  ['[1,1]', [1], [1, 1, 2], [1, 2]],
  ['[1,2]', [2, 1], [1, 2], [2, 1]],
])('of the rows %s one made %j and the other %j: they become %j', (was, mine, theirs, both) =>
  expect(JSON.parse(mergedRows(was, JSON.stringify(mine), JSON.stringify(theirs)))).toEqual(both),
)

test('of rows that have a name each device keeps what it has changed, and of one that both have changed the later stands', () => {
  const list = (text: string) => JSON.stringify(text.split(' ').map((row) => ({ name: row[0], worth: row.slice(1) })))
  const both = (was: string, mine: string, theirs: string) =>
    mergedRows(list(was), list(mine), list(theirs), ({ name }: { name: string }) => name)
  expect(both('a1 b2', 'a9 b2 c3', 'a1 b8 d4')).toBe(list('a9 b8 d4 c3'))
  expect(both('a1 b2', 'a5 b2', 'a6 b2')).toBe(list('a5 b2'))
  expect(both('a1 a2 b3', 'a1 b3', 'a1 a2 b4')).toBe(list('a1 b4'))
})
