import type { Draft, DraftKey } from './drafts'
import type { SignedInUser } from '@model/account'
import type { FeatureRow } from '@model/feature'

export interface Guest {
  id: 'guest'
  name: string
  avatar: string
  isGuest: true
  token: string
}
export type User = (Omit<SignedInUser, 'lockPassword'> & { isGuest?: undefined }) | Guest

/** What the phone stores about the lock's PIN. */
export interface PinRecord {
  salt: string
  hash: string
  iterations: number
  /** The number of digits. */
  length: number
  /** The account that the lock belongs to. */
  userId?: number
}

/** The list that the user pages through in the record reader. */
export interface ReaderContext {
  key: string
  type: 'diary' | 'memo'
  ids: (number | string)[]
  index: number
  filters: object
  /** When it was last used, in milliseconds. */
  createdAt: number
}

/** A reminder in the open app. */
export interface Ring {
  text: string
  /** When its event begins: "2026-03-14 13:00:00". */
  moment: string
  /** When it rings, in milliseconds. */
  at: number
}
export interface Rings {
  /** What was due before this doesn't ring any more. */
  since: number
  /** The reminders as they were last loaded. */
  list: Ring[]
  /** Those that have rung lately. */
  rung: Ring[]
  /** Those that the app has shown itself, and the user hasn't closed yet. */
  unseen: Ring[]
}

/** Every key that the app uses in the phone's storage, so that no two books use the same one. */
export interface Keys {
  user: User
  /** The home grid as it was last loaded, for a start without a connection. */
  tiles: { userId: User['id']; rows: FeatureRow[] }
  sound: { warnBell?: number | null; warnShake?: number | null }
  /** The ids of calendar events that the record itself doesn't hold, by the record's key. */
  reminderIds: Record<string, string[]>
  rings: Rings
  remindSound: { habit?: number; target?: number; calendarReminder?: number }
  themeType: string
  pageColor: string
  modeltips: { updatetips: number }
  app_lock_status: boolean
  /** A text is a PIN that an earlier version stored unencrypted. The next start replaces it. */
  app_lock_password: PinRecord | string
  /** How many seconds the app can be in the background before it locks. With -1 it only locks when it starts. */
  app_lock_delay: number
  widget_last_consumed_deeplink_key: string
  widget_last_opened_page_path: string
  widget_last_opened_page_time: number
  /** The texts of the newest record in the bowel log. */
  lastPoopRecord: { id: number; duration: string; time: string }
  listMainScore: unknown
  loveTime: unknown
  loveTimeViewMode: string
  book_view_mode: 'grid' | 'list'
  /** The key consists of the user's id and a name for the editor. The value is what was typed there and hasn't reached the server. */
  [draft: DraftKey]: Draft
  /** The background of all memos, as "#RRGGBB". */
  memo_editor_background: string
  /** The colours of the View tab: the id of a theme, and the colours as JSON text, by the position of their kind. */
  currentTheme: string
  moduleColors: string
  /** The person whose exams the grade book shows. 0 is the user. */
  grade_selected_person_id: number
  grade_selected_person_name: string
  /** The suggested start and end of the next study task, as hour and minute. */
  timePlan: { start: number[]; end: number[] }
  /** When the address book was last backed up or restored, by any account: "3月5日 08:07". */
  lastSyncTime: string
  /** Whether the user has read why the app should be on an iPhone's home screen. */
  knowsHomeScreen: boolean
  habitGridCols: number
  showRemarksHabitPage: boolean
  memoListViewMode: string
  /** How the stored goods are laid out and sorted. */
  viewMode: 'single' | 'grid'
  spaceOrderType: number
  media_view_mode: 'grid' | 'list'
  /** Whether the event types are shown as a grid (0) or a list (1). */
  markStatus: 0 | 1
  diary_list_content_display: 'all' | 'partial'
  [context: `record_reader_context_${string}`]: ReaderContext
  /** The page of the Matters tab that a widget has opened, and when, in milliseconds. */
  widget_target_section: string
  widget_target_section_time: number
}
