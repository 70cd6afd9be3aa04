import type { SignedInUser } from '@model/account'

export interface Guest {
  id: 'guest'
  name: string
  avatar: string
  isGuest: true
  token: string
}
export type User = (Omit<SignedInUser, 'lockPassword'> & { isGuest?: undefined }) | Guest

/** Every key that the app keeps on the phone, so that no two record books take the same one. */
export interface Keys {
  user: User
  sound: unknown
  /** Calendar events by the record's key that the record itself doesn't name. */
  reminderIds: Record<string, string[]>
  remindSound: { habit?: number; target?: number; calendarReminder?: number }
  themeType: string
  pageColor: string
  modeltips: { updatetips: number }
  app_lock_status: boolean
  app_lock_password: unknown
  app_lock_delay: number
  listMainScore: unknown
  loveTime: unknown
  /** The page of the Matters tab that a widget asked for, and when (milliseconds). */
  widget_target_section: string
  widget_target_section_time: number
}
