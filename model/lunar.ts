import { LunarUtil, LunarYear, Solar } from 'lunar-typescript'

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
