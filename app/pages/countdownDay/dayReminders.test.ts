import { rrules } from '@model/repeat'
import { expect, test, vi } from 'vitest'

vi.doMock('@/utils/api', () => ({}))
vi.doMock('@/utils/reminders', () => ({ remindersOf: () => ({}) }))
vi.doMock('./dayEvents', () => ({ kind: {} }))
const { ringsOf } = await import('./dayReminders')

const seriesOf = (time: string, remark: 0 | 1 | 2 | 3, type: 0 | 1 = 0, countdown: 0 | 1 = 0, now = '09:00') =>
  ringsOf({ time, remark, type, countdown }, { time: '9:00', place: 8 }, `2025-01-02 ${now}:00`)

test.each<[string, 0 | 1 | 2 | 3, 0 | 1, string, string]>([
  ['2025-03-05', 1, 0, '2025-03-05', 'FREQ=WEEKLY;WKST=SU;BYDAY=WE'],
  ['2024-02-29', 3, 0, '2028-02-29', 'FREQ=YEARLY;BYMONTH=2;BYMONTHDAY=29'],
  ['1958-10-31', 2, 0, '2025-01-31', 'FREQ=MONTHLY;BYMONTHDAY=31'],
  ['2025-08-15', 0, 1, '2025-10-06', ''],
  ['2024-08-15', 2, 1, '2025-01-17', 'FREQ=MONTHLY;BYMONTHDAY=17'],
])('%s, repeat %i, calendar %i rings from %s by "%s"', (time, remark, type, day, rule) => {
  const [series] = seriesOf(time, remark, type)
  expect(series).toMatchObject({ day, times: ['9:00'], lead: 30 * 1440 })
  expect(rrules(series!.repeat!)).toEqual([rule])
})

test.each<[string, 0 | 3, string, string[]]>([
  ['1990-02-01', 3, '08:59', ['2025-02-01 30']],
  ['1990-02-01', 3, '09:00', ['2026-02-01 30', '2025-02-01 0']],
  ['2025-01-03', 0, '09:00', ['2025-01-03 0']],
])('%s, repeat %i, rings on the day instead if it is too late to ring 30 days ahead at %s', (time, remark, now, rings) => {
  expect(seriesOf(time, remark, 0, 0, now).map(({ day, lead }) => `${day} ${lead! / 1440}`)).toEqual(rings)
})

test('a yearly lunar day gets an event for each of the next years that has the day', () => {
  const days = (time: string, leap: 0 | 1) => seriesOf(time, 3, 1, leap).map(({ day }) => day)
  expect(days('1958-08-15', 0)).toHaveLength(11)
  // This is in five days, in the lunar year that is ending.
  expect([days('1958-12-08', 0)[0], days('1958-12-08', 0).at(-1)]).toEqual(['2026-01-26', '2025-01-07'])
  expect(days('2017-06-01', 1)).toEqual(['2025-07-25'])
})
