import { randomBytes, timingSafeEqual } from 'node:crypto'
import ical from 'ical-generator'
import { tzlib_get_ical_block, tzlib_get_offset } from 'timezones-ical-library'
import { type CalendarEvent, type DayRing, firstDay, ringsOn } from '../../model/calendarEvent'
import { DAY_MINUTES, addDays, dayOf, minuteOf } from '../../model/day'
import { groupBy } from '../../model/group'
import type { Reading } from '../call'
import type { House } from '../house'
import { BOUND, bounded } from '../longList'
import { name, sql, within } from '../store'
import { inTurns } from '../turns'

/*
 * The account's reminders as a calendar that other programs subscribe to (iCalendar). Its address is
 * the only key to it, so it can't be guessed, and a new one ends the old.
 */

const PLACE = 'calendarFeed.secret'
/** What is over stays for a while, so that a calendar doesn't lose the past week. */
const KEPT_DAYS = 7

/** Draws the secret end of a feed's address. */
export const newSecret = () => randomBytes(24).toString('base64url')

/** The account whose feed has this address; 0 for none. */
export function accountOfFeed({ store, seal }: House, address: string): number {
  const [, id, secret] = /^(\d{1,15})-([\w-]{32})$/.exec(address) ?? []
  const row = id && store.one<{ secret: string; userId: number }>(sql`SELECT "secret", "userId" FROM "calendarFeed" WHERE "id" = ${+id}`)
  const kept = row && seal.read(row.secret, PLACE)
  if (!row || !kept) return 0
  return timingSafeEqual(Buffer.from(secret!), Buffer.from(kept)) ? row.userId : 0
}

/** The zone's own name and its rules: calendars know a zone by what the file says of it. */
function zoneOf(name: string, fallback: string): { name: string; rules: string } {
  const block = tzlib_get_ical_block(name)
  if (!Array.isArray(block)) return zoneOf(fallback, 'Asia/Shanghai')
  return { name: block[1]!.replace('TZID=', ''), rules: block[0]! }
}

type Source = Pick<Reading, 'store'> & Pick<House, 'kinds'>

/** Those whose records ring just now: not in the archive, and not done. */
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

/** What may still ring from the day on. Asked in two halves, each by the index: ten years of single events lie between them. */
function eventsSince(source: Source, userId: number, day: string) {
  const events = source.store.all<CalendarEvent>(sql`
    SELECT * FROM "calendarEvent" WHERE "userId" = ${userId} AND "rrule" = '' AND "startTime" >= ${day}
    UNION ALL SELECT * FROM "calendarEvent" WHERE "userId" = ${userId} AND "rrule" > '' AND ("endDate" = '' OR "endDate" >= ${day})
    LIMIT ${BOUND}`)
  return audible(source, userId, bounded(events))
}

/** What rings on a day, also for an event that is days away or just after midnight: the open app rings, too. */
export async function ringsOfDay({ store, house: { kinds }, user }: Reading, day: string): Promise<DayRing[]> {
  const rings = await inTurns(eventsSince({ store, kinds }, user, day), (event) => {
    const { body, startTime } = event
    const lead = event.lead ?? 1
    const start = minuteOf(startTime.slice(11))
    const daysAway = Math.ceil((lead - start) / DAY_MINUTES)
    return ringsOn(event, addDays(day, daysAway)) ? [{ text: body, time: startTime.slice(11), lead: lead - daysAway * DAY_MINUTES }] : []
  })
  return rings.flat()
}

const compact = (at: Date) => at.toISOString().replace(/[-:]|\.\d+/g, '')

/**
 * A time as a wall clock shows it, for the generator to write as it stands. It would take a `Date` for this server's
 * zone, where an hour in spring doesn't exist.
 */
const wallClock = (shown: Date) => ({
  isValid: () => true,
  format: (part?: string) => compact(shown).slice(...(part === 'HHmmss' ? [9, 15] : [0, 8])),
  toDate: () => shown,
  toJSON: () => shown.toJSON(),
})

/** How often calendars may look for changes. The generator would put it behind the zones, where a calendar's own properties may not stand. */
const REFRESH = ['REFRESH-INTERVAL;VALUE=DURATION:PT1H', 'X-PUBLISHED-TTL:PT1H', ''].join('\r\n')

/** Written at once: the generator takes its time over each line. */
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
      // The end of a series is told in world time.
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

  // Groups of one zone each, so that the parts of a calendar can be put together again: its zones, then its events.
  const byZone = groupBy(eventsSince(house, userId, addDays(dayOf(clock()), -KEPT_DAYS)), (event) => zone(event.zone).name)
  const groups = [...byZone.values()].flatMap((events) =>
    Array.from({ length: Math.ceil(events.length / GROUP) }, (_, i) => events.slice(i * GROUP, (i + 1) * GROUP)),
  )
  const parts = (await inTurns(groups, written)).map((text) => text.split(/(?<=\r\n)(?=BEGIN:VTIMEZONE|BEGIN:VEVENT|END:VCALENDAR)/))
  const [start, end] = written([]).split(/(?<=\r\n)(?=END:VCALENDAR)/) as [string, string]
  const having = (name: string) => parts.flat().filter((part) => part.startsWith(`BEGIN:${name}`))
  return [start, REFRESH, ...new Set(having('VTIMEZONE')), ...having('VEVENT'), end].join('')
}
