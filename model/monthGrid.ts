import { addDays, monthOf, weekday } from './day'

/** One cell of a month: its own days, and those of the neighbouring months that fill its weeks. */
export interface DayCell {
  /** "2026-03-14". */
  date: string
  /** "14", "01". */
  day: string
  type: 'pre' | 'day' | 'next'
}

/** Six weeks that hold the month, each from Sunday to Saturday: always 42 cells, so that no month is higher than another. */
export function monthGrid(month: string): DayCell[] {
  const first = `${month}-01`
  const start = addDays(first, -weekday(first))
  return Array.from({ length: 42 }, (_, i) => {
    const date = addDays(start, i)
    const own = monthOf(date)
    return { date, day: date.slice(8), type: own < month ? 'pre' : own > month ? 'next' : 'day' }
  })
}
