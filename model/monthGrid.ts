import { type Weeks, addDays, fromSunday, monthOf } from './day'

/** A cell in the calendar of a month. The first and last week also show days of the neighbouring months. */
export interface DayCell {
  /** "2026-03-14". */
  date: string
  /** "14", "01". */
  day: string
  type: 'pre' | 'day' | 'next'
}

/** The headings of the columns, unless another `Weeks` is used. */
export const MONTH_HEADS = fromSunday.heads

/** The six weeks around the month. There are always 42 cells, so that all months have the same height. */
export function monthGrid(month: string, { startOf }: Weeks = fromSunday): DayCell[] {
  const start = startOf(`${month}-01`)
  return Array.from({ length: 42 }, (_, i) => {
    const date = addDays(start, i)
    const own = monthOf(date)
    return { date, day: date.slice(8), type: own < month ? 'pre' : own > month ? 'next' : 'day' }
  })
}

/** Leaves out the weeks that have no day of the month. */
export const ownWeeks = (grid: readonly DayCell[]) =>
  grid.slice(0, Math.ceil((grid.findLastIndex(({ type }) => type === 'day') + 1) / 7) * 7)
