import { type QueryType, addDays, addMonthsToDay, periodOf, saturdayOf, weekOfMonth } from './day'
import { dayText, monthText } from './dayText'

/** 0 is a day, 1 a week (Monday to Sunday), 2 a month, 3 a year. */
export type PeriodType = 0 | QueryType

/** A period with its first and last day, and the day that the user came from. */
export interface Period {
  queryType: PeriodType
  day: string
  from: string
  to: string
}

export const periodAround = (queryType: PeriodType, day: string): Period => ({
  queryType,
  day,
  ...(queryType ? periodOf(queryType, day) : { from: day, to: day }),
})

/** Moves on by this many periods, or back if the number is negative. */
export function stepPeriod({ queryType, day }: Period, by: number) {
  if (queryType < 2) return periodAround(queryType, addDays(day, queryType === 1 ? 7 * by : by))
  return periodAround(queryType, addMonthsToDay(day, queryType === 3 ? 12 * by : by))
}

/** "03/05". */
export const slashed = (day: string) => day.slice(5).replace('-', '/')

/** What a week or a month is called: "3月第2周", "3月". Any of its days gives the same name. */
export const periodName = ({ queryType, day }: Pick<Period, 'queryType' | 'day'>) =>
  queryType === 1 ? `${+saturdayOf(day).slice(5, 7)}月第${weekOfMonth(day)}周` : `${+day.slice(5, 7)}月`

/** "2026年3月5日", "03/02 - 03/08", "2026年3月", "2026年". */
export const periodText = ({ queryType, day, from, to }: Period) =>
  [dayText(day, { year: true }), `${slashed(from)} - ${slashed(to)}`, monthText(day), `${day.slice(0, 4)}年`][queryType]!
