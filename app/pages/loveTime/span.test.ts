import { expect, test } from 'vitest'
import {
  complaintOf,
  correctedMoment,
  hourFrom,
  hourUntil,
  overlaps,
  spanOf,
  spanToFill,
  timesOf,
  untilNow,
  withEndDay,
  withStart,
} from './span'

/** "3 22:00:00" stands for that time on 3 May 2026. */
const times = (start: string, end: string) => ({ startTime: `2026-05-0${start}`, endTime: `2026-05-0${end}` })

const NOW = '2026-05-06 12:00:00'
test.each([
  ['3 23:30', '3 00:30', '2026-05-04', undefined],
  ['3 22:00', '3 22:00', '2026-05-04', undefined],
  ['3 22:00', '4 22:01', '2026-05-04', '单条记录最长24小时'],
  ['3 09:00', '1 10:00', '2026-05-03', undefined],
  ['6 11:00', '6 12:01', '2026-05-06', '结束时间不能超过当前时间'],
])('an entry from %s to %s ends on %s', (start, end, endDate, complaint) => {
  const span = withEndDay(spanOf(times(start, end)))
  expect([span.endDate, complaintOf(timesOf(span), true, NOW)]).toEqual([endDate, complaint])
})

test.each([
  ['3 22:00:00', '4 07:00:10', 'endTime', '23:00', '3 23:00:00'],
  ['3 22:00:00', '4 07:00:10', 'endTime', '06:30', '4 06:30:00'],
  ['3 22:00:00', '3 23:00:00', 'endTime', '07:00', '4 07:00:00'],
  ['2 22:00:00', '4 07:00:10', 'endTime', '23:00', '2 23:00:00'],
  ['2 22:00:00', '4 07:00:10', 'endTime', '06:30', '3 06:30:00'],
  ['4 06:00:00', '4 07:00:10', 'endTime', '07:01', undefined],
  ['4 06:00:00', '4 07:00:10', 'endTime', '05:00', undefined],
  ['3 22:00:00', '4 07:00:10', 'startTime', '06:00', '4 06:00:00'],
  ['4 06:00:00', '4 07:00:10', 'startTime', '22:00', undefined],
  ['3 22:00:00', '4 07:00:10', 'startTime', '21:00', '3 21:00:00'],
] as const)('a timer from %s to %s, its %s corrected to %s', (start, end, field, time, moment) => {
  expect(correctedMoment(times(start, end), field, time, '2026-05-04 07:00:40')).toBe(moment && `2026-05-0${moment}`)
})

test('a start that was corrected to the morning can be set back to the evening in which the timer was started', () => {
  const shown = times('4 00:30:00', '4 07:00:10')
  expect(correctedMoment(shown, 'startTime', '23:40', NOW, '2026-05-03 22:50:00')).toBe('2026-05-03 23:40:00')
})

test("times that weren't changed keep their seconds, whatever their length", () => {
  for (const stored of [times('3 10:00:10', '3 10:00:50'), times('3 10:00:10', '7 10:00:50')]) {
    const kept = timesOf(spanOf(stored), stored)
    expect(kept).toMatchObject(stored)
    expect(complaintOf(kept, true, NOW)).toBeUndefined()
    expect(timesOf({ ...spanOf(stored), timeStart: '09:00' }, stored).startTime).toBe('2026-05-03 09:00:00')
  }
  expect(complaintOf(timesOf(spanOf(times('3 10:00', '2 11:00'))), false, NOW)).toBe('结束时间需大于开始时间')
  expect(complaintOf(timesOf(spanOf(times('3 10:00', '3 11:00'))), false, NOW)).toBe('请选择活动')
})

test('the suggestion at the end of a day is never a whole day', () => {
  expect([hourFrom('2026-05-03 23:20:45'), spanToFill('2026-05-03', 1380, 1440), spanToFill('2026-05-03', 1439, 1440)]).toEqual(
    [times('3 23:20', '4 00:20'), times('3 23:00', '3 23:59'), times('3 23:59', '4 00:00')].map(spanOf),
  )
})

test('the suggestion is in the past, wherever it begins', () => {
  expect(['3 15:20:45', '3 00:20:00', '3 00:00:30'].map((now) => hourUntil(`2026-05-0${now}`))).toEqual(
    [times('3 14:20', '3 15:20'), times('3 00:00', '3 00:20'), times('2 23:00', '3 00:00')].map(spanOf),
  )
  const gap = spanOf(times('3 23:00', '4 01:00'))
  expect(['3 23:00:59', '3 23:30:10', '4 09:00:00'].map((now) => untilNow(gap, `2026-05-0${now}`))).toEqual([
    gap,
    spanOf(times('3 23:00', '3 23:30')),
    gap,
  ])
})

test.each([
  ['3 09:30', '3 10:00'],
  ['3 13:00', '3 14:00'],
  ['6 11:20', '6 12:00'],
])('an entry from 09:00 to 10:00 whose start is turned to %s ends at %s', (start, end) => {
  const [day, clock] = start.split(' ')
  expect(withStart(spanOf(times(`${day} 09:00`, `${day} 10:00`)), clock!, NOW)).toEqual(spanOf(times(start, end)))
})

test("records that only touch don't overlap, even if a timer ended within the minute", () => {
  for (const stored of [times('3 10:00:00', '3 11:00:00'), times('3 10:00:05', '3 11:00:10')])
    expect(['3 11:00', '3 10:59'].map((start) => overlaps(times(start, '3 12:00'), stored))).toEqual([false, true])
})
