import { DAY_MINUTES, daysBetween } from '../../day'
import { day, fitting, moment, recordKind, required, sign, text, wordless } from '../../fields'
import { groupBy } from '../../group'
import type { Id } from '../../kinds'

/** What time can be spent on, in the order in which the activities are offered. `time` is a class of the user's own. */
export const ACTIVITY_KINDS = ['habit', 'target', 'matter', 'timeline', 'time'] as const
export type ActivityKind = (typeof ACTIVITY_KINDS)[number]
export type ItemType = ActivityKind | 'plan'

/** For matters, and whatever else has no picture of its own. */
export const MATTER_PICTURE = '/profile/upload/2024/08/04/013_我的日程_20240804201746A058.png'

export const NAME_MOST = 100
export const REMARK_MOST = 100

/** A stretch of time and what it was spent on. It outlives its activity, so `itemId` may name nothing. */
export const time = recordKind(
  'time',
  {
    name: required(text(NAME_MOST, '活动名称'), '请选择活动'),
    itemId: sign('活动'),
    itemType: required(wordless(fitting(text(10, '活动类型'), (kind) => ACTIVITY_KINDS.some((known) => known === kind)))),
    /** The day of the start. */
    time: day(),
    startTime: required(moment('开始时间')),
    endTime: required(moment('结束时间')),
    remark: text(REMARK_MOST, '备注'),
  },
  {
    together: [
      ['name', 'itemId', 'itemType'],
      ['time', 'startTime', 'endTime'],
    ],
  },
)

export interface Times {
  startTime: string
  endTime: string
}

/** What the day's list holds: a time record, or the log of a study task (`itemType` "plan"). */
export interface TimeEntry extends Times {
  /** Of a study log "plan-" and the log's id, so that it equals no record's. */
  id: Id
  /** What its activity is called now, or was called last. */
  name: string
  itemId: number | null
  itemType: ItemType
  time: string
  remark: string
  /** Its class, habit, target or schedule as that stands now; `icon` is an id of the picture catalogue. */
  type?: { id?: number; name: string; icon?: number; iconUrl?: string; background?: string }
  /** Its matter's. */
  title?: string

  /* Of study logs only. */
  itemLogId?: number
  planId?: number
  planDetail?: { id?: number; planId?: number; category?: number; name?: string; typeName?: string; color?: string; remark?: string }
  typeName?: string
  typeColour?: string
  /** Minutes. */
  duration?: number
  revision?: number
}

export interface TimeCount {
  /** Minutes of the day that was asked for; schedules count in `total` alone. */
  data: Record<'total' | Exclude<ItemType, 'timeline'>, number>
  /** Minutes of the period by name; `type` is the JSON text of `{ icon }`. */
  detail: Record<string, { type: string; duration: number }>
  /** Minutes of the period for which anything is recorded. */
  recorded: number
}

/** Seconds on the wall clock from the day's beginning to a moment, which may lie on any day. */
const secondsInto = (day: string, moment: string) =>
  daysBetween(day, moment) * 86_400 + +moment.slice(11, 13) * 3600 + +moment.slice(14, 16) * 60 + +moment.slice(17, 19)

export const secondsBetween = (from: string, to: string) => secondsInto(from, to) - secondsInto(from, from)

/** Minutes from the first day's beginning. */
interface Stretch {
  startMinute: number
  endMinute: number
  duration: number
}
const stretch = (startMinute: number, endMinute: number): Stretch => ({ startMinute, endMinute, duration: endMinute - startMinute })

type Logged = Times & { duration?: number }

/**
 * The part of a record that falls on these days. Day page and statistics both cut here, and so agree to the minute.
 * A record with a `duration` of its own had pauses: that is what counts, shared evenly among its parts.
 */
export function partWithin({ startTime, endTime, duration }: Logged, from: string, to = from): Stretch | undefined {
  const start = Math.max(0, secondsInto(from, startTime))
  const end = Math.min((daysBetween(from, to) + 1) * 86_400, secondsInto(from, endTime))
  if (end <= start) return undefined
  const part = stretch(Math.floor(start / 60), Math.floor(end / 60))
  if (duration === undefined) return part
  const minutesUntil = (second: number) =>
    Math.round((duration * (second - secondsInto(from, startTime))) / secondsBetween(startTime, endTime))
  return { ...part, duration: minutesUntil(end) - minutesUntil(start) }
}

/** These parts of all records, in order. */
export function segmentsOf<E extends Logged>(entries: readonly E[], from: string, to = from): (Stretch & { entry: E })[] {
  const parts = entries.flatMap((entry) => {
    const part = partWithin(entry, from, to)
    return part ? [{ ...part, entry }] : []
  })
  return parts.sort((a, b) => a.startMinute - b.startMinute)
}

/** The minutes of these days for which anything is recorded: what ran at the same time covers them once. */
export function minutesCovered(entries: readonly Logged[], from: string, to = from): number {
  let covered = 0
  let until = 0
  for (const { startMinute, endMinute, duration } of segmentsOf(entries, from, to)) {
    const added = Math.max(0, endMinute - Math.max(startMinute, until))
    covered += Math.min(added, duration)
    until = Math.max(until, endMinute)
  }
  return covered
}

interface Segment extends Stretch {
  entry: TimeEntry
}
/** Without an entry, a stretch that nothing was recorded for. */
type DayItem = Stretch & { entry?: TimeEntry }

export const isCrossDay = ({ startTime, endTime }: Times) => startTime.slice(0, 10) !== endTime.slice(0, 10)

export function withGaps(segments: readonly Segment[]): DayItem[] {
  const items: DayItem[] = []
  let cursor = 0
  for (const segment of segments) {
    if (segment.startMinute > cursor) items.push(stretch(cursor, segment.startMinute))
    items.push(segment)
    cursor = Math.max(cursor, segment.endMinute)
  }
  return cursor < DAY_MINUTES ? [...items, stretch(cursor, DAY_MINUTES)] : items
}

/** So much of a block stays uncovered, to be tapped. */
const LEAST_BLOCK_MINUTES = 10

/** Records that ran at the same time stand side by side: each in its `lane` of so many `lanes`. */
export function inLanes(segments: readonly Segment[]) {
  const placed: (Segment & { lane: number; lanes: number })[] = []
  let first = 0
  let ends: number[] = []
  for (const segment of segments) {
    const isFree = (end: number) => end <= segment.startMinute
    if (ends.every(isFree)) [first, ends] = [placed.length, []]
    const lane = ends.some(isFree) ? ends.findIndex(isFree) : ends.length
    ends[lane] = Math.max(segment.endMinute, segment.startMinute + LEAST_BLOCK_MINUTES)
    placed.push({ ...segment, lane, lanes: 1 })
    for (const one of placed.slice(first)) one.lanes = ends.length
  }
  return placed
}

export const byPartOfDay = (items: readonly DayItem[]) =>
  groupBy(items, ({ startMinute }) => ['凌晨', '上午', '下午', '晚上'][Math.floor(startMinute / 360)]!)

/** What the study timer takes to edit a study log, or why it can't. */
export function studyEdit(entry: TimeEntry) {
  const { itemLogId, planDetail: task = {}, startTime, endTime, duration, remark, time, revision } = entry
  if (!itemLogId) return '该记录未关联学习日志，无法编辑'
  const item = {
    ...task,
    id: task.id || entry.itemId,
    planId: task.planId || entry.planId,
    category: task.category ?? 0,
    name: task.name || entry.name || '学习任务',
    typeName: task.typeName || entry.typeName || entry.type?.name || '',
    color: task.color || task.remark || entry.typeColour || entry.type?.background || '#8B89A9',
  }
  return item.id ? { item, log: { id: itemLogId, revision, startTime, endTime, duration, remark, time } } : '缺少学习任务信息'
}

declare module '../../kinds' {
  interface Requests {
    /** The entries that begin on `queryDay`; with `untilDay`, all that have a part on the days from one to the other. */
    listTimeList: { userId?: Id; queryDay: string; untilDay?: string }
    listTimeAppCount: { userId?: Id; queryDay: string; queryType?: number }
  }
  interface Answers {
    listTimeList: TimeEntry[]
    listTimeAppCount: TimeCount
    listTypeTimeList: (Kinds['type'] & { iconUrl: string })[]
  }
}
