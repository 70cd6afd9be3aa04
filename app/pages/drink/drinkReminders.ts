import { type DrinkReminder, serializeWarnTime } from '@model/books/drink'
import { getCalendarJurisdiction } from '@/common/sysCalender'
import { DAILY } from '@model/repeat'
import { $api } from '@/utils/api'
import { type DeviceCalendar, deviceCalendar } from '@/utils/deviceCalendar'
import { isCalendarReminderEnabled } from '@/utils/reminderSettings'
import { type Reminded, type ReminderFields, feedOf, saveWithReminders } from '@/utils/reminders'
import { isDone } from '@/utils/requset'

/* Each time of the water target is a separate daily event. If one can't be added, the others still are. */

interface Target {
  userId: number | string
  /** The revision that the change is based on. */
  revision: number
  capacity: number
  reminders: readonly DrinkReminder[]
}

const remindedOf = ({ userId, capacity }: Target, times: string[]): Reminded => ({
  kind: { kind: 'drinkTarget', prefix: 'drink-target:', title: 'Tessaly-喝水提醒', text: () => `该喝水啦，今日目标 ${capacity}ml` },
  userId,
  name: '喝水提醒',
  series: [{ day: '', times, repeat: DAILY }],
})
const eventOf = (target: Target, { time, eventId }: DrinkReminder): Reminded => ({
  ...remindedOf(target, [time]),
  key: `drink-target:${target.userId}:${time}`,
  eventIds: eventId,
})

const wholeOf = (target: Target) =>
  remindedOf(
    target,
    target.reminders.map(({ time }) => time),
  )

const send = (target: Target, fields: ReminderFields = feedOf(wholeOf(target))) =>
  $api.updateDrinkTarget({
    revision: target.revision,
    capacity: target.capacity,
    warnTime: serializeWarnTime(target.reminders),
    ...fields,
  })

const erase = (calendar: DeviceCalendar, event: Reminded) =>
  calendar.remove(event).catch((failure: unknown) => console.warn('[drink target] calendar reminder delete failed:', failure))

/** Returns the reminders that were added, with their ids. */
async function write(calendar: DeviceCalendar, target: Target, reminders: DrinkReminder[]): Promise<DrinkReminder[]> {
  try {
    // The permission is requested once for all of them.
    if (calendar.name === 'android' && reminders.length) await getCalendarJurisdiction()
  } catch (failure) {
    console.warn('[drink target] calendar permission unavailable:', failure)
    return []
  }
  async function writeOne(reminder: DrinkReminder) {
    const event = eventOf(target, reminder)
    try {
      await calendar.remove(event)
      const [eventId = ''] = await calendar.add(event, event.series[0]!)
      return eventId || calendar.byKey ? [{ ...reminder, eventId }] : []
    } catch (failure) {
      console.warn('[drink target] calendar reminder create failed:', failure)
      return []
    }
  }
  return (await Promise.all(reminders.map(writeOne))).flat()
}

/** Saves the target and adds the missing events. If the server refuses, the calendar stays as it was. */
export async function saveTarget(target: Target) {
  const calendar = deviceCalendar()
  if (!calendar) return { reply: await saveWithReminders(wholeOf(target), (fields) => send(target, fields)), isWhole: true }
  const missing = isCalendarReminderEnabled() ? target.reminders.filter(({ eventId }) => !eventId) : []

  // The desktop host also replaces existing events, and has no ids to store. So its events are only added after the server has
  // accepted the target.
  if (calendar.byKey) {
    const reply = await send(target)
    return { reply, isWhole: isDone(reply) && (await write(calendar, target, missing)).length === missing.length }
  }

  const written = await write(calendar, target, missing)
  const reminders = target.reminders.map((reminder) => written.find(({ time }) => time === reminder.time) ?? reminder)
  const reply = await send({ ...target, reminders })
  if (!isDone(reply)) for (const reminder of written) await erase(calendar, eventOf(target, reminder))
  return { reply, isWhole: written.length === missing.length }
}

/** Saves the target that is `left` without a reminder. The reminder's event is removed once the server has accepted that. */
export async function removeReminder(left: Target, reminder: DrinkReminder) {
  const calendar = deviceCalendar()
  const { reply } = await saveTarget(left)
  if (calendar && reply && isDone(reply)) await erase(calendar, eventOf(left, reminder))
  return reply
}
