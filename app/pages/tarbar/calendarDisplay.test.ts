import { describe, expect, test } from 'vitest'
import { chosenRange, newState, renewCalendar, repeatRule, tapDay } from './calendarDisplay'
import { matterOf, newMatter, renewDates, takeDates } from './newMatter'

describe('taps on days', () => {
  test.each<[string, 'day' | 'range' | 'week', string[], [day: string, start: string, end: string]]>([
    ['choose a day', 'day', ['10', '05'], ['05', '', '']],
    ['an earlier day begins a new range', 'range', ['10', '05'], ['', '05', '']],
    ['the next one ends it', 'range', ['10', '05', '20'], ['', '05', '20']],
    ['a range of one day', 'range', ['10', '10'], ['', '10', '10']],
    ['a third tap begins another', 'range', ['05', '20', '12'], ['', '12', '']],
    ['a Sunday belongs to the week before', 'week', ['15'], ['', '09', '15']],
  ])('%s', (_title, unit, taps, expected) => {
    const state = { ...newState('2026-03-14'), unit }
    for (const day of taps) tapDay(state, `2026-03-${day}`)
    expect([state.day, state.start, state.end].map((day) => day.slice(8))).toEqual(expected)
    // A range with only one end isn't returned.
    expect(!!chosenRange(state)).toBe(!!expected[2])
  })
})

test('a rule only contains the days of its own type', () => {
  const chosen = { ...newState('2026-03-14'), weekDays: [2, 1], monthDays: [1, 31], yearDates: ['10-01', '02-29'] }
  expect(([0, 1, 2, 3, 4] as const).map((repeat) => repeatRule({ ...chosen, repeat }))).toEqual([
    { type: 0, repeatDays: '' },
    { type: 1, repeatDays: '' },
    { type: 2, repeatWeeks: '2,1' },
    { type: 3, repeatMonths: '1,31' },
    { type: 4, repeatYear: '10-01,02-29' },
  ])
})

describe('the next matter starts with the dates of the last one', () => {
  test.each<[string, string, string | [string, string], string]>([
    ['on the same day, even for past dates', '2026-03-14', '2026-03-10', '2026-03-10 /'],
    ['while they are in the future', '2026-03-15', '2026-03-20', '2026-03-20 /'],
    ['while the range continues', '2026-03-15', ['2026-03-10', '2026-03-15'], '2026-03-10 /2026-03-15'],
    ['but not yesterday forever', '2026-03-15', '2026-03-14', '2026-03-15 /'],
    ['and not a range that is over', '2026-03-16', ['2026-03-10', '2026-03-15'], '2026-03-16 /'],
  ])('%s', (_title, today, chosen, expected) => {
    const form = newMatter('2026-03-14')
    const state = newState('2026-03-14')
    const taps = [chosen].flat()
    if (taps.length > 1) state.unit = 'range'
    for (const day of taps) tapDay(state, day)
    takeDates(form, chosenRange(state) ?? ({ result: state.day } as never))
    renewDates(form, today)
    renewCalendar(state, today)
    const { startTime, endTime } = matterOf(form)
    expect(`${startTime}/${endTime}`).toBe(expected)
    // The calendar shows what the next matter will get.
    expect(state.day || state.start).toBe(startTime.trim())
  })
})
