import { HolidayUtil, LunarUtil, LunarYear, Solar } from 'lunar-typescript'
import { addDays } from './day'

export interface LunarDay {
  year: number
  month: number
  day: number
  isLeap: boolean
  /** "三月", "闰二月". */
  monthText: string
  /** "初一". */
  dayText: string
  /** "中秋节"; "" on most days. */
  festival: string
}

export function lunarOf(day: string): LunarDay {
  const solar = Solar.fromYmd(+day.slice(0, 4), +day.slice(5, 7), +day.slice(8, 10))
  const lunar = solar.getLunar()
  const month = lunar.getMonth()
  return {
    year: lunar.getYear(),
    month: Math.abs(month),
    day: lunar.getDay(),
    isLeap: month < 0,
    monthText: `${lunar.getMonthInChinese()}月`,
    dayText: lunar.getDayInChinese(),
    festival: lunar.getFestivals()[0] ?? solar.getFestivals()[0] ?? (lunar.getJieQi() === '清明' ? '清明节' : ''),
  }
}

export interface LunarMonth {
  month: number
  isLeap: boolean
  /** The solar day on which it begins. */
  first: string
  /** 29 or 30. */
  days: number
}

const years = new Map<number, LunarMonth[]>()

/** The twelve or thirteen months of a lunar year. Working them out takes a while, so each year is kept. */
export function lunarMonths(year: number): LunarMonth[] {
  const months =
    years.get(year) ??
    LunarYear.fromYear(year)
      .getMonthsInYear()
      .map((month) => ({
        month: Math.abs(month.getMonth()),
        isLeap: month.isLeap(),
        first: Solar.fromJulianDay(month.getFirstJulianDay()).toYmd(),
        days: month.getDayCount(),
      }))
  years.set(year, months)
  return months
}

/** "三月", "闰二月". */
export const lunarMonthText = ({ month, isLeap }: Pick<LunarMonth, 'month' | 'isLeap'>) =>
  `${isLeap ? '闰' : ''}${LunarUtil.MONTH[month]}月`
/** "初一". */
export const lunarDayText = (day: number) => LunarUtil.DAY[day]!

/** The days off that the law itself names, each with its holiday. */
function statutoryDays(year: number): Map<string, string> {
  const lunarDay = (month: number, day: number) =>
    addDays(lunarMonths(year).find((one) => one.month === month && !one.isLeap)!.first, day - 1)
  const qingming = [4, 5, 6].map((day) => Solar.fromYmd(year, 4, day)).filter((solar) => solar.getLunar().getJieQi() === '清明')
  const holidays = {
    元旦节: [`${year}-01-01`],
    春节: [0, 1, 2, 3].map((day) => lunarDay(1, day)),
    清明节: qingming.map((solar) => solar.toYmd()),
    劳动节: [`${year}-05-01`, `${year}-05-02`],
    端午节: [lunarDay(5, 5)],
    国庆节: [`${year}-10-01`, `${year}-10-02`, `${year}-10-03`],
    中秋节: [lunarDay(8, 15)],
  }
  return new Map(Object.entries(holidays).flatMap(([name, days]) => days.map((day) => [day, name] as const)))
}

/**
 * A year's public holidays by their days, and the weekend days that are worked in return. Those are announced year
 * by year; until then only the statutory days are known.
 */
export function holidaysOf(year: number): { holidays: Map<string, string>; makeUpDays: Set<string> } {
  if (year < 1949 || year > 2200) return { holidays: new Map(), makeUpDays: new Set() }
  const statutory = statutoryDays(year)
  if (!HolidayUtil.getHoliday(year, 10, 1)) return { holidays: statutory, makeUpDays: new Set() }
  const announced = HolidayUtil.getHolidays(year)
  // Where two holidays run together, each day bears one name.
  const nameOf = (day: string, name: string) => (name === '国庆中秋' ? (statutory.get(day) ?? '国庆节') : name)
  return {
    holidays: new Map(announced.filter((one) => !one.isWork()).map((one) => [one.getDay(), nameOf(one.getDay(), one.getName())])),
    makeUpDays: new Set(announced.filter((one) => one.isWork()).map((one) => one.getDay())),
  }
}
