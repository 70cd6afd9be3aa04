import { expect, test } from 'vitest'
import { editOf, editedFields } from './edit'
import { code, decimal, flag, jointly, listed, listedRows, money, named, record, text } from './fields'
import { reckon } from './reckoned'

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

test("a value that only the form offers says in place of which it stands, what the user gives doesn't", () => {
  const empty = { name: '西湖', price: null }
  const now = { name: '西湖', price: 0 }
  expect(editOf(outing, empty, now, () => true)).toEqual({ price: 0, was: { price: null } })
  expect(editOf(outing, empty, now)).toEqual({ price: 0 })
  expect(editOf(outing, { ...empty, price: 5 }, now, () => true)).toEqual({ price: 0, was: { price: 5 } })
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
  expect(listed(text(9)).merge!(was, mine, theirs, {})).toBe(both),
)

test.each([
  ['both wrote one', '', '累', '开心', '开心\n累'],
  ['one wrote on after a lost reply', '', '单词过了一遍', '单词过了', '单词过了一遍'],
  ['one wrote on after both were joined', '累', '累了', '开心\n累', '开心\n累了'],
  ['one took a line away', '甲\n乙', '甲\n乙\n丙', '甲', '甲\n丙'],
  ['one cleared it', '累', '', '累', ''],
])('of a note on two devices: %s', (_, was, mine, theirs, both) => expect(jointly(text(99)).merge!(was, mine, theirs, {})).toBe(both))

test.each([
  ['', [1], [2], [2, 1]],
  ['[1,1,2]', [1, 1, 2, 1], [1, 1, 3], [1, 1, 3, 1]],
  ['[1,1]', [1], [1, 1, 2], [1, 2]],
  ['[1,2]', [2, 1], [1, 2], [2, 1]],
])('of the rows %s one made %j and the other %j: they become %j', (was, mine, theirs, both) =>
  expect(JSON.parse(listedRows(text(9)).merge!(was, JSON.stringify(mine), JSON.stringify(theirs), {}) as string)).toEqual(both),
)

test.each([
  ['', { a: 1 }, { b: 2 }, { a: 1, b: 2 }],
  [
    { a: 1, b: 1 },
    { a: 2, b: 1 },
    { a: 1, b: 3 },
    { a: 2, b: 3 },
  ],
  [{ a: 1, b: 1 }, { a: 1, b: 1, c: 1 }, {}, { a: 1, b: 1, c: 1 }],
  [{ list: ['x'] }, { list: ['x', 'y'] }, { list: ['x', 'z'] }, { list: ['x', 'z', 'y'] }],
  [{ list: ['x'] }, { list: ['x', 'y'] }, {}, { list: ['x', 'y'] }],
])('of the values %j one made %j and the other %j: they become %j', (was, mine, theirs, both) =>
  expect(JSON.parse(named(text(9)).merge!(was && JSON.stringify(was), JSON.stringify(mine), JSON.stringify(theirs), {}) as string)).toEqual(
    both,
  ),
)

test('of rows that have a name each device keeps what it has changed, and of one that both have changed the later stands', () => {
  const list = (text: string) => JSON.stringify(text.split(' ').map((row) => ({ name: row[0], worth: row.slice(1) })))
  const both = (was: string, mine: string, theirs: string) =>
    listedRows(text(9), ({ name }: { name: string }) => name).merge!(list(was), list(mine), list(theirs), {})
  expect(both('a1 b2', 'a9 b2 c3', 'a1 b8 d4')).toBe(list('a9 b8 d4 c3'))
  expect(both('a1 b2', 'a5 b2', 'a6 b2')).toBe(list('a5 b2'))
  expect(both('a1 a2 b3', 'a1 b3', 'a1 a2 b4')).toBe(list('a1 b4'))
})

const task = record(
  'task',
  {
    repeatType: code([0, 1, 2]),
    repeatTime: listed(text(99), ({ repeatType }) => repeatType !== 2),
    hours: decimal(),
    price: money(),
    total: money(),
  },
  { together: [['repeatType', 'repeatTime']], reckoned: { total: ({ hours, price }) => (hours && price ? hours * price : undefined) } },
)
const weekly = { id: 1, repeatType: 1, repeatTime: '1', hours: 8, price: 30, total: 240 }
const cents = (row: typeof weekly) => ({ ...row, price: 100 * row.price, total: 100 * row.total })

test.each([
  ['two days of one rule', { repeatTime: '1,5' }, { repeatTime: '1,6' }, '1,6,5'],
  ['a rule of another kind takes no days along', { repeatType: 0, repeatTime: '15' }, { repeatTime: '1,6' }, '15'],
  ['nor gets any', { repeatTime: '1,5' }, { repeatType: 0, repeatTime: '15' }, '1,5'],
  ['an interval is no list', { repeatType: 2, repeatTime: '3' }, { repeatType: 2, repeatTime: '4' }, '3'],
])('a value in several fields is saved whole: %s', (_, mine, theirs, days) => {
  const written = editedFields(task, editOf(task, weekly, { ...weekly, ...mine }), { ...cents(weekly), ...theirs })
  expect(written).toEqual({ repeatType: { ...weekly, ...mine }.repeatType, repeatTime: days })
})

test.each([
  ['follows what changed', {}, { hours: 9 }, ['hours'], [270, '']],
  ["stays the user's own", {}, { hours: 9, total: 300 }, ['hours', 'total'], [300, 'total']],
  ['stays so when the rest changes later', { total: 300, given: 'total' }, { hours: 9, total: 300 }, ['hours'], [300, 'total']],
  ['follows again once it was cleared', { total: 300, given: 'total' }, { total: null }, ['total'], [240, '']],
  ['of an earlier version comes along with the rest', {}, { hours: 9, total: 270 }, ['hours', 'price', 'total'], [270, '']],
])('what is reckoned %s', (_, before, now, names, [total, given]) => {
  const stored = { ...weekly, given: '', ...before }
  expect(reckon(task, { ...stored, ...now }, stored.given, names)).toEqual({ total, given })
  // It doesn't travel unless the user gave or cleared it.
  expect('total' in editOf(task, stored, { ...stored, ...now })).toBe(names.includes('total') && given + stored.given !== '')
})
