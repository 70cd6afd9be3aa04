import { readMoment } from '@model/day'
import type { Kinds } from '@model/kinds'
import { type Repeat, rrules } from '@model/repeat'
import * as sysCalender from '@/common/sysCalender'
import { clock } from '@/shell/clock'
import * as desktopCalendar from './desktopCalendar'
import * as iosCalendar from './iosCalendar'
import { ownCalendar } from './ownCalendar'

/*
 * The device's own calendar, if the app can write to it. Each kind of calendar can add one series of a record and remove all of
 * the record's events. A phone finds events by their ids, which the record stores, and the desktop host finds them by their keys.
 */

/** How the reminders of one kind of record differ from those of others. */
export interface ReminderKind {
  /** The server stores the events under this kind, and deletes them together with the record. */
  kind: keyof Kinds
  /** The keys of its events begin with this, such as "timeline:". */
  prefix: string
  title: string
  text: (name: string) => string
  /** If one of these calendars fails, the record isn't saved. If any other fails, the record is saved without a reminder. */
  strict?: readonly DeviceCalendar['name'][]
  /** Whether the record is deleted even if its events can't be. */
  alwaysDeleted?: boolean
  /** Whether this is a habit, for which the iOS plug-in has a separate call. */
  isHabit?: boolean
  /** Whether its rules are written like those of a habit, which have other codes. */
  hasHabitCodes?: boolean
  /** Whether its events aren't written to a phone's own calendar, but only to the calendar feed. */
  notOnPhones?: boolean
  /** Whether the desktop host may have events whose keys end with a day that isn't known any more. */
  hasDatedKeys?: boolean
}

/** When a record's reminders ring. */
export interface Series {
  /** Only needed if it differs from the record's name. */
  name?: string
  /** Distinguishes its events from those of the record's other series in calendars that use keys, such as "2026-05-20:". */
  keyPart?: string
  /** The first day. "" is the day of the save. An interval would then start again with each edit, so it needs a fixed day. */
  day: string
  /** Such as "08:00" or "08:00:00". */
  times: readonly string[]
  /** By default it rings once. */
  repeat?: Repeat
  /** The last day. "" means that it never ends. */
  until?: string
  /** The length of the event. By default it is an hour. */
  minutes?: number
  /** How many minutes before the start the alarm rings. By default it is 1. */
  lead?: number
}

/** What the reminders need to know of a record. */
export interface Reminded {
  kind: ReminderKind
  userId: number | string
  /** A new record has none yet. */
  id?: number | string | null
  name: string
  /** In the form that the record stores them. */
  eventIds?: string | null
  /** The full key of a record that has only one event. Otherwise the keys are made from the id. */
  key?: string
  /** If this is empty, there are no reminders. */
  series: readonly Series[]
  /** Whether the record is archived or done. Its reminders return when it does. */
  isSilent?: boolean
}

export interface DeviceCalendar {
  name: 'desktop' | 'ios' | 'android'
  /** Whether events are found by their keys, so that the record stores no ids. */
  byKey?: boolean
  /** Returns the ids of the new events. */
  add(record: Reminded, series: Series): Promise<string[]>
  remove(record: Reminded): Promise<unknown>
}

const MINUTE = 60_000

const ONCE: Repeat = { each: 'once' }

/** The rules in the format of calendars (RRULE), one for each event. "" rings once. */
export const rulesOf = ({ hasHabitCodes }: ReminderKind, repeat: Repeat = ONCE) =>
  rrules(repeat).map((rule) => (hasHabitCodes ? rule.replace('WEEKLY;', 'WEEKLY;INTERVAL=1;') : rule))

/**
 * The same as codes for the iOS plug-in, each with its details:
 *
 *   0 once, 1 every day (the first day)   2 weekdays (1 is Sunday)   3 days of the month
 *   4 every few days (those in between)   5 dates of the year ("03-08")
 *
 * The codes for a habit are 0 weekdays (0 is Sunday), 1 every few days (from one to the next), 3 days of the month.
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

/** All events of a series, one for each time and rule. */
function eventsOf({ kind, ...record }: Reminded, { name = record.name, day, times, repeat, minutes, lead = 1 }: Series) {
  return times.flatMap((time) =>
    rulesOf(kind, repeat).map((rrule) => {
      const dtstart = readMoment(`${day || clock.today()} ${time}`).getTime()
      const dtend = dtstart + (minutes || 60) * MINUTE
      return { time, rrule, title: kind.title, subtitle: kind.text(name), dtstart, dtend, inAdvance: lead }
    }),
  )
}

/** The beginning of the keys of all events of a record. A new record has no id yet, so its events are written again once it does. */
const hostKey = ({ kind, userId, id, key }: Reminded) =>
  key ? { eventKey: key } : { eventKeyPrefix: `${kind.prefix}${userId}/${id || 'new'}:` }

/**
 * The keys of older events contain the record's name, which other records may also have. So only those at the record's own times
 * are treated as its events.
 */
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
  /**
   * Removes the events by their ids, or else by the record's key. All new records have the same key, so it isn't used for them.
   */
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

/** Undefined if the app can't write to a calendar, as in a browser. */
export function deviceCalendar(): DeviceCalendar | undefined {
  const name = ownCalendar()
  return name && { desktop, ios, android }[name]
}
