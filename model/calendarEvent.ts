import { type RecordOf, day, fitting, moment, ranged, recordKind, sealed, text, whole } from './fields'
import { DAY_MINUTES, daysBetween, weekday } from './day'
import { DAY_CODES, nextDay } from './repeat'

function isZone(zone: string) {
  try {
    return !!Intl.DateTimeFormat('en', { timeZone: zone })
  } catch {
    return false
  }
}

const YEAR_MINUTES = 366 * DAY_MINUTES

/** A reminder of one of the account's records, for its calendar feed. */
export const calendarEvent = recordKind('calendarEvent', {
  recordKind: text(40),
  recordId: text(40),
  title: text(200, '提醒标题'),
  body: text(500, '提醒内容'),
  /** When it first starts, in the local time of the zone. */
  startTime: moment('提醒时间'),
  /** Such as "Asia/Shanghai". "" is the server's zone. */
  zone: fitting(text(60, '时区'), isZone, '时区不正确'),
  /** The last day. "" means that it never ends. */
  endDate: day('结束日期'),
  /** In minutes. */
  duration: ranged(whole('时长', 60), 0, YEAR_MINUTES),
  /** How many minutes before the start the alarm rings. */
  lead: ranged(whole('提前时间', 1), 0, YEAR_MINUTES),
  /** An RRULE value, which goes into the feed unchanged. "" is a single event. */
  rrule: fitting(text(500, '重复规则'), (rule) => /^FREQ=[A-Z\d=,;+-]+$/.test(rule), '重复规则不正确'),
})
export type CalendarEvent = RecordOf<typeof calendarEvent>
type Rule = Pick<CalendarEvent, 'startTime' | 'endDate' | 'rrule'>

/** Returns a function that tells whether the rule includes a day. */
function namedBy(rrule: string): (day: string) => boolean {
  const listIn = (part: string) => new RegExp(`${part}=([\\w,]+)`).exec(rrule)?.[1]!.split(',')
  const [months, days, weekDays] = [listIn('BYMONTH'), listIn('BYMONTHDAY'), listIn('BYDAY')]
  return (day) =>
    (!months || months.includes(String(+day.slice(5, 7)))) &&
    (!days || days.includes(String(+day.slice(8, 10)))) &&
    (!weekDays || weekDays.includes(DAY_CODES[weekday(day)]!))
}

/**
 * The first day of a series that the rule includes, since calendars would also ring on the start itself. Undefined if the series
 * ends before that.
 */
export function firstDay({ startTime, endDate, rrule }: Rule): string | undefined {
  const day = startTime.slice(0, 10)
  return rrule ? nextDay(day, namedBy(rrule), endDate) : day
}

export function ringsOn(event: Rule, day: string): boolean {
  const first = firstDay(event)
  if (!event.rrule || !first || day <= first) return day === first
  if (event.endDate && day > event.endDate) return false
  const step = Number(/^FREQ=DAILY;INTERVAL=(\d+)/.exec(event.rrule)?.[1] ?? 1)
  return namedBy(event.rrule)(day) && daysBetween(first, day) % step === 0
}

/** A reminder that rings on a given day, `lead` minutes before this time of that day. A negative `lead` rings after it. */
export interface DayRing {
  text: string
  time: string
  lead: number
}

/** The secret part of the private address at which calendars read the account's reminders. */
export const calendarFeed = recordKind('calendarFeed', { secret: sealed(text(60)) })
export type CalendarFeed = RecordOf<typeof calendarFeed>
