import type { MemorialDay } from '@model/books/countdownDay/event'
import * as sysCalender from '@/common/sysCalender'
import { withoutReminders } from '@/utils/api'
import { deviceCalendar } from '@/utils/deviceCalendar'
import type { ReminderKind } from '@/utils/reminders'
import { isDone } from '@/utils/requset'
import { ringToday } from '@/utils/ringing'

/* The events of a memorial day in the user's calendars, as far as they don't need the lunar tables. */

/** The type of the reminder that applies to all memorial days. */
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

/** An archived day keeps its events, but the server ignores them. */
export async function setStatus(id: number, status: MemorialDay['status']) {
  const reply = await withoutReminders.updateEvent({ id, status })
  void ringToday()
  return reply
}

/** The record is deleted first. If the server refuses, the day still rings, and a failing calendar can't prevent the deletion. */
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
