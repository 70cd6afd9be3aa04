import { randomBytes, timingSafeEqual } from 'node:crypto'
import ical from 'ical-generator'
import { tzlib_get_ical_block, tzlib_get_offset } from 'timezones-ical-library'
import { type CalendarEvent, type DayRing, firstDay, ringsOn } from '../../model/calendarEvent'
import { commaList } from '../../model/commaList'
import { DAY_MINUTES, addDays, dayOf, minuteOf } from '../../model/day'
import { groupBy } from '../../model/group'
import type { Reading } from '../call'
import type { House } from '../house'
import { BOUND, bounded } from '../longList'
import { name, sql, within } from '../store'
import { inTurns } from '../turns'

/*
 * The account's reminders as a calendar that other programs can subscribe to (iCalendar). The address is the only protection, so
 * it can't be guessed, and creating a new one makes the old one invalid.
 */

const PLACE = 'calendarFeed.secret'
/** Past events stay for a few days, so that calendars don't lose the last week. */
const KEPT_DAYS = 7

/** Creates the secret part of a feed's address. */
export const newSecret = () => randomBytes(24).toString('base64url')

/** The account whose feed has this address. 0 if there is none. */
export function accountOfFeed({ store, seal }: House, address: string): number {
  const [, id, secret] = /^(\d{1,15})-([\w-]{32})$/.exec(address) ?? []
  const row = id && store.one<{ secret: string; userId: number }>(sql`SELECT "secret", "userId" FROM "calendarFeed" WHERE "id" = ${+id}`)
  const kept = row && seal.read(row.secret, PLACE)
  if (!row || !kept) return 0
  return timingSafeEqual(Buffer.from(secret!), Buffer.from(kept)) ? row.userId : 0
}

/** The name and the rules of a time zone. The file has to contain the rules, because calendars rely on them. */
function zoneOf(name: string, fallback: string): { name: string; rules: string } {
  const block = tzlib_get_ical_block(name)
  if (!Array.isArray(block)) return zoneOf(fallback, 'Asia/Shanghai')
  return { name: block[1]!.replace('TZID=', ''), rules: block[0]! }
}

type Source = Pick<Reading, 'store'> & Pick<House, 'kinds'>

/** Leaves out the events of records that don't ring at the moment, because they are archived or done. */
function audible({ store, kinds }: Source, userId: number, events: CalendarEvent[]) {
  const silent = kinds.flatMap(({ kind, fields }) => {
    const field = Object.keys(fields).find((field) => fields[field]!.silences)
    const ids = field ? events.flatMap(({ recordKind, recordId }) => (recordKind === kind ? +recordId : [])) : []
    if (!ids.length) return []
    const own = sql`"userId" = ${userId} AND ${within(sql`"id"`, ids)}`
    const rows = store.all<{ id: number }>(sql`SELECT "id" FROM ${name(kind)} WHERE ${own} AND ${name(field!)} = 1`)
    return rows.map(({ id }) => `${kind} ${id}`)
  })
  const passedOver = new Set(silent)
  return events.filter(({ recordKind, recordId }) => !passedOver.has(`${recordKind} ${recordId}`))
}

/**
 * The events that may still ring from that day on. Two queries use the index, since there may be ten years of past single events.
 */
function eventsSince(source: Source, userId: number, day: string) {
  const events = source.store.all<CalendarEvent>(sql`
    SELECT * FROM "calendarEvent" WHERE "userId" = ${userId} AND "rrule" = '' AND "startTime" >= ${day}
    UNION ALL SELECT * FROM "calendarEvent" WHERE "userId" = ${userId} AND "rrule" > '' AND ("endDate" = '' OR "endDate" >= ${day})
    LIMIT ${BOUND}`)
  return audible(source, userId, bounded(events))
}

/**
 * A calendar shows the day of an event that is still ahead. The app's own notice has to say how far away it is. For a weekly event
 * it names the next one.
 */
function noticeOf({ body, lead, rrule }: CalendarEvent): string {
  const days = Math.floor((lead ?? 0) / DAY_MINUTES) % (rrule.startsWith('FREQ=WEEKLY') ? 7 : Infinity)
  return days ? `${body.replace(/到了$/, '')}还有${days}天` : body
}

/**
 * What rings on a day, for the open app. The event itself may be days later, or just after midnight. It doesn't ring if the user
 * has already done it, or if it had begun before it was saved.
 */
export async function ringsOfDay({ store, house: { kinds }, user }: Reading, day: string): Promise<DayRing[]> {
  const due = await inTurns(eventsSince({ store, kinds }, user, day), (event) => {
    const time = event.startTime.slice(11)
    const lead = event.lead ?? 1
    const daysAway = Math.ceil((lead - minuteOf(time)) / DAY_MINUTES)
    const on = addDays(day, daysAway)
    const isNew = event.createTime.startsWith(on) && event.createTime.slice(11) >= time
    if (isNew || !ringsOn(event, on)) return []
    const record = `${event.recordKind} ${event.recordId} ${on}`
    return [{ on, record, ring: { text: noticeOf(event), time, lead: lead - daysAway * DAY_MINUTES } }]
  })
  const done = [...new Set(due.flat().map(({ on }) => on))].flatMap((on) =>
    kinds.flatMap(({ kind, rules: { doneOn } }) =>
      (doneOn ? store.all<{ id: number; count?: number; times?: string }>(doneOn(on, user)) : []).map(
        ({ id, count = 0, times }) => [`${kind} ${id} ${on}`, commaList(times).sort()[count] ?? '24:00'] as const,
      ),
    ),
  )
  const settledUntil = new Map<string, string>(done)
  return due.flat().flatMap(({ record, ring }) => (ring.time < (settledUntil.get(record) ?? '') ? [] : [ring]))
}

const compact = (at: Date) => at.toISOString().replace(/[-:]|\.\d+/g, '')

/**
 * A local time that the generator writes unchanged. It would convert a `Date` to the server's time zone, where an hour in spring
 * doesn't exist.
 */
const wallClock = (shown: Date) => ({
  isValid: () => true,
  format: (part?: string) => compact(shown).slice(...(part === 'HHmmss' ? [9, 15] : [0, 8])),
  toDate: () => shown,
  toJSON: () => shown.toJSON(),
})

/** How often calendars should check for changes. The generator would write this after the time zones, where it isn't allowed. */
const REFRESH = ['REFRESH-INTERVAL;VALUE=DURATION:PT1H', 'X-PUBLISHED-TTL:PT1H', ''].join('\r\n')

/** How many events are written in one go, because the generator is slow. */
const GROUP = 50

export async function feedOf(house: House, userId: number): Promise<string> {
  const { settings, clock } = house
  const zones = new Map<string, ReturnType<typeof zoneOf>>()
  const zone = (name: string) => zones.get(name) ?? zones.set(name, zoneOf(name, settings.timeZone)).get(name)!

  function written(events: CalendarEvent[]): string {
    const calendar = ical({
      name: 'Tessaly提醒',
      prodId: { company: 'Tessaly', product: 'Reminders', language: 'ZH' },
      timezone: { name: null, generator: (name) => zone(name).rules },
    })
    for (const event of events) {
      const day = firstDay(event)
      if (!day) continue
      const timezone = zone(event.zone).name
      const start = new Date(`${day}T${event.startTime.slice(11)}Z`)
      // The end of a series is written in UTC.
      const last = event.endDate && new Date(`${event.endDate}T23:59:59${tzlib_get_offset(timezone, event.endDate, '23:59')}`)
      const until = last && `;UNTIL=${compact(last)}`
      calendar.createEvent({
        id: `${event.id}@tessaly`,
        start: wallClock(start),
        end: wallClock(new Date(start.getTime() + (event.duration || 60) * 60_000)),
        timezone,
        summary: event.body || event.title,
        description: event.title,
        stamp: new Date(event.updateTime.replace(' ', 'T')),
        repeating: event.rrule ? `RRULE:${event.rrule}${until}` : null,
        alarms: [{ type: 'display' as never, triggerBefore: (event.lead ?? 1) * 60, description: event.body }],
      })
    }
    return calendar.toString()
  }

  // Each group has a single time zone. The written parts are then put together again: first all time zones, then all events.
  const byZone = groupBy(eventsSince(house, userId, addDays(dayOf(clock()), -KEPT_DAYS)), (event) => zone(event.zone).name)
  const groups = [...byZone.values()].flatMap((events) =>
    Array.from({ length: Math.ceil(events.length / GROUP) }, (_, i) => events.slice(i * GROUP, (i + 1) * GROUP)),
  )
  const parts = (await inTurns(groups, written)).map((text) => text.split(/(?<=\r\n)(?=BEGIN:VTIMEZONE|BEGIN:VEVENT|END:VCALENDAR)/))
  const [start, end] = written([]).split(/(?<=\r\n)(?=END:VCALENDAR)/) as [string, string]
  const having = (name: string) => parts.flat().filter((part) => part.startsWith(`BEGIN:${name}`))
  return [start, REFRESH, ...new Set(having('VTIMEZONE')), ...having('VEVENT'), end, '\r\n'].join('')
}
