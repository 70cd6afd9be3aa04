import { expect, test } from 'vitest'
import { archivedText, lastText } from './thing'
import { type Content, type Definition, entriesOf, formContent, formValue, pictureOfDay, quickContent, unitsOf } from './values'

const property = [{ name: 'A', color: '#111111' }, { name: 'B' }]
const fields: Definition[] = [
  { name: '距离', type: 1, unit: 'km', default: '5' },
  { name: '地点', type: 2, default: '' },
  { name: '单', type: 3, property },
  { name: '多', type: 4, property },
  { name: '拉伸', type: 5, required: 1 },
  { name: '图', type: 6 },
  { name: '分', type: 7, default: 10 },
]
const stored = (content: Content, definitions?: Definition[]) => ({
  content: JSON.stringify(content),
  remark: definitions ? JSON.stringify(definitions) : '',
})

test('a new form starts with the defaults, and an existing record only with its stored values', () => {
  const values = (content: Content, isNew: boolean) => fields.map((field) => formValue(field, content, isNew))
  expect(values([], true)).toEqual(['5', '', '', [], true, '', 0])
  expect(values([{ 距离: '' }, { 拉伸: false }], true)).toEqual(['', '', '', [], false, '', 0])
  expect(values([], false)).toEqual(['', '', '', [], false, '', 0])
  expect(values([{ 单: 'C' }, { 多: 'A,,B' }, { 拉伸: '1' }, { 分: 3 }], false)).toEqual(['', '', '', ['A', 'B'], true, '', 3])
  expect(formValue({ name: 'constructor', type: 2 }, [{ 别的: '1' }], true)).toBe('')
})

test.each([
  [1, '0', true],
  [2, ' , ', false],
  [2, 'null', false],
  [3, 'A', true],
  [3, 'C', false],
  [4, ['C', 'B'], true],
  [4, [], false],
  [5, false, true],
  [6, '/profile/upload/a.PNG', true],
  [6, '/profile/upload/a.txt', false],
  [7, 0, true],
])('a field of type %i with %j is stored, and counts as filled in: %s', (type, value, counts) => {
  const field = { name: '项', type, property }
  expect(formContent([field], () => value)).toEqual({ missing: undefined, content: counts ? [{ 项: value }] : [] })
  expect(!formContent([{ ...field, required: 1 }], () => value).missing).toBe(counts)
})

test('a record from the form is read with its own definitions', () => {
  const content: Content = [{ 距离: '0' }, { 地点: 'map.png' }, { 单: 'C' }, { 多: ['A', 'C'] }, { 拉伸: false }, { 分: 3 }]
  expect(entriesOf(stored(content, fields))).toEqual([
    { name: '距离', text: '0km' },
    { name: '地点', text: 'map.png' },
    { name: '多', tags: [property[0], { name: 'C' }] },
    { name: '拉伸', text: '❌' },
    { name: '分', rating: { value: 3, top: 10 } },
  ])
  expect(entriesOf({ content: '{', remark: '{' })).toEqual([])
})

test('a quick record has the default values and their units', () => {
  const content = quickContent(fields)
  expect(content).toEqual([{ 距离: '5' }, {}, {}, {}, { 拉伸: true }, {}, {}])
  const texts = entriesOf({ ...stored(content), units: JSON.stringify(unitsOf(fields)) }).map(({ text }) => text)
  expect(texts).toEqual(['5km', '✅'])
})

test('a day shows the first picture of its last record', () => {
  const day = [[{ 图: '/upload/a.jpg' }], [{ 图: '/upload/b.jpg,/upload/c.png' }], [{ 地点: 'upload' }]]
  expect(pictureOfDay(day.map((content) => stored(content, fields)))).toBe('/upload/b.jpg')
})

test.each([
  ['2028-03-01 23:59:59', '今天', '今天归档'],
  ['2028-02-29 00:00:00', '1天前', '昨天归档'],
  ['2027-12-31 12:00:00', '61天前', '61天前归档'],
  ['2028-03-03 08:00:00', '2天后', '今天归档'],
])('%s, seen on 1 March 2028', (time, last, archived) => {
  expect([lastText(time, '2028-03-01'), archivedText(time, '2028-03-01')]).toEqual([last, archived])
})
