import { type Field, type RecordOf, day, moment, record, sealed, text, whole } from './fields'
import { Refusal } from './refusal'

const textThat = (field: Field<string>, fits: (text: string) => boolean, complaint: string): Field<string> => ({
  ...field,
  read(value) {
    const read = field.read(value) as string
    if (read && !fits(read)) throw new Refusal(complaint)
    return read
  },
})
function isZone(zone: string) {
  try {
    return !!Intl.DateTimeFormat('en', { timeZone: zone })
  } catch {
    return false
  }
}

/** A reminder of one of the account's records, as its calendar feed shows it. */
export const calendarEvent = record('calendarEvent', {
  /** The record that it belongs to. */
  recordKind: text(40),
  recordId: text(40),
  title: text(200, '提醒标题'),
  body: text(500, '提醒内容'),
  /** The first start, as the clock of the time zone shows it. */
  startTime: moment('提醒时间'),
  /** "Asia/Shanghai"; "" is the server's. */
  zone: textThat(text(60, '时区'), isZone, '时区不正确'),
  /** The last day; "" is open. */
  endDate: day('结束日期'),
  /** Minutes. */
  duration: whole('时长', 60),
  /** Minutes from the alarm to the start. */
  lead: whole('提前时间', 1),
  /** An RRULE value, which goes into the feed as it stands; "" for a single event. */
  rrule: textThat(text(500, '重复规则'), (rule) => /^FREQ=[A-Z\d=,;+-]+$/.test(rule), '重复规则不正确'),
})
export type CalendarEvent = RecordOf<typeof calendarEvent>

/** The private address at which calendars read the account's reminders: its secret part. */
export const calendarFeed = record('calendarFeed', { secret: sealed(text(60)) })
export type CalendarFeed = RecordOf<typeof calendarFeed>
