import { saturdayOf } from '../../day'
import { recordKind } from '../../fields'
import { type Period, periodName } from '../../period'
import type { MemorialDay } from '../countdownDay/event'
import type { DayHabit, HabitLog } from '../habit'
import type { Matter } from '../tarbar/matter'
import type { DaySchedule } from '../tarbar/schedule'
import type { Target } from '../target'

/** The View tab stores nothing itself. Its days come from five other books. */
export const userView = recordKind('userView', {})

/** A month has each habit about thirty times, so only the fields that the tab uses are sent. */
interface ViewHabit extends Omit<
  DayHabit,
  'createTime' | 'updateTime' | 'revision' | 'remark' | 'warnTime' | 'type' | 'eventIds' | 'status' | 'versions' | 'habitLogs'
> {
  habitLogs: Pick<HabitLog, 'id' | 'time' | 'createTime' | 'remark'>[]
}

/** The record in `item`, for each kind of entry. */
export interface Items {
  habit: ViewHabit
  target: Omit<Target, 'progress' | 'startDate' | 'endDate' | 'versions'>
  matter: Matter
  schedule: Omit<DaySchedule, 'eventIds'>
  event: Omit<MemorialDay, 'versions'>
}
export type EntryType = keyof Items

/** The name of each kind, which is also the label of its switch. */
export const KIND_NAMES: Record<EntryType, string> = {
  habit: '习惯',
  target: '目标',
  schedule: '时间线',
  matter: '四象限',
  event: '纪念日',
}
export const ENTRY_TYPES = Object.keys(KIND_NAMES) as EntryType[]

/** A record on one day. */
export interface ViewEntry {
  /** The id of the day's latest check-in or step, or of its mark. For a schedule, the log is in `item`. */
  id: number | ''
  type: EntryType
  name: string
  /** 1 means that it is done. A habit is only done if it has reached the day's goal. */
  status: 0 | 1
  time: string
  /** The record as JSON text. */
  item: string
}

/** An entry with its record read from the JSON text. */
export type Entry<T extends EntryType = EntryType> = { [K in T]: ViewEntry & { type: K; record: Items[K] } }[T]

export const readEntry = (entry: ViewEntry) => ({ ...entry, record: JSON.parse(entry.item) }) as Entry
export const keyOf = ({ type, record, time }: Entry) => `${type} ${record.id} ${time}`

/** How many are done, such as "2/5". */
export const tally = (entries: readonly Pick<Entry, 'status'>[]) => `${entries.filter(({ status }) => status).length}/${entries.length}`

/** The progress of a habit that needs several check-ins a day. */
export function stepsOf(entry: Entry) {
  if (entry.type !== 'habit' || entry.record.repeatNum < 2) return undefined
  const count = entry.record.habitLogs.length
  return { count, text: `${count}/${entry.record.repeatNum}` }
}

/** "6/3", "6月第2周", "6月". If the week or month is in another year, the year is added. */
export function viewTitle({ queryType, day }: Period, today: string): string {
  if (!queryType) return `${+day.slice(5, 7)}/${+day.slice(8)}`
  const year = (queryType === 1 ? saturdayOf(day) : day).slice(0, 4)
  return `${year === today.slice(0, 4) ? '' : `${year}年`}${periodName({ queryType, day })}`
}

declare module '../../kinds' {
  interface Requests {
    /** `type` 1 is the day of `time`, 2 its week, 3 its month. */
    listUserView: { userId?: Id; type: number; time: string }
  }
  interface Answers {
    /** Every day of the period, in order. */
    listUserView: Record<string, ViewEntry[]>
  }
}
