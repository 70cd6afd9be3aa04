import { type QueryType, minutesAfter, minutesBetween } from '../../day'
import { round, sum } from '../../decimal'
import { durationText } from '../../duration'
import { type RecordOf, choice, day, decimal, flag, jsonText, mayBeGone, moment, ranged, recordKind, required, text } from '../../fields'
import { slashed } from '../../period'
import { is, readJson } from '../../shape'
import { type PlanItem, TARGETS } from './plans'
import type { Sport } from './types'

const MOST = 9_999_999
interface Timed {
  startTime: string
  endTime: string
  configValue: string
}
const amount = is.optional(is.either(is.number(0, MOST), is.numberText(0, MOST)))
const values = is.object({
  duration: amount,
  distance: amount,
  pace: amount,
  heartRate: amount,
  count: amount,
  sets: amount,
  weight: amount,
  startDate: is.optional(is.day),
  endDate: is.optional(is.day),
  startClock: is.optional(is.clock),
  endClock: is.optional(is.clock),
})

export const sportLog = recordKind('sportLog', {
  planDetailId: mayBeGone(choice('sportPlanDetail', '计划项目')),
  sportId: required(choice('sportType', '运动类型')),
  startTime: required(moment('开始时间')),
  endTime: moment('结束时间'),
  /** What was measured. It also contains the two times. */
  configValue: jsonText(values, '运动数据'),
  /** In kcal. */
  heat: ranged(decimal('热量'), 0, MOST),
  remark: text(50, '备注'),
  status: flag('状态'),
  /** The day that it belongs to. */
  time: { ...day(), stamp: (_, log) => getLogDate(log as unknown as Timed) },
})
export type SportLog = RecordOf<typeof sportLog>
export type ShownLog = SportLog & { sportType: Sport }

/** An item can be done once a day. Another device may have checked it in since this list was read. */
export const DONE_ALREADY = '这项计划当天已打卡'

interface SportCount {
  hours: number
  days: number
  heats: number
  nums: number
  dateGroup: Record<string, SportLog[]>
  /** The check-ins by the id of the sport. */
  typeGroup: Record<string, ShownLog[]>
}

export const valuesOf = ({ configValue }: { configValue: string }) => readJson(values, configValue) ?? {}

export interface Span {
  startDate: string
  startClock: string
  endDate: string
  endClock: string
}

/** A check-in without an end ends when it starts. */
export function spanOf(log: Timed): Span {
  const stored = valuesOf(log)
  const end = log.endTime || log.startTime
  return {
    startDate: stored.startDate || log.startTime.slice(0, 10),
    startClock: stored.startClock || log.startTime.slice(11, 16),
    endDate: stored.endDate || end.slice(0, 10),
    endClock: stored.endClock || end.slice(11, 16),
  }
}

/** Negative if the end is before the start. */
export const spanMinutes = ({ startDate, startClock, endDate, endClock }: Span) =>
  minutesBetween(`${startDate} ${startClock}`, `${endDate} ${endClock}`)

export function endAfter({ startDate, startClock }: Pick<Span, 'startDate' | 'startClock'>, minutes: number) {
  const end = minutesAfter(`${startDate} ${startClock}`, Math.max(0, round(minutes)))
  return { endDate: end.slice(0, 10), endClock: end.slice(11) }
}

/** If it goes on after midnight, all of it belongs to the day on which it started. */
export const getLogDate = (log: Timed) => spanOf(log).startDate
export const logMinutes = (log: Timed) => Number(valuesOf(log).duration) || Math.max(0, spanMinutes(spanOf(log)))

export const totalOf = (logs: readonly SportLog[]) => ({
  count: logs.length,
  minutes: sum(logs.map(logMinutes)),
  heat: sum(logs.map(({ heat }) => heat)),
  days: new Set(logs.map(({ time }) => time)).size,
})

/** The first check-in of a day that completes the item. */
export const logOf = <L extends SportLog>({ id }: PlanItem, logs: readonly L[]) => logs.find(({ planDetailId }) => planDetailId === id)
/** The item as it was done, with the values of the check-in. If the item is now for another sport, its target is left out. */
export const itemDone = (item: PlanItem, log?: ShownLog): PlanItem =>
  !log || log.sportId === item.sportId
    ? item
    : { ...item, sportId: log.sportId, sportType: log.sportType, targetType: 0, targetValue: null }

/** How much of an item's target was done, such as "5公里". */
export function actualText({ targetType }: Pick<PlanItem, 'targetType'>, log: Timed) {
  const { key, unit } = TARGETS[targetType]
  const value = valuesOf(log)[key] ?? ''
  return value === '' ? '已记录' : Number(value) + unit
}

/** "07:00-07:45 · 45分钟", "05/03 23:30-05/04 00:30 · 1小时". */
export function timesText(log: Timed) {
  const { startDate, startClock, endDate, endClock } = spanOf(log)
  const range = startDate === endDate ? `${startClock}-${endClock}` : `${slashed(startDate)} ${startClock}-${slashed(endDate)} ${endClock}`
  const minutes = logMinutes(log)
  return `${range} · ${minutes ? durationText(minutes * 60, 'minutes') : '未填时长'}`
}

declare module '../../kinds' {
  interface Views {
    sportLog: ShownLog
  }
  interface Requests {
    listSportLog: ListRequest<'sportLog'> & { queryTime?: string; queryMonth?: string; from?: string; to?: string }
    countSportLog: { queryTime: string; queryType: QueryType }
  }
  interface Answers {
    countSportLog: SportCount
  }
}
