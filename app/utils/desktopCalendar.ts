import { isCalendarReminderEnabled } from './reminderSettings'

/** An event as the desktop host stores it. */
interface HostEvent {
  eventKey: string
  title: string
  body: string
  startAt: number
  endAt: number | string
  inAdvance: number
  rrule: string
}
interface HostDeletion {
  ids: (string | number)[]
  /** `eventKey` is exactly this key, and `eventKeyPrefix` is the beginning of all the keys. "" means that the field isn't used. */
  eventKey: string
  eventKeyPrefix: string
  all: boolean
}
export interface DesktopHost {
  isDesktop: boolean
  calendar?: { addEvent(event: HostEvent): Promise<unknown>; deleteEvents(which: HostDeletion): Promise<unknown> }
}
declare global {
  interface Window {
    /** Set by the desktop program that shows the app. */
    tessalyDesktop?: DesktopHost
  }
}

interface NewEvent extends Partial<HostEvent> {
  subtitle?: string
  description?: string
  dtstart?: number
}

const bridge = () => (window.tessalyDesktop?.isDesktop ? window.tessalyDesktop.calendar : undefined)

export const isAvailable = () => !!bridge()

export async function addEvent(event: NewEvent): Promise<unknown> {
  if (!isCalendarReminderEnabled()) return { disabled: true }
  const calendar = bridge()
  if (!calendar) throw new Error('the desktop calendar bridge is unavailable')
  const startAt = Number(event.startAt || event.dtstart)
  if (!Number.isFinite(startAt) || startAt <= 0) throw new Error('提醒时间无效')
  return calendar.addEvent({
    eventKey: event.eventKey || '',
    title: event.title || 'Tessaly提醒',
    body: event.body || event.subtitle || event.description || '',
    startAt,
    endAt: event.endAt || '',
    inAdvance: Number(event.inAdvance) || 0,
    rrule: event.rrule || '',
  })
}

/** Deletes events even if reminders are switched off. */
export async function deleteEvents({ ids, eventKey, eventKeyPrefix, all }: Partial<HostDeletion>): Promise<unknown> {
  const calendar = bridge()
  if (!calendar) return { deleted: [] }
  return calendar.deleteEvents({
    ids: Array.isArray(ids) ? ids : [],
    eventKey: eventKey || '',
    eventKeyPrefix: eventKeyPrefix || '',
    all: all === true,
  })
}
