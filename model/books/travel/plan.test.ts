import { expect, test } from 'vitest'
import { type EntryForm, entryBody, entryComplaint, entryForm, likelyEnd, totalOf } from './plan'
import { busiestYear, formatMoney, spanComplaint } from './trip'

const form = (values: Partial<EntryForm>) => ({ ...entryForm({ type: 2, day: '2024-05-01' }), name: '故宫', ...values })

test.each([
  [0, '[{"name":"","price":0.1},{"name":"甲","price":0.2}]', 0.3],
  [100, '[{"name":"甲","price":20.5},{"name":"乙","price":9.5}]', 130],
  [12.5, 'no list', 12.5],
  [null, '', 0],
])('%s with the extras %s costs %s', (price, otherItem, total) => expect(totalOf({ price, otherItem })).toBe(total))

test.each([
  [1, '2024-12-31 23:30:00', '2025-01-01 00:30:00'],
  [2, '2024-05-31 22:30:00', '2024-06-01 01:30:00'],
  [3, '2024-05-01 08:05:00', '2024-05-01 09:05:00'],
  [4, '2024-02-28 02:00:00', '2024-02-29 08:00:00'],
] as const)('type %s from %s ends %s', (type, start, end) => expect(likelyEnd(type, start)).toBe(end))

const flight = { type: 1, travelWay: 2, startTime: '2024-05-01 13:00:00', startAddress: '上海', endAddress: '洛杉矶' } as const

test.each([
  ['2024-05-01 16:20:00', '2024-05-02 02:20:00'],
  ['2024-05-01 08:30:00', '2024-05-01 18:30:00'],
])('a flight until %s that starts ten hours later ends %s', (endTime, end) =>
  expect(likelyEnd(1, '2024-05-01 23:00:00', { ...flight, endTime })).toBe(end),
)

test.each<[Partial<EntryForm>, string | false]>([
  [{ price: '12.5', endTime: '2024-05-09 08:00:00' }, false],
  [{ endTime: '2024-05-01 08:59:00' }, '结束时间不能早于开始时间'],
  [{ ...flight, endTime: '2024-05-01 08:30:00' }, false],
  [{ ...flight, endTime: '2024-04-30 13:00:00' }, '结束时间不能早于开始时间'],
  [{ ...flight, endTime: '2024-05-01 08:30:00', travelWay: 1 }, '结束时间不能早于开始时间'],
  [{ ...flight, endTime: '2024-05-01 08:30:00', type: 2 }, '结束时间不能早于开始时间'],
  [{ startTime: '2024-04-30 23:00:00' }, '选择的日期不在行程范围内'],
  [{ type: 1, startAddress: '北京' }, '请填写出发地和目的地'],
  [{ name: ' ' }, '请填写景点名称'],
  [{ price: '1e9' }, '请输入正确的价格'],
  [{ lines: [{ name: '', price: '.' }] }, '请输入正确的价格'],
])('an entry with %o: %s', (values, complaint) =>
  expect(entryComplaint(form(values), { startTime: '2024-05-01', endTime: '2024-05-03' })).toBe(complaint),
)

test('an entry is saved on the day of its start, with its minutes and without empty lines', () => {
  const lines = [
    { name: '', price: '' },
    { name: '保险', price: '' },
    { name: '', price: '5' },
  ]
  expect(entryBody(form({ type: 1, startTime: '2024-05-02 23:00:00', endTime: '2024-05-03 00:30:00', lines }))).toMatchObject({
    day: '2024-05-02',
    duration: '90分钟',
    price: 0,
    otherItem: '[{"name":"保险","price":0},{"name":"","price":5}]',
  })
  expect(entryBody(form({ ...flight, endTime: '2024-05-01 08:30:00' })).duration).toBe('')
})

test('dates, short amounts and the busiest year', () => {
  const ends = ['', '2024-04-30', '2024-05-01', '2042-05-01']
  expect(ends.map((endTime) => spanComplaint({ startTime: '2024-05-01', endTime }))).toEqual([
    '请选择行程时间',
    '开始时间不能晚于结束时间',
    false,
    '行程最长1000天',
  ])
  expect([0, 9999.6, 10_000, 11_500, 123_456].map(formatMoney)).toEqual(['0', '10000', '1.0w', '1.2w', '12.3w'])
  expect([busiestYear({ 2024: 5, 2022: 3, 2023: 5 }), busiestYear({})]).toEqual(['2023', undefined])
})
