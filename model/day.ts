/*
 * Days, months and moments are texts ("2026-03-14", "2026-03", "2026-03-14 09:30:00"), which can be sorted and compared as they
 * are. Calculations use UTC, so that a clock change never shifts a day. Today is always passed in as an argument.
 */

export const WEEK_CHARS = ['日', '一', '二', '三', '四', '五', '六'] as const

const pad = (n: number, width = 2) => String(n).padStart(width, '0')
const DAY_MS = 86_400_000

export function isDay(text: string): boolean {
  if (!/^\d{4}-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])$/.test(text)) return false
  const day = +text.slice(8)
  return day <= 28 || day <= daysInMonth(text)
}
export const isMonth = (text: string) => /^\d{4}-(0[1-9]|1[0-2])$/.test(text)
export const isClock = (text: string) => /^([01]\d|2[0-3]):[0-5]\d(:[0-5]\d)?$/.test(text)
export const isMoment = (text: string) => isDay(text.slice(0, 10)) && text[10] === ' ' && isClock(text.slice(11))

/** The local day, time and moment of a `Date`. */
export const dayOf = (at: Date) => `${pad(at.getFullYear(), 4)}-${pad(at.getMonth() + 1)}-${pad(at.getDate())}`
export const clockOf = (at: Date) => `${pad(at.getHours())}:${pad(at.getMinutes())}:${pad(at.getSeconds())}`
export const momentOf = (at: Date) => `${dayOf(at)} ${clockOf(at)}`

/** `Date.UTC` is faster, but takes the year 1 for 1901. */
const utc = (year: number, month: number, day: number) =>
  year < 100 ? new Date(0).setUTCFullYear(year, month, day) : Date.UTC(year, month, day)
const toUtc = (day: string) => utc(+day.slice(0, 4), +day.slice(5, 7) - 1, +day.slice(8, 10))
const fromUtc = (ms: number) => new Date(ms).toISOString().slice(0, 10)

export const addDays = (day: string, n: number) => fromUtc(toUtc(day) + n * DAY_MS)
/** The number of days from `from` to `to`. It is negative if `to` is earlier. */
export const daysBetween = (from: string, to: string) => Math.round((toUtc(to) - toUtc(from)) / DAY_MS)
/** From 0 for Sunday to 6 for Saturday. */
export const weekday = (day: string) => new Date(toUtc(day)).getUTCDay()

export const DAY_MINUTES = 24 * 60
/** The minutes since midnight. */
export const minuteOf = (clock: string) => +clock.slice(0, 2) * 60 + +clock.slice(3, 5)
/** The reverse: 90 becomes "01:30", and the end of the day is "24:00". */
export const minuteLabel = (minute: number) => `${pad(Math.floor(minute / 60))}:${pad(minute % 60)}`
/** "23:50" plus 25 minutes is "00:15". At most a day can be subtracted. */
export const addMinutes = (clock: string, minutes: number) => minuteLabel((minuteOf(clock) + minutes + DAY_MINUTES) % DAY_MINUTES)
/** Adds whole minutes to a moment, and drops its seconds. */
export function minutesAfter(moment: string, minutes: number) {
  const clock = moment.slice(11)
  return `${addDays(moment, Math.floor((minuteOf(clock) + minutes) / DAY_MINUTES))} ${addMinutes(clock, minutes)}`
}
/** The minutes between two moments, as the clock shows them. The number is negative if `to` is earlier. */
export const minutesBetween = (from: string, to: string) =>
  daysBetween(from, to) * DAY_MINUTES + minuteOf(to.slice(11)) - minuteOf(from.slice(11))

export const monthOf = (day: string) => day.slice(0, 7)
export const daysInMonth = (month: string) => new Date(utc(+month.slice(0, 4), +month.slice(5, 7), 0)).getUTCDate()
export function addMonths(month: string, n: number): string {
  const count = +month.slice(0, 4) * 12 + +month.slice(5, 7) - 1 + n
  return `${pad(Math.floor(count / 12), 4)}-${pad((((count % 12) + 12) % 12) + 1)}`
}
/** The same day in another month, or that month's last day: a month after 31 January is 28 February. */
export function addMonthsToDay(day: string, n: number): string {
  const month = addMonths(monthOf(day), n)
  return `${month}-${pad(Math.min(+day.slice(8, 10), daysInMonth(month)))}`
}
/** The same, but the days that a short month lacks run over into the next one: a month after 31 January is 3 March. */
export const monthsOn = (day: string, n: number) => addDays(`${addMonths(monthOf(day), n)}-01`, +day.slice(8, 10) - 1)

/**
 * Weeks as rows of seven days. Whatever shows days in columns takes its headings and its days from the same `Weeks`, so that
 * every mark is under its own day.
 */
export interface Weeks {
  heads: readonly string[]
  /** The column of a day, from 0 to 6. */
  placeOf(day: string): number
  startOf(day: string): string
  daysOf(day: string): string[]
}
function weeksFrom(first: 0 | 1): Weeks {
  const placeOf = (day: string) => (weekday(day) - first + 7) % 7
  const startOf = (day: string) => addDays(day, -placeOf(day))
  return {
    heads: [...WEEK_CHARS.slice(first), ...WEEK_CHARS.slice(0, first)],
    placeOf,
    startOf,
    daysOf: (day) => daysFrom(startOf(day), 7),
  }
}
export const fromSunday = weeksFrom(0)
/** The weeks of records and statistics. */
export const fromMonday = weeksFrom(1)
export const mondayOf = fromMonday.startOf
export const weekDays = fromMonday.daysOf
/** A week is named after its Saturday, so each week has one name. The week with the 1st is the month's first, unless the 1st is a Sunday. */
export const saturdayOf = (day: string) => addDays(mondayOf(day), 5)
export const weekOfMonth = (day: string) => Math.ceil(+saturdayOf(day).slice(8) / 7)
export function daysFrom(first: string, count: number): string[] {
  const days: string[] = []
  for (let i = 0; i < count; i++) {
    const before = days[i - 1]
    // Days up to the 28th need no calendar, which saves time over many years of days.
    days.push(before && +before.slice(8) < 28 ? before.slice(0, 8) + pad(+before.slice(8) + 1) : addDays(first, i))
  }
  return days
}
/** Every day of a period. */
export const daysIn = ({ from, to }: { from: string; to: string }) => daysFrom(from, daysBetween(from, to) + 1)
export const monthDays = (month: string) => daysFrom(`${month.slice(0, 7)}-01`, daysInMonth(month))

/** The codes by which statistics name their period: 1 is a week, 2 a month, 3 a year. */
export type QueryType = 1 | 2 | 3
export function periodOf(queryType: QueryType, day: string): { from: string; to: string } {
  if (queryType === 1) {
    // The calendar's first and last week reach into years that can't be written.
    const [from, to] = [mondayOf(day), addDays(day, 6 - fromMonday.placeOf(day))]
    return { from: isDay(from) ? from : '0000-01-01', to: isDay(to) ? to : '9999-12-31' }
  }
  if (queryType === 2) return { from: `${monthOf(day)}-01`, to: `${monthOf(day)}-${daysInMonth(monthOf(day))}` }
  return { from: `${day.slice(0, 4)}-01-01`, to: `${day.slice(0, 4)}-12-31` }
}

/**
 * The `Date` of a local day or moment. Parts may lack their leading zero, and a day may be followed by a blank. A text that can't
 * be read gives an invalid date.
 */
export function readMoment(text: string): Date {
  const parts = /^\s*(\d{4})[-/](\d{1,2})[-/](\d{1,2})(?:[ T]+(\d{1,2}):(\d{1,2})(?::(\d{1,2}))?)?\s*$/.exec(text ?? '')
  if (!parts) return new Date(NaN)
  const [year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0] = parts.slice(1).map((part) => Number(part ?? 0))
  const at = new Date(2000, 0, 1, 12)
  at.setFullYear(year, month - 1, day)
  at.setHours(hour, minute, second)
  return at.getMonth() === month - 1 && at.getDate() === day ? at : new Date(NaN)
}
