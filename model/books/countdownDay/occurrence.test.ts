import { Lunar, Solar } from 'lunar-typescript'
import { expect, test } from 'vitest'
import { addDays } from '../../day'
import { weekText } from '../../dayText'
import { type EventRule, countOf, lunarDateOf, occurrences, solarDayOf } from './occurrence'

const solar = (time: string, remark: EventRule['remark']): EventRule => ({ time, remark, type: 0, countdown: 0 })
const lunar = (time: string, remark: EventRule['remark'], countdown: 0 | 1 = 0): EventRule => ({ time, remark, type: 1, countdown })

test.each([
  [solar('2026-03-14', 0), '2026-03-14', 0, '2026-03-14'],
  [solar('2026-03-13', 0), '2026-03-14', 1, null],
  [solar('1969-12-31', 0), '1970-01-02', 2, null],
  [solar('2027-01-01', 1), '2026-12-01', 31, '2027-01-01'],
  [solar('2025-03-05', 1), '2026-03-14', 4, '2026-03-18'],
  [solar('2026-01-31', 2), '2026-02-01', 58, '2026-03-31'],
  [solar('1958-01-02', 3), '2026-12-31', 2, '2027-01-02'],
  [solar('1964-02-29', 3), '2027-03-01', 365, '2028-02-29'],
  [solar('2096-02-29', 3), '2096-03-01', 2920, '2104-02-29'],
  // The last month of the lunar year 2025 is in 2026.
  [lunar('1960-12-08', 3), '2026-01-01', 25, '2025-12-08'],
  [lunar('2025-08-15', 0), '2025-10-07', 1, null],
  // 2025-10-06 is a Monday.
  [lunar('2025-08-15', 1), '2025-10-07', 6, '2025-08-22'],
  [lunar('2025-08-15', 2), '2025-10-07', 30, '2025-09-17'],
])('%j on %s: %i days, next on %s', (rule, today, days, nextTime) => {
  expect(countOf(rule, today)).toMatchObject({ days, nextTime })
})

test.each([
  ['1958-08-15', 0],
  ['1900-08-01', 1],
  ['1963-04-10', 1],
  ['2023-02-29', 1],
  ['2033-11-01', 1],
  ['2023-02-30', 0],
  ['2023-12-30', 0],
] as const)('the lunar day %s (leap month: %i) comes on the same days as in the library', (time, leap) => {
  const [first, month, day] = time.split('-').map(Number) as [number, number, number]
  const expected: string[] = []
  for (let year = first; year <= 2150; year++)
    try {
      expected.push(
        Lunar.fromYmd(year, leap ? -month : month, day)
          .getSolar()
          .toYmd(),
      )
    } catch {
      // That year doesn't have this day.
    }
  const found = [...occurrences(lunar(time, 3, leap), '1900-01-01', '2150-12-31')]
  expect(found.length).toBeGreaterThan(1)
  expect(found).toEqual(expected.filter((day) => day <= '2150-12-31'))
})

test('for two centuries, days are converted to the lunar calendar and back as in the library', () => {
  for (let day = '1900-01-31'; day < '2101'; day = addDays(day, 53)) {
    const theirs = Solar.fromYmd(+day.slice(0, 4), +day.slice(5, 7), +day.slice(8)).getLunar()
    const ours = lunarDateOf(day)
    const [year, month, date] = ours.time.split('-').map(Number)
    expect([year, ours.countdown ? -month! : month, date]).toEqual([theirs.getYear(), theirs.getMonth(), theirs.getDay()])
    expect(solarDayOf(ours)).toBe(day)
  }
})

test('the caption shows the date in the other calendar', () => {
  expect(countOf(solar('2023-03-22', 0), '2026-03-14').date).toBe('农历闰二月初一')
  expect(countOf(lunar('1958-08-15', 3), '2026-03-14').date).toBe('公历2026年9月25日')
})

test('a lunar day has the weekday of its solar day, if that exists', () => {
  const days = [solar('2024-05-06', 0), lunar('2024-01-01', 0), lunar('2023-02-01', 0, 1)]
  expect(days.map((day) => weekText(countOf(day, '2026-03-14').solarTime))).toEqual(['周一', '周六', '周三'])
  expect(solarDayOf(lunar('2024-02-01', 0, 1))).toBeUndefined()
})
