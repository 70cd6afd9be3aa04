import { DAY_MINUTES, daysBetween } from '../../day'
import { day, fitting, moment, recordKind, required, sign, text, wordless } from '../../fields'
import { groupBy } from '../../group'
import type { Id } from '../../kinds'

/** What the user can spend time on, in the order in which it is offered. `time` is one of the user's own categories. */
export const ACTIVITY_KINDS = ['habit', 'target', 'matter', 'timeline', 'time'] as const
export type ActivityKind = (typeof ACTIVITY_KINDS)[number]
export type ItemType = ActivityKind | 'plan'

/** The picture for matters and for whatever has none of its own. */
export const MATTER_PICTURE = '/profile/upload/2024/08/04/013_我的日程_20240804201746A058.png'

export const NAME_MOST = 100
export const REMARK_MOST = 100

/** A stretch of time, and what it was spent on. It is kept if the activity is deleted, so `itemId` may refer to nothing. */
export const time = recordKind(
  'time',
  {
    name: required(text(NAME_MOST, '活动名称'), '请选择活动'),
    itemId: sign('活动'),
    itemType: required(wordless(fitting(text(10, '活动类型'), (kind) => ACTIVITY_KINDS.some((known) => known === kind)))),
    /** The day on which it starts. */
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

/** An entry in the list of a day. It is a time record, or the log of a study task (`itemType` "plan"). */
export interface TimeEntry extends Times {
  /** For a study log this is "plan-" and the id of the log, so that it differs from the id of every record. */
  id: Id
  /** The current or last name of its activity. */
  name: string
  itemId: number | null
  itemType: ItemType
  time: string
  remark: string
  /** Its category, habit, target or schedule as it is now. `icon` is an id of the picture catalogue. */
  type?: { id?: number; name: string; icon?: number; iconUrl?: string; background?: string }
  /** The title of its matter. */
  title?: string

  /* Only study logs have these. */
  itemLogId?: number
  planId?: number
  planDetail?: { id?: number; planId?: number; category?: number; name?: string; typeName?: string; color?: string; remark?: string }
  typeName?: string
  typeColour?: string
  /** In minutes. */
  duration?: number
  revision?: number
}

export interface TimeCount {
  /** The minutes of the requested day. Schedules are only part of `total`. */
  data: Record<'total' | Exclude<ItemType, 'timeline'>, number>
  /** The minutes of the period by name. `type` is the JSON text of `{ icon }`. */
  detail: Record<string, { type: string; duration: number }>
  /** How many minutes of the period have a record. */
  recorded: number
}

/** The seconds on the clock from the beginning of the day to a moment, which may be on another day. */
const secondsInto = (day: string, moment: string) =>
  daysBetween(day, moment) * 86_400 + +moment.slice(11, 13) * 3600 + +moment.slice(14, 16) * 60 + +moment.slice(17, 19)

export const secondsBetween = (from: string, to: string) => secondsInto(from, to) - secondsInto(from, from)

/** In minutes since the beginning of the first day. */
export interface Stretch {
  startMinute: number
  endMinute: number
  duration: number
}
const stretch = (startMinute: number, endMinute: number): Stretch => ({ startMinute, endMinute, duration: endMinute - startMinute })

type Logged = Times & { duration?: number }

/**
 * The part of a record that is on these days. The day's page and the statistics both use this, so they always agree. If a record
 * has its own `duration`, it was paused. That duration is then divided evenly among its parts.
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

/** The parts of all records on these days, in order. */
export function segmentsOf<E extends Logged>(entries: readonly E[], from: string, to = from): (Stretch & { entry: E })[] {
  const parts = entries.flatMap((entry) => {
    const part = partWithin(entry, from, to)
    return part ? [{ ...part, entry }] : []
  })
  return parts.sort((a, b) => a.startMinute - b.startMinute)
}

/** How many minutes of these days have a record. Minutes with several records are counted once. */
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
/** If there is no `entry`, nothing was recorded during this time. */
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

/** At least this much of a block stays visible, so that its name can be read. */
const LEAST_BLOCK_MINUTES = 20

/** Puts records that overlap side by side. Each one gets a `lane`, and `lanes` is how many there are. */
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

/** What the study timer needs to edit a study log, or the reason why it can't. */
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
    /** Returns the entries that start on `queryDay`. With `untilDay`, returns all that have a part between the two days. */
    listTimeList: { userId?: Id; queryDay: string; untilDay?: string }
    listTimeAppCount: { userId?: Id; queryDay: string; queryType?: number }
  }
  interface Answers {
    listTimeList: TimeEntry[]
    listTimeAppCount: TimeCount
    listTypeTimeList: (Kinds['type'] & { iconUrl: string })[]
  }
}
