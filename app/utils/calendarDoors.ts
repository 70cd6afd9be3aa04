import { readMoment } from '@model/day'
import * as sysCalender from '@/common/sysCalender'
import { clock } from '@/shell/clock'
import { hasNativePart } from '@/shell/plugins'
import { system } from '@/shell/system'
import * as desktopCalendar from './desktopCalendar'
import * as iosCalendar from './iosCalendar'
import type { Reminded, Series } from './reminders'

/*
 * The ways into the user's calendar. Each writes one series of a record and deletes what the record has
 * there. A phone keeps events by their ids, which the record remembers; the desktop host by their keys.
 */

export interface Door {
  name: 'desktop' | 'ios' | 'android'
  /** The host finds events again by key, and the record keeps no ids. */
  byKey?: boolean
  /** Answers the ids of the events written. */
  add(record: Reminded, series: Series): Promise<string[]>
  remove(record: Reminded): Promise<unknown>
}

const MINUTE = 60_000

/** Every event of a series: one for each time and rule. */
function eventsOf({ kind, ...record }: Reminded, { name = record.name, day, times, rules, minutes, lead = 1 }: Series) {
  return times.flatMap((time) =>
    rules.map((rrule) => {
      const dtstart = readMoment(`${day || clock.today()} ${time}`).getTime()
      const dtend = dtstart + (minutes || 60) * MINUTE
      return { time, rrule, title: kind.title, subtitle: kind.text(name), dtstart, dtend, inAdvance: lead }
    }),
  )
}

/** Everything of one record begins so. Names may be equal; then their records share their events here. */
const hostKey = ({ kind, userId, name, key }: Reminded) =>
  key ? { eventKey: key } : { eventKeyPrefix: `${kind.prefix}${userId}:${name}:` }

const desktop: Door = {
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
  remove: (record) => desktopCalendar.deleteEvents(hostKey(record)),
}

const phoneKey = ({ kind, id, key }: Reminded) => key ?? kind.prefix + (id || 'new')

const ios: Door = {
  name: 'ios',
  add(record, { name = record.name, times, repeatType, repeatTime, day, until, minutes }) {
    const { kind, id } = record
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

const android: Door = {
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

/** The way into the calendar of this device; undefined in a plain browser, for which the server keeps the events. */
export function openDoor(): Door | undefined {
  if (desktopCalendar.isAvailable()) return desktop
  if (!hasNativePart()) return undefined
  return { ios, mac: ios, android, browser: undefined }[system.platform]
}
