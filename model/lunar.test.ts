import { Lunar, LunarYear, Solar } from 'lunar-typescript'
import { expect, test } from 'vitest'
import { addDays, daysFrom } from './day'
import { lunarMonths, lunarOf, solarTermOf } from './lunar'

test('every month of the table has the same first and last day as in the library', () => {
  for (let year = 1899; year <= 2300; year++)
    expect(lunarMonths(year)).toEqual(
      LunarYear.fromYear(year)
        .getMonthsInYear()
        .map((month) => ({
          month: Math.abs(month.getMonth()),
          isLeap: month.isLeap(),
          first: Solar.fromJulianDay(month.getFirstJulianDay()).toYmd(),
          days: month.getDayCount(),
        })),
    )
  expect([1898, 2301].map(lunarMonths)).toEqual([[], []])
})

test('every solar term is on the right day and on no other', () => {
  for (let year = 1912; year <= 2110; year++) {
    // The solar terms of a lunar year begin with the winter solstice before it.
    const terms = [year, year + 1].flatMap((year) => Object.entries(Lunar.fromYmd(year, 6, 1).getJieQiTable()).slice(1, 25))
    const expected = terms.map(([name, solar]) => [solar.toYmd(), name]).filter(([day]) => day!.startsWith(`${year}`))
    const days = daysFrom(`${year}-01-01`, 365).map((day) => [day, solarTermOf(day)])
    expect(days.filter(([, name]) => name)).toEqual(expected)
  }
})

test.each(['1900-01-01', '2024-01-01', '2033-07-01', '2100-01-01'])('the texts of two years from %s on', (first) => {
  for (let i = 0; i < 730; i++) {
    const day = addDays(first, i)
    const solar = Solar.fromYmd(+day.slice(0, 4), +day.slice(5, 7), +day.slice(8))
    const lunar = solar.getLunar()
    expect([day, lunarOf(day)]).toEqual([
      day,
      {
        day: lunar.getDay(),
        dayText: lunar.getDayInChinese(),
        monthText: `${lunar.getMonthInChinese()}月`,
        festival: lunar.getFestivals()[0] ?? solar.getFestivals()[0] ?? (lunar.getJieQi() === '清明' ? '清明节' : ''),
      },
    ])
  }
})
