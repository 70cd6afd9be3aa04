import { commaList } from './commaList'
import { WEEK_CHARS, addDays, daysBetween, weekday } from './day'
import { twoDigits } from './decimal'
import type { Says } from './fields'

/*
 * When something repeats. Every record kind writes its rules in codes of its own; read once, they are
 * all the same here, for the lists of the server as for the calendars of the phone. A day that a month or
 * year doesn't have (the 31st, 29 February) is left out, as calendars do.
 */

export type Repeat =
  | { each: 'once' }
  | { each: 'day'; /** Days from one occurrence to the next. */ step: number }
  | { each: 'week'; /** 0 Sunday to 6 Saturday. */ days: number[] }
  | { each: 'month'; days: number[] }
  | { each: 'year'; /** "MM-DD". */ dates: string[] }

export const DAILY: Repeat = { each: 'day', step: 1 }

/** How a record kind writes its rules: a code, and the code's detail as text. */
export interface RepeatCodes {
  codes: Readonly<Record<number, Repeat['each'] | 'interval'>>
  /** The number of Sunday; Monday to Saturday follow it. */
  sunday: 0 | 1
  /** What an interval of N means: N days from one occurrence to the next, or N days between the two. */
  interval?: 'from' | 'between'
}

/** The rule behind a code and its detail. An unknown code happens once. */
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

/** The code and its detail are one value: a record saves them whole, and so does each of its versions. */
export const REPEAT = ['repeatType', 'repeatTime'] as const

/** Whether the day is one of the rule's, from the first day to the last ("" for no end). */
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

/** Between two 29 Februaries lie at most eight years. */
const LONGEST_GAP = 8 * 366

/** The first day from `from` on that `occurs` accepts; undefined when there is none up to `last`. */
export function nextDay(from: string, occurs: (day: string) => boolean, last = ''): string | undefined {
  for (let i = 0; i <= LONGEST_GAP; i++) {
    const day = addDays(from, i)
    if (last && day > last) return undefined
    if (occurs(day)) return day
  }
  return undefined
}

/** Week days as calendars name them, Sunday first. */
export const DAY_CODES = ['SU', 'MO', 'TU', 'WE', 'TH', 'FR', 'SA']

/**
 * The rule as calendars read it (iCalendar RRULE): one text for each event that has to be written, "" for
 * an event without repeats. Dates of a year need an event each: months and days in one rule would be
 * combined with one another.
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

/** "每周一、三", "每月1号、15号"; what happens once is "不重复". */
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
/** What a form says of a rule that is written in these codes. */
export const repeatWords =
  (codes: RepeatCodes): Says =>
  (code, { repeatTime }) =>
    repeatText(readRepeat(codes, code, repeatTime))
