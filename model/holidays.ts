import { HolidayUtil } from 'lunar-typescript'
import { addDays } from './day'
import { lunarMonths, qingmingOf } from './lunar'

/** The holidays that are fixed by law, by day. */
function statutoryDays(year: number): Map<string, string> {
  const lunarDay = (month: number, day: number) =>
    addDays(lunarMonths(year).find((one) => one.month === month && !one.isLeap)!.first, day - 1)
  const holidays = {
    元旦节: [`${year}-01-01`],
    春节: [0, 1, 2, 3].map((day) => lunarDay(1, day)),
    清明节: [qingmingOf(year)],
    劳动节: [`${year}-05-01`, `${year}-05-02`],
    端午节: [lunarDay(5, 5)],
    国庆节: [`${year}-10-01`, `${year}-10-02`, `${year}-10-03`],
    中秋节: [lunarDay(8, 15)],
  }
  return new Map(Object.entries(holidays).flatMap(([name, days]) => days.map((day) => [day, name] as const)))
}

/**
 * A year's public holidays by day, and the weekend days that are worked in exchange. The government announces those each year.
 * Until then only the statutory holidays are known.
 */
export function holidaysOf(year: number): { holidays: Map<string, string>; makeUpDays: Set<string> } {
  if (year < 1949 || year > 2200) return { holidays: new Map(), makeUpDays: new Set() }
  const statutory = statutoryDays(year)
  if (!HolidayUtil.getHoliday(year, 10, 1)) return { holidays: statutory, makeUpDays: new Set() }
  const holidays = new Map<string, string>()
  const makeUpDays = new Set<string>()
  for (const announced of HolidayUtil.getHolidays(year)) {
    const [day, name] = [announced.getDay(), announced.getName()]
    if (announced.isWork()) makeUpDays.add(day)
    // If two holidays run into each other, each day gets one name.
    else holidays.set(day, name === '国庆中秋' ? (statutory.get(day) ?? '国庆节') : name)
  }
  return { holidays, makeUpDays }
}
