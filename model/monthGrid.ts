import { type Weeks, addDays, fromSunday, monthOf } from './day'

/** One cell of a month: its own days, and those of the neighbouring months that fill its weeks. */
export interface DayCell {
  /** "2026-03-14". */
  date: string
  /** "14", "01". */
  day: string
  type: 'pre' | 'day' | 'next'
}

/** The heads of its columns, unless it is asked for other weeks. */
export const MONTH_HEADS = fromSunday.heads

/** Six weeks that hold the month: always 42 cells, so that no month is higher than another. */
export function monthGrid(month: string, { startOf }: Weeks = fromSunday): DayCell[] {
  const start = startOf(`${month}-01`)
  return Array.from({ length: 42 }, (_, i) => {
    const date = addDays(start, i)
    const own = monthOf(date)
    return { date, day: date.slice(8), type: own < month ? 'pre' : own > month ? 'next' : 'day' }
  })
}

/** Without the weeks that hold no day of the month. */
export const ownWeeks = (grid: readonly DayCell[]) =>
  grid.slice(0, Math.ceil((grid.findLastIndex(({ type }) => type === 'day') + 1) / 7) * 7)
