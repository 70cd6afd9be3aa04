import { readMoment } from '@model/day'
import type { Kinds } from '@model/kinds'
import { type Repeat, rrules } from '@model/repeat'
import * as sysCalender from '@/common/sysCalender'
import { clock } from '@/shell/clock'
import * as desktopCalendar from './desktopCalendar'
import * as iosCalendar from './iosCalendar'
import { ownCalendar } from './ownCalendar'

/*
 * The calendar of the device, where the app can write into it. Each writes one series of a record and deletes what the record
 * has there. A phone keeps events by their ids, which the record remembers; the desktop host by their keys.
 */

/** What differs from one kind of record to the next. */
export interface ReminderKind {
  /** Under which the server files them: they go with a record of this kind. */
  kind: keyof Kinds
  /** Begins the keys of its events: "timeline:". */
  prefix: string
  title: string
  text: (name: string) => string
  /** Calendars whose failure keeps the record from being saved; others only leave it without a reminder. */
  strict?: readonly DeviceCalendar['name'][]
  /** The record is deleted even when its events can't be. */
  alwaysDeleted?: boolean
  /** The iOS plug-in has a call of its own for habits. */
  isHabit?: boolean
  /** Calendars get its rules as a habit's, whose codes are others. */
  hasHabitCodes?: boolean
  /** A phone's own calendar doesn't get its events: there they ring through the feed. */
  notOnPhones?: boolean
  /** The desktop host may hold events whose keys name the record and then a day that nobody knows any more. */
  hasDatedKeys?: boolean
}

/** When a record rings. */
export interface Series {
  /** Where it differs from the record's. */
  name?: string
  /** Tells its events from those of the record's other series, where they are kept by key: "2026-05-20:". */
  keyPart?: string
  /** First day. "" is the day of the save: an interval then begins anew with each edit, so give it a day of its own. */
  day: string
  /** "08:00" or "08:00:00". */
  times: readonly string[]
  /** Once unless told. */
  repeat?: Repeat
  /** Last day; "" is open. */
  until?: string
  /** Length; an hour unless told. */
  minutes?: number
  /** Minutes before; 1 unless told. */
  lead?: number
}

/** A record as its reminders see it. */
export interface Reminded {
  kind: ReminderKind
  userId: number | string
  /** None yet: a new record. */
  id?: number | string | null
  name: string
  /** As the record keeps them. */
  eventIds?: string | null
  /** The exact key of a record that has a single event; others get keys by their id. */
  key?: string
  /** Empty: it doesn't ring. */
  series: readonly Series[]
  /** Archived or done: it rings again when it comes back. */
  isSilent?: boolean
}

export interface DeviceCalendar {
  name: 'desktop' | 'ios' | 'android'
  /** The host finds events again by key, and the record keeps no ids. */
  byKey?: boolean
  /** Answers the ids of the events written. */
  add(record: Reminded, series: Series): Promise<string[]>
  remove(record: Reminded): Promise<unknown>
}

const MINUTE = 60_000

const ONCE: Repeat = { each: 'once' }

/** A rule as calendars read it (RRULE), one text for each event; "" rings once. */
export const rulesOf = ({ hasHabitCodes }: ReminderKind, repeat: Repeat = ONCE) =>
  rrules(repeat).map((rule) => (hasHabitCodes ? rule.replace('WEEKLY;', 'WEEKLY;INTERVAL=1;') : rule))

/**
 * The same in the codes of the iOS plug-in, each with its detail:
 *
 *   0 once, 1 every day (the first day)   2 week days (1 is Sunday)   3 days of the month
 *   4 every few days (those in between)   5 dates of the year ("03-08")
 *
 * and a habit's: 0 week days (0 is Sunday), 1 every few days (from one to the next), 3 days of the month.
 */
function codesOf({ hasHabitCodes }: ReminderKind, repeat: Repeat, day: string): [code: number, detail: string | number] {
  switch (repeat.each) {
    case 'once':
      return [0, day]
    case 'day':
      if (hasHabitCodes) return [1, repeat.step]
      return repeat.step === 1 ? [1, day || 1] : [4, repeat.step - 1]
    case 'week':
      return hasHabitCodes ? [0, repeat.days.join()] : [2, repeat.days.map((day) => day + 1).join()]
    case 'month':
      return [3, repeat.days.join()]
    case 'year':
      return [5, repeat.dates.join()]
  }
}

/** Every event of a series: one for each time and rule. */
function eventsOf({ kind, ...record }: Reminded, { name = record.name, day, times, repeat, minutes, lead = 1 }: Series) {
  return times.flatMap((time) =>
    rulesOf(kind, repeat).map((rrule) => {
      const dtstart = readMoment(`${day || clock.today()} ${time}`).getTime()
      const dtend = dtstart + (minutes || 60) * MINUTE
      return { time, rrule, title: kind.title, subtitle: kind.text(name), dtstart, dtend, inAdvance: lead }
    }),
  )
}

/** All events of one record begin so; those of a new one only until it has an id. */
const hostKey = ({ kind, userId, id, key }: Reminded) =>
  key ? { eventKey: key } : { eventKeyPrefix: `${kind.prefix}${userId}/${id || 'new'}:` }

/** Earlier events are keyed by the record's name, which others may have, too: only those at its own times are its own. */
function earlierKeys({ kind, userId, id, name, key, series }: Reminded): { eventKey?: string; eventKeyPrefix?: string }[] {
  if (key || !id) return []
  const start = `${kind.prefix}${userId}:${name}:`
  if (kind.hasDatedKeys) return [{ eventKeyPrefix: start }]
  return [...new Set(series.flatMap(({ times }) => times))].map((time) => ({ eventKey: start + time }))
}

const desktop: DeviceCalendar = {
  name: 'desktop',
  byKey: true,
  async add(record, series) {
    const { eventKey, eventKeyPrefix } = hostKey(record)
    for (const { time, dtstart, dtend: _, ...event } of eventsOf(record, series))
      await desktopCalendar.addEvent({
        ...event,
        eventKey: eventKey ?? eventKeyPrefix + (series.keyPart ?? '') + time,
        startAt: dtstart,
        endAt: series.until && `${series.until} 23:59:59`,
      })
    return []
  },
  async remove(record) {
    for (const which of [hostKey(record), ...earlierKeys(record)]) await desktopCalendar.deleteEvents(which)
  },
}

const phoneKey = ({ kind, id, key }: Reminded) => key ?? kind.prefix + (id || 'new')

const ios: DeviceCalendar = {
  name: 'ios',
  add(record, { name = record.name, times, repeat = ONCE, day, until, minutes }) {
    const { kind, id } = record
    const [repeatType, repeatTime] = codesOf(kind, repeat, day)
    const rule = { warnTimeArr: times.map((time) => time.slice(0, 5)), repeatType, repeatTime }
    if (kind.isHabit) return iosCalendar.addHabitEvents({ habitId: id, name, ...rule })
    const texts = { eventKey: phoneKey(record), title: kind.title, subtitle: kind.text(name), name }
    return iosCalendar.addReminderEvents({ ...texts, ...rule, startDate: day, endDate: until, durationMinutes: minutes })
  },
  /** By the ids, or else by the record's own key: every record that is still new has the same one. */
  remove(record) {
    const ids = iosCalendar.listOf(record.eventIds)
    if (ids.length) return iosCalendar.deleteEvents(ids)
    if (!record.id && !record.key) return Promise.resolve()
    return iosCalendar.deleteEvents([], record.kind.isHabit ? { habitId: record.id } : { eventKey: phoneKey(record) })
  },
}

const android: DeviceCalendar = {
  name: 'android',
  async add(record, series) {
    const until = series.until && new Date(readMoment(`${series.until} 23:59:59`)).toISOString().replace(/[-:]|\.\d+/g, '')
    const ids = await Promise.all(
      eventsOf(record, series).map(({ time: _, ...event }) =>
        sysCalender.addEvent({ ...event, description: '', rrule: event.rrule && until ? `${event.rrule};UNTIL=${until}` : event.rrule }),
      ),
    )
    return ids.filter((id) => id !== -1)
  },
  async remove({ eventIds }) {
    for (const id of iosCalendar.listOf(eventIds)) void sysCalender.deleteEvent(id)
  },
}

/** None where the app can't write into it, as in a plain browser. */
export function deviceCalendar(): DeviceCalendar | undefined {
  const name = ownCalendar()
  return name && { desktop, ios, android }[name]
}
