import { commaList } from './commaList'
import { WEEK_CHARS, addDays, daysBetween, weekday } from './day'
import { twoDigits } from './decimal'
import type { Says } from './fields'

/*
 * When something repeats. Each kind of record stores its rules in its own codes. Once they are read, they are all the same here,
 * both for the server's lists and for the phone's calendars. Like calendars, this skips days that a month or year doesn't have,
 * such as the 31st or 29 February.
 */

export type Repeat =
  | { each: 'once' }
  | { each: 'day'; /** The number of days from one occurrence to the next. */ step: number }
  | { each: 'week'; /** From 0 for Sunday to 6 for Saturday. */ days: number[] }
  | { each: 'month'; days: number[] }
  | { each: 'year'; /** "MM-DD". */ dates: string[] }

export const DAILY: Repeat = { each: 'day', step: 1 }

/** How a kind of record stores its rules: as a code and a text with the details. */
export interface RepeatCodes {
  codes: Readonly<Record<number, Repeat['each'] | 'interval'>>
  /** The number of Sunday. Monday to Saturday follow it. */
  sunday: 0 | 1
  /** What an interval of N means: every N days, or N days in between. */
  interval?: 'from' | 'between'
}

/** Reads a rule from its code and details. With an unknown code it happens once. */
export function readRepeat({ codes, sunday, interval = 'from' }: RepeatCodes, code: unknown, detail: unknown): Repeat {
  const each = codes[Number(code ?? 0)] ?? 'once'
  const parts = commaList(String(detail ?? ''))
  const numbers = (from: number, to: number) => parts.map(Number).filter((n) => Number.isInteger(n) && n >= from && n <= to)
  switch (each) {
    case 'once':
      return { each }
    case 'day':
      return DAILY
    case 'interval':
      return { each: 'day', step: Math.max(1, Math.trunc(Number(detail) || 0) + (interval === 'between' ? 1 : 0)) }
    case 'week':
      return { each, days: numbers(sunday, sunday + 6).map((day) => day - sunday) }
    case 'month':
      return { each, days: numbers(1, 31) }
    case 'year': {
      const dates = parts.filter((date) => /^\d{1,2}-\d{1,2}$/.test(date))
      return { each, dates: dates.map((date) => date.split('-').map(twoDigits).join('-')) }
    }
  }
}

/** The code and its details form one value: a record and each of its versions store both. */
export const REPEAT = ['repeatType', 'repeatTime'] as const

/** Whether the rule includes the day. The series runs from `first` to `last`, or on forever if `last` is "". */
export function occursOn(repeat: Repeat, day: string, first: string, last = ''): boolean {
  if (repeat.each === 'once') return day === first
  if (day < first || (last && day > last)) return false
  switch (repeat.each) {
    case 'day':
      return repeat.step === 1 || daysBetween(first, day) % repeat.step === 0
    case 'week':
      return repeat.days.includes(weekday(day))
    case 'month':
      return repeat.days.includes(+day.slice(8, 10))
    case 'year':
      return repeat.dates.includes(day.slice(5, 10))
  }
}

/** Two 29 Februaries are at most eight years apart. */
const LONGEST_GAP = 8 * 366

/** The first day from `from` on that `occurs` accepts. Undefined if there is none until `last`. */
export function nextDay(from: string, occurs: (day: string) => boolean, last = ''): string | undefined {
  for (let i = 0; i <= LONGEST_GAP; i++) {
    const day = addDays(from, i)
    if (last && day > last) return undefined
    if (occurs(day)) return day
  }
  return undefined
}

/** The weekdays as calendars write them, starting with Sunday. */
export const DAY_CODES = ['SU', 'MO', 'TU', 'WE', 'TH', 'FR', 'SA']

/**
 * The rule as calendars read it (iCalendar RRULE), with one text for each event that has to be written. "" is an event without
 * repeats. Yearly dates need an event each, because a rule would combine all its months with all its days.
 */
export function rrules(repeat: Repeat): string[] {
  switch (repeat.each) {
    case 'once':
      return ['']
    case 'day':
      return [`FREQ=DAILY;INTERVAL=${repeat.step}`]
    case 'week':
      return [repeat.days.length ? `FREQ=WEEKLY;WKST=SU;BYDAY=${repeat.days.map((day) => DAY_CODES[day]).join(',')}` : '']
    case 'month':
      return [repeat.days.length ? `FREQ=MONTHLY;BYMONTHDAY=${repeat.days.join(',')}` : '']
    case 'year':
      if (!repeat.dates.length) return ['']
      return repeat.dates.map((date) => {
        const [month, day] = date.split('-').map(Number)
        return `FREQ=YEARLY;BYMONTH=${month};BYMONTHDAY=${day}`
      })
  }
}

/** "每周一、三", "每月1号、15号". "不重复" if it happens only once. */
export function repeatText(repeat: Repeat): string {
  switch (repeat.each) {
    case 'once':
      return '不重复'
    case 'day':
      return repeat.step === 1 ? '每天' : `每${repeat.step}天`
    case 'week':
      return repeat.days.length === 7 ? '每天' : `每周${repeat.days.map((day) => WEEK_CHARS[day]).join('、')}`
    case 'month':
      return `每月${repeat.days.map((day) => `${day}号`).join('、')}`
    case 'year':
      return `每年${repeat.dates.join('、')}`
  }
}
/** How a form shows a rule that is stored in these codes. */
export const repeatWords =
  (codes: RepeatCodes): Says =>
  (code, { repeatTime }) =>
    repeatText(readRepeat(codes, code, repeatTime))
