import { storage } from '@/shell/storage'

export const STORAGE_KEY = 'remindSound'

export const getReminderSettings = () => storage.getSync(STORAGE_KEY) ?? {}

/** The user's switch for all calendar reminders. It stops what is written, never what is deleted. */
export function isCalendarReminderEnabled(): boolean {
  const { calendarReminder } = getReminderSettings()
  return calendarReminder === undefined || Number(calendarReminder) === 1
}
