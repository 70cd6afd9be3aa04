import { storage } from '@/shell/storage'

export const STORAGE_KEY = 'remindSound'

export const getReminderSettings = () => storage.getSync(STORAGE_KEY) ?? {}

/** Whether the user has switched on calendar reminders. If not, no events are added, but they are still deleted. */
export function isCalendarReminderEnabled(): boolean {
  const { calendarReminder } = getReminderSettings()
  return calendarReminder === undefined || Number(calendarReminder) === 1
}
