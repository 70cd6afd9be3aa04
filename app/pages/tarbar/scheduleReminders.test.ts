import { daysFrom } from '@model/day'
import { occursOn } from '@model/repeat'
import { type Planned, changed, occurrenceOn, without } from '@model/books/tarbar/schedule'
import { expect, test, vi } from 'vitest'

vi.mock('@/shell/clock', () => ({}))
vi.mock('@/utils/api', () => ({ $api: {}, withoutReminders: {} }))
vi.mock('@/utils/deviceCalendar', () => ({}))
vi.mock('@/utils/reminders', () => ({ remindersOf: () => ({}) }))
vi.mock('@/utils/requset', () => ({}))
vi.mock('@/utils/ringing', () => ({}))
const { ringsOf } = await import('./scheduleReminders')

const TODAY = '2026-03-14'
const plan = (fields: Partial<Planned>) =>
  ({
    name: '跑步',
    startTime: '08:00:00',
    endTime: '08:30:00',
    duration: 30,
    repeatType: 1,
    repeatTime: '',
    startDate: '2026-03-01',
    endDate: '',
    ...fields,
  }) as Planned
const weekly = plan({ repeatType: 2, repeatTime: '2,4,1' })
const everyThird = plan({ repeatType: 4, repeatTime: '2' })

/** What rings on each day, if a calendar repeats the series. */
const rung = (plan: Planned) =>
  daysFrom(TODAY, 60).flatMap((day) =>
    ringsOf(plan, TODAY)
      .filter((series) => occursOn(series.repeat!, day, series.day, series.until))
      .map(({ name, times }) => `${day} ${times[0]} ${name}`),
  )
const shown = (plan: Planned) =>
  daysFrom(TODAY, 60).flatMap((day) => {
    const item = occurrenceOn(plan, day)
    return item ? [`${day} ${item.startTime} ${item.name}`] : []
  })

test.each([
  ['every day', plan({})],
  ['once, with an old last day', plan({ repeatType: 0, startDate: '2026-03-20', endDate: '2026-03-15' })],
  ['without one day', without(everyThird, '2026-03-22')],
  ['without two days, one of them past', without(without(weekly, '2026-03-02')!, '2026-03-16')],
  ['until a day', without(plan({}), '2026-04-01', true)],
  ['one day at another time', changed(weekly, 'one', '2026-03-16', { startTime: '10:00:00', name: '慢跑' })],
  ['other days from a certain day on', changed(weekly, 'future', '2026-03-25', { repeatTime: '7', name: '长跑', endDate: '2026-04-20' })],
  ['until a day, and renamed before', changed(without(plan({}), '2026-04-01', true)!, 'future', '2026-03-20', { name: '长跑' })],
  [
    'all of these together',
    without(changed(changed(weekly, 'future', '2026-03-25', { name: '长跑' })!, 'one', '2026-03-30', { name: '慢跑' })!, '2026-04-01'),
  ],
])('a schedule only rings on its own days: %s', (_, plan) => {
  expect(shown(plan!).length).toBeGreaterThan(0)
  expect(rung(plan!).sort()).toEqual(shown(plan!))
})

test('the series contain the rule and the duration', () => {
  expect(ringsOf(weekly, TODAY)).toMatchObject([
    {
      day: '2026-03-01',
      times: ['08:00:00'],
      repeat: { each: 'week', days: [1, 3, 0] },
      until: '',
      minutes: 30,
    },
  ])
  expect(ringsOf(plan({ duration: 0, endDate: '2026-05-01' }), TODAY)).toMatchObject([
    { repeat: { each: 'day', step: 1 }, until: '2026-05-01', minutes: 60 },
  ])
  expect(ringsOf(everyThird, TODAY)).toMatchObject([{ repeat: { each: 'day', step: 3 } }])
})
