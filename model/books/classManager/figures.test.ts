import { expect, test } from 'vitest'
import { type DayRow, type Hours, type Shift, type Work, hoursBetween, hoursFrom, momentsOf, totalFrom, workOf, workUnder } from '.'
import { calendarTag, dayStatistics, hourStatistics, widgetTag } from './figures'

test.each([
  ['22:00', '06:00', 8, '2025-01-01 06:00:00'],
  ['09:00', '17:45', 8.8, '2024-12-31 17:45:00'],
  ['09:00', '09:09', 0.1, '2024-12-31 09:09:00'],
  ['09:00', '09:00', 0, '2024-12-31 09:00:00'],
])('from %s to %s there are %s hours', (start, end, hours, endTime) => {
  expect(hoursBetween(start, end)).toBe(hours)
  expect(momentsOf('2024-12-31', start, end).endTime).toBe(endTime)
})

test('hours follow from both times, and the total from hours and price', () => {
  expect(hoursFrom({ startTime: '22:00', endTime: '06:00' })).toEqual({ hours: '8.0' })
  expect(hoursFrom({ startTime: '22:00', endTime: '' })).toEqual({})
  const totals = [
    totalFrom({ hours: '8', price: '12.5' }),
    totalFrom({ hours: '7.5', price: '33.33' }),
    totalFrom({ hours: '8', price: '' }),
  ]
  expect(totals).toEqual([{ totalPrice: '100.00' }, { totalPrice: '249.98' }, {}])
})

const byDay = { startTime: '09:00:00', endTime: '17:00:00', hours: 8, price: 50, totalPrice: 400 }
test.each<[string, typed: Partial<Work>, shift: Partial<Shift>, stands: Partial<Work>]>([
  ['a fixed payment replaces a price', {}, { hours: 8, totalPrice: 300 }, { hours: '8', totalPrice: '300' }],
  ['a shift without any values leaves none', {}, {}, {}],
  [
    'typed hours stay, and are paid with the new price',
    { hours: '9', totalPrice: '450.00' },
    { price: 60 },
    { hours: '9', price: '60', totalPrice: '540.00' },
  ],
  ['a total that followed from the old price is removed', { hours: '9', totalPrice: '450.00' }, {}, { hours: '9' }],
  [
    'hours that followed from a typed end are removed, too',
    { endTime: '18:00', hours: '9.0', totalPrice: '450.00' },
    {},
    { endTime: '18:00' },
  ],
  ['a typed total stays', { totalPrice: '500' }, {}, { totalPrice: '500' }],
])('after tapping another shift by mistake, %s', (_, typed, shift, stands) => {
  const empty = { startTime: '', endTime: '', hours: '', price: '', totalPrice: '' }
  expect(workUnder(shift, { ...workOf(byDay), totalPrice: '400.00', ...typed }, byDay)).toEqual({ ...empty, ...stands })
})

test('a shift only fills in the values that it has', () => {
  const typed = { ...workOf({}), hours: '7', price: '30' }
  expect(workUnder({ startTime: '09:00:00', hours: 8, price: 0 }, typed)).toEqual({
    ...typed,
    startTime: '09:00',
    hours: '8',
    totalPrice: '240.00',
  })
})

test.each([
  [0, '', '早班加班', '早班加班#222222', '早班#222222'],
  [2, '国庆节', 'rest', '假#F5A97B', '假#F5A97B'],
  [1, '休息日', 'rest', '休#B0BEC5', '休#B0BEC5'],
  [0, '', '休息', '班#7DA87D', '班#7DA87D'],
  [2, '抗战胜利日', '', '抗战胜#F5A97B', '假#F5A97B'],
  [1, '休息日', '', '休息日#F5A97B', '休#F5A97B'],
  [0, '', '', '班#7DA87D', '班#7DA87D'],
])('a day of type %i (%s) with the entry "%s" has the tag %s, and %s in the widget', (type, typeDes, shiftName, ...tags) => {
  const row = { type, typeDes, shiftColor: '#222222', data: shiftName ? { type: +(shiftName === 'rest'), shiftName } : null } as DayRow
  const both = [calendarTag(row), widgetTag(row)]
  expect(both.map(({ text, colour }) => text + colour)).toEqual(tags)
})

test('both statistics have the same sums, but another order and other spare colours', () => {
  const days = (length: number, type: 0 | 1) => Array.from({ length }, () => ({ day: '2026-01-01', type }))
  const count = {
    shiftWorkDayGroup: { A: days(29, 0), 休息: days(171, 1), 旧班: [{ day: '2026-01-01', type: 0 as const, shiftColor: '#222222' }] },
    shiftWorkHourGroup: { A: [{ hours: 8.01, totalPrice: 0.1 }] as Hours[], C: [{ hours: 8.04, totalPrice: 0.2 }] as Hours[] },
  }
  const shifts = ['A', 'B', '休息', 'C'].map((name) => ({ name, color: name === 'B' ? '#111111' : '' }))
  expect(dayStatistics(count, shifts)).toMatchObject({
    workDays: 30,
    restDays: 171,
    pay: 0.3,
    shiftGroups: [{ colour: '#B0BEC5' }, { pct: 14 }, { colour: '#222222' }],
    hourGroups: [{ name: 'A' }, { name: 'C', colour: '#6B7ED4' }],
  })
  expect(hourStatistics(count, shifts)).toMatchObject({ pay: 0.3, groups: [{ name: 'C', colour: '#4A90E2', pct: 50 }, { name: 'A' }] })
})
