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
 * Reminders of a record ring from the user's own calendar. A book says once when its records ring:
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
 * A book needs to know no more. Both keep record and calendar in step: what the server refuses leaves the calendar as
 * it was. Which calendars there are, and in which codes they get a rule, stands in `deviceCalendar`. Where none can be
 * written (a plain browser) the events travel with the request, and the server keeps them for the user's calendar feed.
 */

export type { Reminded, ReminderKind, Series }

/** Goes into the body that saves the record. */
export interface ReminderFields {
  eventIds?: string
  calendarEvents?: { kind: keyof Kinds; id?: number | string | null; events: Partial<CalendarEvent>[]; isOff?: boolean }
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

/** Answers whether it worked; the user has other things on his mind. */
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

function calendarFor({ kind }: Reminded) {
  const calendar = deviceCalendar()
  return kind.notOnPhones && calendar?.name !== 'desktop' ? undefined : calendar
}

/**
 * What the account's calendar feed is to hold of a record: nothing where it rings from this device's own calendar.
 * Where reminders are switched off none are added, but those that ring on other devices go along with their record.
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

/** What the server keeps for the calendar feed also rings in the open app. */
async function thenRing<T>(reply: Promise<T>): Promise<T> {
  await reply
  void ringToday()
  return reply
}

/** The events of a new record were written before it had an id to be found by. */
async function nameEvents(calendar: DeviceCalendar, record: Reminded, id: unknown) {
  if (typeof id !== 'number' || !record.series.length) return
  await write(calendar, { ...record, id })
  await calendar.remove(record)
}

/**
 * Saves a record together with its reminders. `send` puts the fields that it gets into the body;
 * `before` is the record as stored, with the series that it has had. Answers the reply, or undefined
 * when the calendar refused: the user knows by then, and nothing was sent.
 */
export async function saveWithReminders<T>(next: Reminded, send: Send<T>, before?: Reminded): Promise<Envelope<T> | undefined> {
  const calendar = calendarFor(next)
  if (!calendar) {
    if (next.series.length && !next.isSilent && isCalendarReminderEnabled()) void notifications.on()
    return thenRing(send(feedOf(next)))
  }

  const old = withAllIds(before ?? { ...next, eventIds: '', series: [] })
  // Events with ids wait until the record is saved; by their key they would be taken for the new ones then.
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

  // Saved in a browser before, it would go on ringing through the feed as it was then.
  const feed = before || next.id ? feedOf(next) : {}
  const reply = await send({ ...feed, ...(!calendar.byKey && { eventIds: written.eventIds! }) })
  if (isDone(reply)) {
    const gone = removeFirst || (await quietly(calendar.remove(old)))
    keepIds(old, gone ? [] : listOf(old.eventIds))
    if (calendar.byKey && !next.id && !next.key) await quietly(nameEvents(calendar, next, reply.data))
  } else {
    const gone = await quietly(calendar.remove(written))
    // Without an answer the record may have been saved, and name these events instead of the earlier ones.
    const earlier = isLost(reply) ? listOf(old.eventIds) : keptIds(old)
    keepIds(old, [...earlier, ...(gone ? [] : listOf(written.eventIds))])
    if (calendar.byKey) await putBack(calendar, old)
  }
  return reply
}

/**
 * Deletes a record together with its reminders. Answers the reply, or undefined when the calendar
 * refused: the user knows by then, and the record stays.
 */
export async function removeWithReminders<T>(record: Reminded, send: () => Promise<Envelope<T>>): Promise<Envelope<T> | undefined> {
  const calendar = calendarFor(record)
  // The server lets a record's events go with it.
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
  /** Empty: it doesn't ring. */
  ringsOf: (record: Omit<R, 'id' | 'createTime' | 'updateTime'> & Partial<R>) => readonly Series[]
  /** Unless one of the kind's fields is `silencing`. */
  isSilent?: (record: R) => boolean
} & (R extends { name: string } ? { nameOf?: undefined } : { nameOf: (record: R) => string })
type Given<R> = Partial<R> & { userId: number | string; id?: number; eventIds?: string; name?: string }

/** A book's records with their reminders; how it is used stands at the head of this file. */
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
  // A form holds only some of its record's fields. Those that the server writes a new record doesn't have.
  const blank = Object.fromEntries(Object.entries(fields).flatMap(([name, { stamp, show, empty }]) => (stamp ? [] : [[name, show(empty)]])))
  const remindedOf = (given: Given<R>): Reminded => {
    const { userId, id, eventIds } = given
    const record = { ...blank, ...given } as R
    return { kind: reminderKind, userId, id, eventIds, name: nameOf(record), series: ringsOf(record), isSilent: isSilent(record) }
  }
  return {
    /**
     * Sends the `body` that makes the record what it is `next`, by the kind's own save unless told. `before` is the
     * record as stored.
     */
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

/** Whether the user lets the app write into the calendar. Comes before a save, since its answer may be to go back to the form. */
export const mayWriteCalendar = async () =>
  !isCalendarReminderEnabled() || deviceCalendar()?.name !== 'android' || goesOnTo('WRITE_CALENDAR', hasPermission)
