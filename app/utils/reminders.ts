import type { CalendarEvent } from '@model/calendarEvent'
import { momentOf, readMoment } from '@model/day'
import type { RecordKind } from '@model/fields'
import type { Kinds } from '@model/kinds'
import { hasPermission } from '@/common/sysCalender'
import { clock } from '@/shell/clock'
import { modal } from '@/shell/dialogs'
import { hideLoading, toast } from '@/shell/notice'
import { notifications } from '@/shell/notifications'
import { goesOnTo } from '@/shell/permissions'
import { storage } from '@/shell/storage'
import { type Ringing, ownOperations } from './api'
import { type DeviceCalendar, type Reminded, type ReminderKind, type Series, deviceCalendar, rulesOf } from './deviceCalendar'
import { listOf } from './iosCalendar'
import { isCalendarReminderEnabled } from './reminderSettings'
import { type Envelope, isDone, isLost } from './requset'
import { ringToday } from './ringing'

/*
 * Reminders ring through the user's own calendar. A book declares once when its records ring:
 *
 *   export const reminders = remindersOf(lesson, {
 *     title: 'Tessaly-课程提醒',
 *     text: (name) => `宝子，${name}开始了`,
 *     ringsOf: ({ day, time, rule }) => (time ? [{ day, times: [time], repeat: repeatOf(rule) }] : []),
 *   })
 *
 * and saves and deletes them through it. The kind keeps the ids of its events in a field `eventIds`.
 *
 *   save({ send: () => page.saveForm((body, next) => reminders.save(next, body, page.record.value)) })
 *   removeFlow(() => reminders.remove(lesson))
 *
 * That is all a book needs to do. Both functions keep the record and the calendar consistent: if the server refuses a change, the
 * calendar stays as it was. `deviceCalendar` knows the calendars and their codes for a rule. In a browser there is no such
 * calendar. The events are then sent with the request, and the server stores them for the user's calendar feed.
 */

export type { Reminded, ReminderKind, Series }

/** Added to the request that saves the record. */
export interface ReminderFields {
  eventIds?: string
  calendarEvents?: { kind: keyof Kinds; id?: number | string | null; events: Partial<CalendarEvent>[]; isOff?: boolean }
}
type Send<T> = (fields: ReminderFields) => Promise<Envelope<T>>

const keptKey = ({ kind, id }: Reminded) => kind.prefix + (id || 'new')
const keptIds = (record: Reminded) => storage.getSync('reminderIds')?.[keptKey(record)] ?? []

/**
 * Stores ids that the record itself doesn't have, of events that were added again after a refusal or couldn't be deleted. The
 * next change of the record deletes them.
 */
function keepIds(record: Reminded, ids: string[]) {
  const { [keptKey(record)]: _, ...others } = storage.getSync('reminderIds') ?? {}
  storage.setSync('reminderIds', ids.length ? { ...others, [keptKey(record)]: ids } : others)
}
const withAllIds = (record: Reminded): Reminded => ({
  ...record,
  eventIds: [...new Set([...listOf(record.eventIds), ...keptIds(record)])].join(','),
})

/** Adds all series or none. Returns the record with the ids of its events. */
async function write(calendar: DeviceCalendar, record: Reminded): Promise<Reminded> {
  const ids: string[] = []
  const written = () => ({ ...record, eventIds: ids.join(',') })
  try {
    for (const series of record.isSilent ? [] : record.series) ids.push(...(await calendar.add(record, series)))
  } catch (failure) {
    if (ids.length || calendar.byKey) await quietly(calendar.remove(written()))
    throw failure
  }
  return written()
}

/** Returns whether it worked, without telling the user about a failure. */
const quietly = (work: Promise<unknown>) =>
  work.then(
    () => true,
    (failure: unknown) => {
      console.warn('[reminders]', failure)
      return false
    },
  )
async function putBack(calendar: DeviceCalendar, record: Reminded) {
  await quietly(write(calendar, record).then(({ eventIds }) => keepIds(record, listOf(eventIds))))
}

const textOf = (failure: unknown) => (failure as { msg?: string } | undefined)?.msg

/** A reminder has less room than a schedule's name. */
const shortened = (name: string) => [...name].slice(0, 480).join('')

/** The events of a record in the form that the server stores. */
export function eventsOf({ kind, series, ...record }: Reminded): Partial<CalendarEvent>[] {
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions()
  // Some browsers don't know where they are. The server then uses its own zone.
  const zone = timeZone === 'Etc/Unknown' ? '' : timeZone
  return series.flatMap(({ name = record.name, day, times, repeat, until = '', minutes = 0, lead = 1 }) =>
    times.flatMap((time) =>
      rulesOf(kind, repeat).map((rrule) => ({
        title: kind.title,
        body: kind.text(shortened(name)),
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

function calendarFor({ kind }: Reminded) {
  const calendar = deviceCalendar()
  return kind.notOnPhones && calendar?.name !== 'desktop' ? undefined : calendar
}

/**
 * What the account's calendar feed should contain for a record. There is nothing if this device's own calendar has the events. If
 * reminders are switched off here, no events are added, but the existing ones are updated for other devices.
 */
export function feedOf(record: Reminded): ReminderFields {
  const isOff = !isCalendarReminderEnabled()
  return {
    calendarEvents: {
      kind: record.kind.kind,
      id: record.id,
      events: isOff || !calendarFor(record) ? eventsOf(record) : [],
      ...(isOff && { isOff }),
    },
  }
}

/** Events in the calendar feed also ring in the open app. */
async function thenRing<T>(reply: Promise<T>): Promise<T> {
  await reply
  void ringToday()
  return reply
}

/** The events of a new record were added before it had an id. They are added again, so that they can be found by it. */
async function nameEvents(calendar: DeviceCalendar, record: Reminded, id: unknown) {
  if (typeof id !== 'number' || !record.series.length) return
  await write(calendar, { ...record, id })
  await calendar.remove(record)
}

/**
 * Saves a record together with its reminders. `send` adds the fields that it gets to the request. `before` is the stored record
 * with its earlier series. Returns the reply, or undefined if the calendar has refused. In that case the user was told and
 * nothing was sent.
 */
export async function saveWithReminders<T>(next: Reminded, send: Send<T>, before?: Reminded): Promise<Envelope<T> | undefined> {
  if (next.series.some(({ day, repeat }) => !day && repeat?.each === 'day' && repeat.step > 1))
    throw new Error(`${next.kind.prefix} repeats every few days, so its series needs a fixed first day`)
  const calendar = calendarFor(next)
  if (!calendar) {
    if (next.series.length && !next.isSilent && isCalendarReminderEnabled()) void notifications.on()
    return thenRing(send(feedOf(next)))
  }

  const old = withAllIds(before ?? { ...next, eventIds: '', series: [] })
  // Events with ids are removed after the record is saved. Events with keys have to be removed first, because the new ones get
  // the same keys.
  const removeFirst = calendar.byKey || !old.eventIds
  let written: Reminded = { ...next, eventIds: '' }
  try {
    if (removeFirst) await calendar.remove(old)
    written = await write(calendar, next)
  } catch (failure) {
    console.warn('[reminders]', failure)
    if (next.kind.strict?.includes(calendar.name)) {
      if (calendar.byKey) await putBack(calendar, old)
      hideLoading()
      await modal({ title: '日历提醒设置失败', text: textOf(failure) || '请检查系统日历权限后重试', cancel: '' })
      return undefined
    }
  }

  // If the record was saved in a browser before, its old events are still in the feed and would go on ringing.
  const feed = before || next.id ? feedOf(next) : {}
  const reply = await send({ ...feed, ...(!calendar.byKey && { eventIds: written.eventIds! }) })
  if (isDone(reply)) {
    const gone = removeFirst || (await quietly(calendar.remove(old)))
    keepIds(old, gone ? [] : listOf(old.eventIds))
    if (calendar.byKey && !next.id && !next.key) await quietly(nameEvents(calendar, next, reply.data))
  } else {
    const gone = await quietly(calendar.remove(written))
    // If there was no reply, the record may have been saved with the ids of these events instead of the earlier ones.
    const earlier = isLost(reply) ? listOf(old.eventIds) : keptIds(old)
    keepIds(old, [...earlier, ...(gone ? [] : listOf(written.eventIds))])
    if (calendar.byKey) await putBack(calendar, old)
  }
  return reply
}

/**
 * Deletes a record together with its reminders. Returns the reply, or undefined if the calendar has refused. In that case the
 * user was told and the record stays.
 */
export async function removeWithReminders<T>(record: Reminded, send: () => Promise<Envelope<T>>): Promise<Envelope<T> | undefined> {
  const calendar = calendarFor(record)
  // The server deletes a record's events together with it.
  if (!calendar) return thenRing(send())
  const old = withAllIds(record)
  let isRemoved = true
  try {
    if (record.kind.alwaysDeleted) isRemoved = await quietly(calendar.remove(old))
    else await calendar.remove(old)
  } catch (failure) {
    hideLoading()
    toast(textOf(failure) || '日历事件删除失败')
    return undefined
  }
  const reply = await send()
  if (isDone(reply)) keepIds(record, [])
  else if (isRemoved) await putBack(calendar, old)
  return reply
}

type BookReminders<R> = Omit<ReminderKind, 'kind' | 'prefix'> & {
  prefix?: string
  /** If this returns an empty list, there are no reminders. */
  ringsOf: (record: Omit<R, 'id' | 'createTime' | 'updateTime'> & Partial<R>) => readonly Series[]
  /** By default this is decided by the kind's `silencing` fields. */
  isSilent?: (record: R) => boolean
} & (R extends { name: string } ? { nameOf?: undefined } : { nameOf: (record: R) => string })
type Given<R> = Partial<R> & { userId: number | string; id?: number; eventIds?: string; name?: string }

/** The functions that save and delete a book's records with their reminders. The top of this file shows how to use them. */
export function remindersOf<K extends Ringing, R = Kinds[K]>(
  { kind, fields }: Pick<RecordKind<K>, 'kind' | 'fields'>,
  {
    nameOf = (record: R) => (record as { name: string }).name,
    ringsOf,
    isSilent = (record: R) => Object.keys(fields).some((field) => fields[field]!.silences && record[field as keyof R]),
    ...rest
  }: BookReminders<R>,
) {
  const own = ownOperations(kind)
  const reminderKind: ReminderKind = { kind, prefix: `${kind}:`, ...rest }
  // A form has only some of the record's fields, so the others get their empty values. Fields that the server fills in are left
  // out, because a new record doesn't have them.
  const blank = Object.fromEntries(Object.entries(fields).flatMap(([name, { stamp, show, empty }]) => (stamp ? [] : [[name, show(empty)]])))
  const remindedOf = (given: Given<R>): Reminded => {
    const { userId, id, eventIds } = given
    const record = { ...blank, ...given } as R
    return { kind: reminderKind, userId, id, eventIds, name: nameOf(record), series: ringsOf(record), isSilent: isSilent(record) }
  }
  return {
    /** Sends the `body` that turns the record into `next`. By default it uses the kind's own save. `before` is the stored record. */
    save: <B extends object, T = number>(
      next: Given<R> & (R extends { name: string } ? { name: string } : unknown),
      body: B,
      before: Given<R> | undefined,
      send: (body: B & ReminderFields) => Promise<Envelope<T>> = own.save as never,
    ) => saveWithReminders(remindedOf(next), (fields) => send({ ...body, ...fields }), before && remindedOf(before)),
    remove: (record: Given<R> & { id: number }, send: () => Promise<Envelope<unknown>> = () => own.remove(record.id)) =>
      removeWithReminders(remindedOf(record), send),
  }
}

/**
 * Whether the user allows the app to write to the calendar. Ask this before saving, because the user may want to go back to the
 * form.
 */
export const mayWriteCalendar = async () =>
  !isCalendarReminderEnabled() || deviceCalendar()?.name !== 'android' || goesOnTo('WRITE_CALENDAR', hasPermission)
