import { DAY_MINUTES, addDays, minuteLabel, minuteOf } from '../../day'
import {
  type RecordOf,
  belongsTo,
  choice,
  clock,
  code,
  day,
  flag,
  jsonText,
  listed,
  ranged,
  recordKind,
  rowWords,
  text,
  whole,
  worded,
  wordless,
} from '../../fields'
import { REPEAT, type RepeatCodes, nextDay, occursOn, readRepeat, repeatWords } from '../../repeat'
import { type Shaped, is, readJson } from '../../shape'
import { type Since, changedFrom, versionOn } from '../../versions'

/** A part of a schedule. `status` is 1 if it is ticked. Older parts have no id. */
const part = is.object({ id: is.optional(is.text()), name: is.text(), status: is.optional(is.whole(0, 1)) })
export type Part = Shaped<typeof part>
const parts = is.list(part)
const subInfo = worded(jsonText(parts, '子任务'), rowWords('name'))

/** If the start moves, so does the end. So these three always change together. */
const TIMES = ['startTime', 'endTime', 'duration'] as const

const scheduleCodes: RepeatCodes = {
  codes: { 0: 'once', 1: 'day', 2: 'week', 3: 'month', 4: 'interval' },
  sunday: 1,
  interval: 'between',
}

/** A block of time on the day's timeline, which may repeat. */
export const schedule = recordKind(
  'schedule',
  {
    name: text(2000, '名称'),
    color: text(20, '颜色', '#9BB59D'),
    icon: { ...choice('icon', '图标'), empty: 220 },
    startTime: clock('开始时间'),
    /** Follows from the start and the length. */
    endTime: clock('结束时间'),
    /** In minutes. */
    duration: ranged(whole('时长', 15), 0, DAY_MINUTES),
    /** The names of its parts. What was ticked is in the log of the day. */
    subInfo,
    /** The paths are joined by commas. */
    images: listed(wordless(text(4000, '图片'))),
    repeatType: worded(code([0, 1, 2, 3, 4], '重复方式'), repeatWords(scheduleCodes)),
    /** The details of the repeat code: weekdays from 1 for Sunday, days of the month, or the number of days in between. */
    repeatTime: wordless(text(200, '重复规则')),
    startDate: day('开始日期'),
    /** "" means that it never ends. */
    endDate: day('结束日期'),
    /** The day for which it was last saved. */
    time: day(),
    /** The ids of the reminder's calendar events, joined by commas. */
    eventIds: text(200_000, '日历事件'),
  },
  { together: [REPEAT, TIMES] },
)

/** What was done on one day. */
export const scheduleLog = recordKind('scheduleLog', {
  scheduleId: belongsTo('schedule', '日程'),
  time: day(),
  /** 1 means that it is done. */
  status: flag('状态'),
  /** The parts with their ticks. */
  subInfo,
})

type Row = RecordOf<typeof schedule>
export type ScheduleLog = RecordOf<typeof scheduleLog>

/** What can differ on a single day. */
const SHOWN = ['name', 'color', 'icon', 'startTime', 'endTime', 'duration', 'subInfo', 'images'] as const
export const RULE = [...REPEAT, 'startDate', 'endDate'] as const
const ALL = [...SHOWN, ...RULE]
/** The fields that can change independently. */
const FREE = ['name', 'color', 'icon', 'startTime', 'subInfo', 'images', 'startDate', 'endDate'] as const
type Shown = Pick<Row, (typeof SHOWN)[number]>
/** How a schedule is, or was for some time. */
export type Version = Shown & Pick<Row, (typeof RULE)[number]>

/**
 * How the days differ from the current schedule. A schedule keeps its id through all changes, so its logs and reminders stay
 * valid.
 */
export interface History {
  /** The days on which it was deleted. */
  removed?: string[]
  /** All versions. The last one is the current schedule. */
  versions?: Since<Version>[]
  /** The days that were changed individually. */
  days?: Record<string, Shown>
}
export type Planned = Version & { history?: History | null }

export type Schedule = Row & {
  history?: History | null
  iconUrl?: string
  /** Other programs write these. They are shown if they are there. */
  remark?: string
  warnTime?: string
}
export type DaySchedule = Schedule & { scheduleLog: ScheduleLog | null }

export interface ScheduleCount {
  id: number
  name: string
  iconUrl: string
  color: string
  /** The status of a day, or null if the schedule isn't due. For a month, the number of days on which it was done. */
  countMap: Record<string, number | null>
}

export const scheduleRepeat = ({ repeatType, repeatTime }: Pick<Row, 'repeatType' | 'repeatTime'>) =>
  readRepeat(scheduleCodes, repeatType, repeatTime)

const pick = <K extends string, V extends { [N in K]?: unknown }>(values: V, names: readonly K[]) =>
  Object.fromEntries(names.filter((name) => name in values).map((name) => [name, values[name]])) as Pick<V, K>

function historyOf({ removed = [], versions = [], days = {} }: History): History | null {
  const history = {
    ...(removed.length && { removed }),
    ...(versions.length > 1 && { versions }),
    ...(Object.keys(days).length && { days }),
  }
  return Object.keys(history).length ? history : null
}
/** All versions of a schedule. If it never changed, there is one. */
export const versionsOf = (plan: Planned): Since<Version>[] => plan.history?.versions ?? [{ ...pick(plan, ALL), from: '' }]

/**
 * The schedule as it is on the day. Undefined if it isn't due. If it was done on that day, it stays there whatever the rule says
 * now.
 */
export function occurrenceOn(plan: Planned, day: string, isDone = false): Version | undefined {
  const { removed, versions, days } = plan.history ?? {}
  if (removed?.includes(day)) return undefined
  const version = versions ? versionOn(versions, day) : plan
  if (!isDone && !occursOn(scheduleRepeat(version), day, version.startDate, version.endDate)) return undefined
  return { ...pick(version, ALL), ...days?.[day] }
}

const NO_END = '9999-12-31'
/** The first and the last day on which it can be due. */
export function spanOf(plan: Planned): { firstDay: string; lastDay: string } {
  const versions = versionsOf(plan)
  const { from, repeatType, startDate, endDate } = versions.at(-1)!
  const end = repeatType === 0 ? startDate : endDate || NO_END
  const before = from && addDays(from, -1)
  return { firstDay: versions[0]!.startDate, lastDay: end > before ? end : before }
}

/** The first day from `day` on that has the schedule. */
export const nextOccurrence = (plan: Planned, day: string) => {
  const { firstDay, lastDay } = spanOf(plan)
  return nextDay(day > firstDay ? day : firstDay, (day) => !!occurrenceOn(plan, day), lastDay)
}
const occursAtAll = (plan: Planned) => !!nextOccurrence(plan, '')

/** Gives a schedule these versions. It shows the newest one, but starts when the first one starts. */
const withVersions = (plan: Planned, versions: Since<Version>[], history: History): Planned => ({
  ...plan,
  ...pick(versions.at(-1)!, ALL),
  startDate: versions[0]!.startDate,
  history: historyOf({ ...history, versions }),
})

/**
 * The version of the schedule that applies on that day, without the changes for this single day. It keeps its start and its end.
 */
export const asItIs = <P extends Planned>(plan: P, day: string): P => ({
  ...plan,
  ...pick(versionOn(versionsOf(plan), day), [...SHOWN, ...REPEAT]),
})
/** What the editor shows if it is opened for that day. */
export const seenOn = (plan: Planned, day: string): Version => ({ ...pick(asItIs(plan, day), ALL), ...plan.history?.days?.[day] })

const lengthOf = ({ startTime, endTime }: Shown) => minuteOf(endTime) - minuteOf(startTime)
const LAST_MINUTE = minuteOf('23:59')

/** A change to a schedule. It holds what differs from the day on which the user saw it, or everything. */
export type Edit = Partial<Version>
export const editIn = (values: object): Edit => pick(values as Version, ALL)

/**
 * Returns a function that makes the same change on other days. They only get the changed values and keep the rest. For example, a
 * later start doesn't shorten a longer day, and a new length doesn't move an evening to another time.
 */
function changeOf(seen: Version, edit: Edit) {
  const said = { ...seen, ...pick(edit, ALL) }
  const ruleOf = (version: Version) => JSON.stringify(scheduleRepeat(version))
  const isOtherRule = ruleOf(said) !== ruleOf(seen)
  const length = edit.duration ?? lengthOf(edit.endTime ? said : seen)
  const isOtherLength = length !== lengthOf(seen)
  const names = FREE.filter((name) => said[name] !== seen[name])
  const changed = pick(said, isOtherRule ? [...names, ...REPEAT] : names)
  return <V extends Version>(own: V): V => {
    const next = { ...own, ...changed }
    if (next.startTime === own.startTime && !isOtherLength) return next
    const start = minuteOf(next.startTime)
    const end = Math.min(start + (isOtherLength ? length : lengthOf(own)), LAST_MINUTE)
    return { ...next, endTime: `${minuteLabel(end)}:00`, duration: Math.max(0, end - start) }
  }
}

/** The message if the schedule isn't due on that single day any more. */
export const DAY_GONE = '这一天已没有该日程'

/** The days that a change is meant for. */
export type Scope = 'one' | 'future' | 'all'

/**
 * The schedule after `values` were changed on a day: for that day only, from that day on, or for all days. The other versions and
 * the single days also get what was changed. Undefined if there is no such day.
 */
export function changed(plan: Planned, scope: Scope, day: string, values: Edit): Planned | undefined {
  const { removed, days = {} } = plan.history ?? {}
  if (scope === 'one') {
    const shown = occurrenceOn(plan, day)
    if (!shown) return undefined
    // It doesn't repeat, so there are no other days.
    if (plan.repeatType === 0) return changed(plan, 'all', day, pick(values, SHOWN))
    const single = pick(changeOf(shown, values)(shown), SHOWN)
    // The editor's record has the values of its day, which may not become those of the series.
    return withVersions(plan, versionsOf(plan), { removed, days: { ...days, [day]: single } })
  }
  const seen = seenOn(plan, day)
  const change = changeOf(seen, values)
  const next = change(seen)
  const isOnce = next.repeatType === 0
  // A single day or an interval can't be split into earlier and later days. From the first day on, "later" means all days.
  const isSplit = scope === 'future' && !isOnce && next.repeatType !== 4 && day > plan.startDate
  const from = isSplit ? day : ''
  const versions = isOnce ? [{ ...next, from }] : changedFrom<Since<Version>>(versionsOf(plan), from, change)
  const changedDays = { ...days }
  for (const single of Object.keys(days).filter((single) => single >= from))
    changedDays[single] = pick(change({ ...seen, ...days[single] }), SHOWN)
  const after = withVersions(plan, versions, { removed, days: changedDays })
  if (occursAtAll(after)) return after
  // What was just saved has to be visible, even on a day that was deleted before.
  return withVersions(plan, versions, { removed: removed?.filter((gone) => gone < from), days: changedDays })
}

/** Removes a day from the schedule, or that day and all later ones. Undefined if nothing is left. */
export function without(plan: Planned, day: string, andLater = false): Planned | undefined {
  const left = andLater ? endedBefore(plan, day) : withoutDay(plan, day)
  return left && occursAtAll(left) ? left : undefined
}

function withoutDay(plan: Planned, day: string): Planned {
  const { removed = [], days = {} } = plan.history ?? {}
  const { [day]: _, ...others } = days
  return { ...plan, history: historyOf({ ...plan.history, removed: [...new Set([...removed, day])].sort(), days: others }) }
}

function endedBefore(plan: Planned, day: string): Planned | undefined {
  const { removed = [], days = {} } = plan.history ?? {}
  const versions = versionsOf(plan).filter(({ from }) => from < day)
  let end = addDays(day, -1)
  // A version that would only have started later has still ended the one before it.
  while (versions.length && versions.at(-1)!.startDate > end) end = addDays(versions.pop()!.from || end, -1)
  const last = versions.pop()
  if (!last) return undefined
  const endDate = last.endDate && last.endDate < end ? last.endDate : end
  return withVersions(plan, [...versions, { ...last, endDate }], {
    removed: removed.filter((gone) => gone < day),
    days: Object.fromEntries(Object.entries(days).filter(([single]) => single < day)),
  })
}

export function readParts(subInfo: unknown): Part[] {
  if (Array.isArray(subInfo)) return subInfo
  if (!subInfo) return []
  const read = readJson(parts, String(subInfo))
  if (!read) console.warn('[timeline] invalid subInfo:', subInfo)
  return read ?? []
}

type Ticked = Pick<DaySchedule, 'subInfo'> & { scheduleLog?: Pick<ScheduleLog, 'subInfo'> | null }
/**
 * The parts on a day, with the schedule's names and the day's ticks. A tick belongs to a name. If the part was renamed, the tick
 * stays with its id, or in its position if it has none.
 */
export function partsOn({ subInfo, scheduleLog }: Ticked): Part[] {
  const planned = readParts(subInfo)
  const unclaimed: (Part | undefined)[] = [...readParts(scheduleLog?.subInfo)]
  const named = planned.map(({ name }) => {
    const place = unclaimed.findIndex((part) => part?.name === name)
    return place < 0 ? undefined : unclaimed.splice(place, 1, undefined)[0]
  })
  return planned.map((part, i) => {
    const ticked = named[i] ?? (part.id ? unclaimed.find((left) => left?.id === part.id) : unclaimed[i])
    return ticked ? { ...part, status: ticked.status } : part
  })
}
export const withTick = (item: Ticked, place: number, status: 0 | 1) =>
  JSON.stringify(partsOn(item).map((part, i) => (i === place ? { ...part, status } : part)))

/** "07:30". */
export const hourOf = (time: string | null | undefined) => (time ?? '').slice(0, 5)

declare module '../../kinds' {
  interface Views {
    schedule: Schedule
  }
  interface Requests {
    appChangeSchedule: Save<'scheduleLog'>
    deleteSchedule: { type: 0 | 1 | 2; scheduleId: number; time?: string; id?: number }
    getScheduleAppDetail: { id: Id | undefined; time?: string }
  }
  interface Answers {
    appChangeSchedule: number
    appScheduleCount: ScheduleCount[]
    /** The ids of the copies. */
    copyScheduleCopy: number[]
    getScheduleAppAll: Schedule[]
    listSchedule: DaySchedule[]
  }
}
