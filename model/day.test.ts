import { describe, expect, test } from 'vitest'
import {
  addDays,
  addMonths,
  addMonthsToDay,
  daysBetween,
  daysInMonth,
  isDay,
  isMoment,
  minutesAfter,
  minutesBetween,
  momentOf,
  mondayOf,
  monthDays,
  periodOf,
  readMoment,
  weekDays,
  weekday,
} from './day'

test('days are counted correctly across clock changes, leap days and the ends of months', () => {
  expect(addDays('2024-02-28', 2)).toBe('2024-03-01')
  expect(addDays('2026-03-08', 1)).toBe('2026-03-09') // New York has a day of 23 hours here.
  expect(daysBetween('2026-10-31', '2026-11-02')).toBe(2)
  expect(daysBetween('2026-01-01', '2025-12-31')).toBe(-1)
  expect(monthDays('2024-02')).toHaveLength(29)
})

test.each([
  ['2026-05-31 08:00', 90, '2026-05-31 09:30'],
  ['2026-12-31 23:50', 10, '2027-01-01 00:00'],
  ['2024-02-28 23:00', 1500, '2024-03-01 00:00'],
  ['2026-01-01 00:10', -20, '2025-12-31 23:50'],
  ['2026-03-08 01:30', 60, '2026-03-08 02:30'], // New York skips this hour.
])('%s and %i minutes are %s', (from, minutes, to) => {
  expect(minutesAfter(`${from}:00`, minutes)).toBe(to)
  expect([minutesBetween(from, to), minutesBetween(to, from)]).toEqual([minutes, -minutes])
})

test('months continue in other years, and end on their last day', () => {
  expect(addMonths('2026-01', -1)).toBe('2025-12')
  expect(addMonths('2025-11', 14)).toBe('2027-01')
  expect(addMonthsToDay('2026-01-31', 1)).toBe('2026-02-28')
  expect(addMonthsToDay('2024-03-31', -1)).toBe('2024-02-29')
})

test('weeks begin on Monday', () => {
  expect(weekday('2026-03-15')).toBe(0)
  expect(mondayOf('2026-03-15')).toBe('2026-03-09')
  expect(mondayOf('2026-03-09')).toBe('2026-03-09')
  expect(weekDays('2026-01-01')[0]).toBe('2025-12-29')
  expect(periodOf(2, '2026-02-14')).toEqual({ from: '2026-02-01', to: '2026-02-28' })
})

describe('invalid days and moments', () => {
  test.each(['2026-02-30', '2026-2-3', '20260203', '', '2026-02-03 '])("%j isn't a day", (text) => expect(isDay(text)).toBe(false))
  test.each(['2026-02-03 24:00', '2026-02-03', '2026-02-03T08:00'])("%j isn't a moment", (text) => expect(isMoment(text)).toBe(false))
  test('an incomplete text is read as local time', () => {
    expect(readMoment('2026-2-3 9:05').getHours()).toBe(9)
    expect(readMoment('2026-02-03 ').getDate()).toBe(3)
    expect(readMoment('2026-02-30').getTime()).toBeNaN()
  })
})

test('early years are calculated correctly', () => {
  expect([addDays('0001-12-31', 1), addDays('1970-01-01', -1), addDays('0099-12-31', 1)]).toEqual([
    '0002-01-01',
    '1969-12-31',
    '0100-01-01',
  ])
  expect([daysBetween('0001-01-01', '1970-01-01'), weekday('0001-01-01'), daysInMonth('0000-02')]).toEqual([719_162, 1, 29])
  for (const moment of ['0001-01-01 08:30:00', '1949-10-01 15:00:00']) expect(momentOf(readMoment(moment))).toBe(moment)
})
