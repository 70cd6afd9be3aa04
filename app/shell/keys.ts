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

/** What the phone keeps of the lock's PIN. */
export interface PinRecord {
  salt: string
  hash: string
  iterations: number
  /** Digits of the PIN. */
  length: number
  /** The account whose lock this is. */
  userId?: number
}

/** The list that the record reader steps through. */
export interface ReaderContext {
  key: string
  type: 'diary' | 'memo'
  ids: (number | string)[]
  index: number
  filters: object
  /** Of the last use, in milliseconds. */
  createdAt: number
}

/** Every key that the app keeps on the phone, so that no two record books take the same one. */
export interface Keys {
  user: User
  /** The home grid as it last came, for a start without a connection. */
  tiles: { userId: User['id']; rows: FeatureRow[] }
  sound: { warnBell?: number | null; warnShake?: number | null }
  /** Calendar events by the record's key that the record itself doesn't name. */
  reminderIds: Record<string, string[]>
  remindSound: { habit?: number; target?: number; calendarReminder?: number }
  themeType: string
  pageColor: string
  modeltips: { updatetips: number }
  app_lock_status: boolean
  /** A text is a PIN that was kept in the clear; the next start replaces it. */
  app_lock_password: PinRecord | string
  /** Seconds away until the lock is due again; -1 asks at a start of the app only. */
  app_lock_delay: number
  widget_last_consumed_deeplink_key: string
  widget_last_opened_page_path: string
  widget_last_opened_page_time: number
  /** The texts of the bowel log's newest record. */
  lastPoopRecord: { id: number; duration: string; time: string }
  listMainScore: unknown
  loveTime: unknown
  loveTimeViewMode: string
  book_view_mode: 'grid' | 'list'
  /** "_" and the user's id, "_" and a name of the editor: what was typed there and hasn't reached the server. */
  [draft: DraftKey]: Draft
  /** The paper of all memos, "#RRGGBB". */
  memo_editor_background: string
  /** The colours of the View tab: a theme's id, and JSON text of the colours by the place of their kind. */
  currentTheme: string
  moduleColors: string
  /** Whose exams the grade book shows; 0 is the user. */
  grade_selected_person_id: number
  grade_selected_person_name: string
  /** The hour and minute of start and end that the next study task is offered. */
  timePlan: { start: number[]; end: number[] }
  /** The last backup or restore of the address book, whoever made it: "3月5日 08:07". */
  lastSyncTime: string
  /** The user has read why the app belongs on an iPhone's home screen. */
  knowsHomeScreen: boolean
  habitGridCols: number
  showRemarksHabitPage: boolean
  memoListViewMode: string
  /** Layout and order of the stored goods. */
  viewMode: 'single' | 'grid'
  spaceOrderType: number
  media_view_mode: 'grid' | 'list'
  /** The event types as a grid (0) or a list (1). */
  markStatus: 0 | 1
  diary_list_content_display: 'all' | 'partial'
  [context: `record_reader_context_${string}`]: ReaderContext
  /** The page of the Matters tab that a widget asked for, and when (milliseconds). */
  widget_target_section: string
  widget_target_section_time: number
}
