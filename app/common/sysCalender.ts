import { plugin } from '@/shell/plugins'
import * as desktopCalendar from '@/utils/desktopCalendar'
import { isCalendarReminderEnabled } from '@/utils/reminderSettings'

/*
 * The calendar of an Android phone, whose tables are read and written by their addresses. The app has a calendar of its own
 * there, which is created with the first event.
 */

const STORE = 'content://com.android.calendar'
const CALENDAR_NAME = 'tsy'
const ACCOUNT = import.meta.env.VITE_CALENDAR_ACCOUNT || 'reminders@tessaly.local'
const PERMISSION = 'android.permission.WRITE_CALENDAR'

export interface EventRequest {
  title: string
  /** The text of the reminder. The phone shows it as the event's location. */
  subtitle: string
  description: string
  dtstart: number
  dtend?: number
  inAdvance: number
  rrule?: string
  duration?: string
  /** Only for the desktop host. */
  eventKey?: string
  calendar_id?: string
}

interface Permission {
  data: 1 | 0 | -1
  message: string
}

function provider() {
  const calendar = plugin('CalendarProvider')
  if (!calendar) throw new Error('this phone offers no calendar store')
  return calendar
}

export async function hasPermission(): Promise<boolean> {
  try {
    return await provider().hasPermission(PERMISSION)
  } catch {
    return false
  }
}

/** Resolves once the app is allowed to write. Otherwise it rejects with the user's decision. */
export async function getCalendarJurisdiction(): Promise<Permission> {
  const granted: Permission = { data: 1, message: 'ok' }
  if (desktopCalendar.isAvailable() || (await hasPermission())) return granted
  const answer = await provider().requestPermission(PERMISSION)
  const refuse = (data: Permission['data'], message: string): Promise<never> =>
    // The refusal is an answer that callers read.
    // oxlint-disable-next-line prefer-promise-reject-errors
    Promise.reject({ data, message })
  if (answer.deniedAlways?.length) return refuse(-1, '权限被永久拒绝了')
  if (answer.deniedPresent?.length) return refuse(0, '权限被临时拒绝了')
  if (answer.granted?.length || (await hasPermission())) return granted
  return refuse(0, '日历权限未开启')
}

const lastPart = (address: string) => address.split('?')[0]!.split('/').at(-1)!

/** Creates the app's calendar. Returns its id. */
export function initCalendars(): string {
  const store = provider()
  const address = `${STORE}/calendars?caller_is_syncadapter=true&account_name=${encodeURIComponent(ACCOUNT)}&account_type=LOCAL`
  return lastPart(
    store.insert(address, {
      name: CALENDAR_NAME,
      calendar_displayName: CALENDAR_NAME,
      account_name: ACCOUNT,
      account_type: 'LOCAL',
      visible: 1,
      calendar_color: '-9206951',
      calendar_access_level: '700',
      sync_events: 1,
      calendar_timezone: store.timeZone,
      ownerAccount: ACCOUNT,
      canOrganizerRespond: 0,
    }),
  )
}

function durationOf({ dtstart, dtend, duration }: EventRequest): string {
  const seconds = Math.round(((dtend ?? NaN) - dtstart) / 1000)
  return duration || `P${seconds > 0 ? seconds : 3600}S`
}

/** Adds the event and its alarm to the requested calendar. Returns the event's id. */
export function addEvent_tabel(request: EventRequest): string {
  const store = provider()
  const rrule = request.rrule?.trim()
  const id = lastPart(
    store.insert(`${STORE}/events`, {
      calendar_id: request.calendar_id!,
      title: request.title,
      eventLocation: request.subtitle,
      description: request.description,
      eventTimezone: store.timeZone,
      dtstart: request.dtstart,
      hasAlarm: 1,
      ...(rrule ? { rrule, duration: durationOf(request) } : { dtend: request.dtend ?? request.dtstart + 3_600_000 }),
    }),
  )
  try {
    store.insert(`${STORE}/reminders`, { event_id: id, minutes: request.inAdvance, method: '1' })
  } catch (error) {
    // Without its alarm the event would stay in the calendar, and the app couldn't find it again.
    store.remove(`${STORE}/events/${id}`)
    throw error
  }
  console.log('设置提醒成功')
  return id
}

/** Adds an event. Returns its id, or -1 if none was added. It only rejects if the desktop host fails. */
export async function addEvent(request: EventRequest): Promise<string | -1> {
  if (!isCalendarReminderEnabled()) return -1
  if (desktopCalendar.isAvailable()) {
    await desktopCalendar.addEvent(request)
    return -1
  }
  // If a deletion has just been started, it should reach the calendar first.
  await new Promise((done) => setTimeout(done, 1000))
  try {
    await getCalendarJurisdiction()
  } catch {
    console.log('被拒绝或被临时拒绝')
    return -1
  }
  try {
    const own = provider()
      .query(`${STORE}/calendars`)
      .findLast((calendar) => calendar.name === CALENDAR_NAME)
    request.calendar_id = own?._id ?? initCalendars()
    return addEvent_tabel(request)
  } catch (error) {
    console.warn('[sysCalender] the event was not written:', error)
    return -1
  }
}

/** Deletes an event even if reminders are switched off. On a phone, failures aren't reported. */
export async function deleteEvent(id: string | number, { eventKey = '', eventKeyPrefix = '' } = {}): Promise<unknown> {
  if (desktopCalendar.isAvailable()) return desktopCalendar.deleteEvents({ ids: id ? [id] : [], eventKey, eventKeyPrefix })
  // Anything else would delete other rows, or the whole table.
  if (!/^\d+$/.test(String(id))) return
  try {
    await getCalendarJurisdiction()
    console.log('deleteEvent', provider().remove(`${STORE}/events/${id}`))
  } catch (error) {
    console.warn('[sysCalender] the event was not deleted:', error)
  }
}

/** All events on the phone. It is part of this module's interface, but no screen uses it. */
export async function queryEvent(): Promise<Record<string, string>[]> {
  try {
    await getCalendarJurisdiction()
  } catch {
    // oxlint-disable-next-line no-throw-literal
    throw []
  }
  return provider().query(`${STORE}/events`)
}
