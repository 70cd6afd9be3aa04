import type { CalendarEvent } from '@model/calendarEvent'
import { momentOf, readMoment } from '@model/day'
import type { Repeat } from '@model/repeat'
import { hasPermission } from '@/common/sysCalender'
import { clock } from '@/shell/clock'
import { modal } from '@/shell/dialogs'
import { hideLoading, toast } from '@/shell/notice'
import { notifications } from '@/shell/notifications'
import { goesOnTo } from '@/shell/permissions'
import { storage } from '@/shell/storage'
import { type Door, openDoor, rulesOf } from './calendarDoors'
import { listOf } from './iosCalendar'
import { isCalendarReminderEnabled } from './reminderSettings'
import { type Envelope, isDone } from './requset'
import { ringToday } from './ringing'

/*
 * Reminders of a record ring from the user's own calendar. A book says once when its records ring:
 *
 *   export const lessons = remindersOf<Lesson>({
 *     prefix: 'lesson:',
 *     title: 'Tessaly-课程提醒',
 *     text: (name) => `宝子，${name}开始了`,
 *     ringsOf: ({ day, time, rule }) => (time ? [{ day, times: [time], repeat: repeatOf(rule) }] : []),
 *   })
 *
 * and sends their saves and deletions through it. The fields that it hands over go into the body:
 *
 *   save({ send: () => lessons.save(lesson, (fields) => $api.updateLesson({ ...lesson, ...fields }), stored) })
 *   removeFlow(() => lessons.remove(lesson, () => $api.deleteLesson({}, lesson.id)))
 *
 * A book needs to know no more. Both keep record and calendar in step: what the server refuses leaves the calendar as
 * it was. Which calendars there are, and in which codes they get a rule, stands in `calendarDoors`. Where none can be
 * written (a plain browser) the events travel with the request, and the server keeps them for the user's calendar feed.
 */

/** What differs from one kind of record to the next. */
export interface ReminderKind {
  /** Begins the keys of its events: "timeline:". */
  prefix: string
  title: string
  text: (name: string) => string
  /** Calendars whose failure keeps the record from being saved; others only leave it without a reminder. */
  strict?: readonly Door['name'][]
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
  /** First day; "" is today. */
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

/** Goes into the body that saves the record. */
export interface ReminderFields {
  eventIds?: string
  calendarEvents?: { id?: number | string | null; events: Partial<CalendarEvent>[]; isOff?: boolean }
}
type Send<T> = (fields: ReminderFields) => Promise<Envelope<T>>

const keptKey = ({ kind, id }: Reminded) => kind.prefix + (id || 'new')
const keptIds = (record: Reminded) => storage.getSync('reminderIds')?.[keptKey(record)] ?? []

/**
 * Ids that the record itself doesn't know: of events written again after a refusal, or that couldn't be
 * deleted. The next change of the record takes them along.
 */
function keepIds(record: Reminded, ids: string[]) {
  const { [keptKey(record)]: _, ...others } = storage.getSync('reminderIds') ?? {}
  storage.setSync('reminderIds', ids.length ? { ...others, [keptKey(record)]: ids } : others)
}
const withAllIds = (record: Reminded): Reminded => ({
  ...record,
  eventIds: [...new Set([...listOf(record.eventIds), ...keptIds(record)])].join(','),
})

/** Writes all series or none; answers the record with the ids of its events. */
async function write(door: Door, record: Reminded): Promise<Reminded> {
  const ids: string[] = []
  const written = () => ({ ...record, eventIds: ids.join(',') })
  try {
    for (const series of record.isSilent ? [] : record.series) ids.push(...(await door.add(record, series)))
  } catch (failure) {
    if (ids.length || door.byKey) await quietly(door.remove(written()))
    throw failure
  }
  return written()
}

/** Answers whether it worked; the user has other things on his mind. */
const quietly = (work: Promise<unknown>) =>
  work.then(
    () => true,
    (failure: unknown) => {
      console.warn('[reminders]', failure)
      return false
    },
  )
async function putBack(door: Door, record: Reminded) {
  await quietly(write(door, record).then(({ eventIds }) => keepIds(record, listOf(eventIds))))
}

const textOf = (failure: unknown) => (failure as { msg?: string } | undefined)?.msg

/** The events of a record for the server's store. */
export function eventsOf({ kind, series, ...record }: Reminded): Partial<CalendarEvent>[] {
  const zone = Intl.DateTimeFormat().resolvedOptions().timeZone
  return series.flatMap(({ name = record.name, day, times, repeat, until = '', minutes = 0, lead = 1 }) =>
    times.flatMap((time) =>
      rulesOf(kind, repeat).map((rrule) => ({
        title: kind.title,
        body: kind.text(name),
        startTime: momentOf(readMoment(`${day || clock.today()} ${time}`)),
        endDate: until,
        duration: minutes || 60,
        lead,
        rrule,
        zone,
      })),
    ),
  )
}

function doorFor({ kind }: Reminded) {
  const door = openDoor()
  return kind.notOnPhones && door?.name !== 'desktop' ? undefined : door
}

/**
 * What the account's calendar feed is to hold of a record: nothing where it rings from this device's own calendar.
 * Where reminders are switched off none are added, but those that ring on other devices go along with their record.
 */
export function feedOf(record: Reminded): ReminderFields {
  const isOff = !isCalendarReminderEnabled()
  return { calendarEvents: { id: record.id, events: isOff || !doorFor(record) ? eventsOf(record) : [], ...(isOff && { isOff }) } }
}

/** What the server keeps for the calendar feed also rings in the open app. */
async function thenRing<T>(reply: Promise<T>): Promise<T> {
  await reply
  void ringToday()
  return reply
}

/** The events of a new record were written before it had an id to be found by. */
async function nameEvents(door: Door, record: Reminded, id: unknown) {
  if (typeof id !== 'number' || !record.series.length) return
  await write(door, { ...record, id })
  await door.remove(record)
}

/**
 * Saves a record together with its reminders. `send` puts the fields that it gets into the body;
 * `before` is the record as stored, with the series that it has had. Answers the reply, or undefined
 * when the calendar refused: the user knows by then, and nothing was sent.
 */
export async function saveWithReminders<T>(next: Reminded, send: Send<T>, before?: Reminded): Promise<Envelope<T> | undefined> {
  const door = doorFor(next)
  if (!door) {
    if (next.series.length && !next.isSilent && isCalendarReminderEnabled()) void notifications.on()
    return thenRing(send(feedOf(next)))
  }

  const old = withAllIds(before ?? { ...next, eventIds: '', series: [] })
  // Events with ids wait until the record is saved; by their key they would be taken for the new ones then.
  const removeFirst = door.byKey || !old.eventIds
  let written: Reminded = { ...next, eventIds: '' }
  try {
    if (removeFirst) await door.remove(old)
    written = await write(door, next)
  } catch (failure) {
    console.warn('[reminders]', failure)
    if (next.kind.strict?.includes(door.name)) {
      if (door.byKey) await putBack(door, old)
      hideLoading()
      await modal({ title: '日历提醒设置失败', text: textOf(failure) || '请检查系统日历权限后重试', cancel: '' })
      return undefined
    }
  }

  // Saved in a browser before, it would go on ringing through the feed as it was then.
  const feed = before || next.id ? feedOf(next) : {}
  const reply = await send({ ...feed, ...(!door.byKey && { eventIds: written.eventIds! }) })
  if (isDone(reply)) {
    const gone = removeFirst || (await quietly(door.remove(old)))
    keepIds(old, gone ? [] : listOf(old.eventIds))
    if (door.byKey && !next.id && !next.key) await quietly(nameEvents(door, next, reply.data))
  } else {
    const gone = await quietly(door.remove(written))
    if (!gone) keepIds(old, [...keptIds(old), ...listOf(written.eventIds)])
    if (door.byKey) await putBack(door, old)
  }
  return reply
}

/**
 * Deletes a record together with its reminders. Answers the reply, or undefined when the calendar
 * refused: the user knows by then, and the record stays.
 */
export async function removeWithReminders<T>(record: Reminded, send: () => Promise<Envelope<T>>): Promise<Envelope<T> | undefined> {
  const door = doorFor(record)
  // The server lets a record's events go with it.
  if (!door) return thenRing(send())
  const old = withAllIds(record)
  let isRemoved = true
  try {
    if (record.kind.alwaysDeleted) isRemoved = await quietly(door.remove(old))
    else await door.remove(old)
  } catch (failure) {
    hideLoading()
    toast(textOf(failure) || '日历事件删除失败')
    return undefined
  }
  const reply = await send()
  if (isDone(reply)) keepIds(record, [])
  else if (isRemoved) await putBack(door, old)
  return reply
}

interface Ringing {
  userId: number | string
  id?: number | string | null
  name?: string
  eventIds?: string | null
}
interface BookReminders<R> extends ReminderKind {
  /** Its `name` unless told. */
  nameOf?: (record: R) => string
  /** Empty: it doesn't ring. */
  ringsOf: (record: R) => readonly Series[]
  /** Archived or done. The server's `silent` of its kind says the same. */
  isSilent?: (record: R) => boolean
}

/** A book's records with their reminders; how it is used stands at the head of this file. */
export function remindersOf<R extends Ringing>({ nameOf = ({ name = '' }) => name, ringsOf, isSilent, ...kind }: BookReminders<R>) {
  const remindedOf = (record: R): Reminded => {
    const { userId, id, eventIds } = record
    return { kind, userId, id, eventIds, name: nameOf(record), series: ringsOf(record), isSilent: isSilent?.(record) }
  }
  return {
    save: <T>(next: R, send: Send<T>, before?: R) => saveWithReminders(remindedOf(next), send, before && remindedOf(before)),
    remove: <T>(record: R, send: () => Promise<Envelope<T>>) => removeWithReminders(remindedOf(record), send),
  }
}

/** Whether the user lets the app write into the calendar. Comes before a save, since its answer may be to go back to the form. */
export const mayWriteCalendar = async () =>
  !isCalendarReminderEnabled() || openDoor()?.name !== 'android' || goesOnTo('WRITE_CALENDAR', hasPermission)
