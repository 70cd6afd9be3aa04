import { WEEK_CHARS, addDays, daysInMonth, mondayOf, monthOf, weekday } from '@model/day'
import type { MatterRepeat } from '@model/books/tarbar/matter'

/** What a tap on a day chooses: the day, one end of a range, or the whole week. */
export const units = [
  { value: 'day', text: '某天' },
  { value: 'range', text: '时段' },
  { value: 'week', text: '整周' },
] as const
type Unit = (typeof units)[number]['value']

/** What the user has chosen so far. It is kept when the pop-up closes. */
export interface CalendarState {
  today: string
  /** The month that is shown. */
  month: string
  unit: Unit
  /** The chosen day, or "" once the user has begun a range. */
  day: string
  start: string
  end: string
  repeat: MatterRepeat['type']
  weekDays: number[]
  monthDays: number[]
  yearDates: string[]
  time: string
}

const calendarOf = (today: string) => ({ today, month: monthOf(today), day: today, start: '', end: '' })

export const newState = (today: string): CalendarState => ({
  ...calendarOf(today),
  unit: 'day',
  repeat: 0,
  weekDays: [],
  monthDays: [],
  yearDates: [],
  time: '',
})

/** Goes back to today. The repeat rule and the time stay. */
export const resetCalendar = (state: CalendarState, today: string) => void Object.assign(state, calendarOf(today))

/** Drops what was chosen on an earlier day, if it is now in the past. */
export function renewCalendar(state: CalendarState, today: string) {
  if (state.today !== today && (state.end || state.start || state.day) < today) resetCalendar(state, today)
  state.today = today
}

export function tapDay(state: CalendarState, day: string) {
  if (state.unit === 'day') state.day = day
  else if (state.unit === 'week') Object.assign(state, { day: '', start: mondayOf(day), end: addDays(mondayOf(day), 6) })
  else if (!state.start || state.end || day < state.start) Object.assign(state, { day: '', start: day, end: '' })
  else state.end = day
}

export function repeatRule({ repeat, weekDays, monthDays, yearDates }: CalendarState): MatterRepeat {
  if (repeat === 2) return { type: 2, repeatWeeks: weekDays.join(',') }
  if (repeat === 3) return { type: 3, repeatMonths: monthDays.join(',') }
  if (repeat === 4) return { type: 4, repeatYear: yearDates.join(',') }
  return { type: repeat, repeatDays: '' }
}

const partsOf = (day: string) => ({
  year: +day.slice(0, 4),
  month: +day.slice(5, 7),
  day: +day.slice(8),
  week: `星期${WEEK_CHARS[weekday(day)]}`,
})

export function chosenDay({ day, today }: CalendarState) {
  return { ...partsOf(day), days: daysInMonth(monthOf(day)), result: day, isToday: day === today }
}
export type ChosenDay = ReturnType<typeof chosenDay>

/** Undefined while one end is missing. */
export function chosenRange({ start, end }: CalendarState) {
  if (!start || !end) return undefined
  const [from, to] = [partsOf(start), partsOf(end)]
  return {
    startYear: from.year,
    startMonth: from.month,
    startDay: from.day,
    startDate: start,
    startWeek: from.week,
    endYear: to.year,
    endMonth: to.month,
    endDay: to.day,
    endDate: end,
    endWeek: to.week,
  }
}
export type ChosenRange = NonNullable<ReturnType<typeof chosenRange>>
