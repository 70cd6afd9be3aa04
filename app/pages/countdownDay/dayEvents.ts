import type { MemorialDay } from '@model/books/countdownDay/event'
import * as sysCalender from '@/common/sysCalender'
import { withoutReminders } from '@/utils/api'
import { deviceCalendar } from '@/utils/deviceCalendar'
import type { ReminderKind } from '@/utils/reminders'
import { isDone } from '@/utils/requset'
import { ringToday } from '@/utils/ringing'

/* A day's events in the user's calendars, as far as they are handled without the lunar tables. */

/** The type of the reminder that says when all memorial days ring. */
export const WARN_TYPE = 3

export const kind: ReminderKind = {
  kind: 'event',
  prefix: 'countdown:',
  title: 'Tessaly-纪念日提醒',
  text: (name) => `宝子，${name}到了`,
  notOnPhones: true,
  hasDatedKeys: true,
}

export function forgetOlderEvent({ eventIds }: Pick<MemorialDay, 'eventIds'>) {
  const id = parseInt(eventIds)
  if (id && deviceCalendar()?.name === 'android') void sysCalender.deleteEvent(String(id))
}

/** An archived day keeps its events, and the server passes them over. */
export async function setStatus(id: number, status: MemorialDay['status']) {
  const reply = await withoutReminders.updateEvent({ id, status })
  void ringToday()
  return reply
}

/** The record first: a day that the server keeps still rings, and no calendar's trouble keeps one from going. */
export async function removeDay(day: MemorialDay) {
  const reply = await withoutReminders.deleteEvent({}, day.id)
  if (!isDone(reply)) return reply
  const calendar = deviceCalendar()
  if (calendar?.name === 'desktop')
    await calendar
      .remove({ kind, userId: day.userId, id: day.id, name: day.eventName, series: [] })
      .catch((error: unknown) => console.warn('[desktop calendar] countdown delete failed', error))
  forgetOlderEvent(day)
  void ringToday()
  return reply
}
