import { addDays, daysBetween } from '../day'
import { type RecordOf, code, day, decimal, fitting, flag, ranged, record, required, text, whole } from '../fields'

export const PERIOD_DAYS = { min: 2, max: 10 }
export const CYCLE_DAYS = { min: 7, max: 90 }
export const INTIMACIES = ['无措施', '避孕套', '避孕药', '其他']
const RATINGS = [0, 1, 2, 3, 4, 5]

/** An account's one row of settings. */
export const menstrual = record('menstrual', {
  days: required(ranged(whole('经期长度'), PERIOD_DAYS.min, PERIOD_DAYS.max)),
  intervalDays: required(ranged(whole('周期长度'), CYCLE_DAYS.min, CYCLE_DAYS.max)),
  /** The start of a period from before anything was recorded. */
  lastDay: day('上次经期'),
})
type CycleSettings = Pick<RecordOf<typeof menstrual>, 'days' | 'intervalDays' | 'lastDay'>

export const menstrualRecords = record('menstrualRecords', {
  time: required(day()),
  /** The period came. */
  isMenstrual: flag(),
  /** The period ended. */
  goMenstrual: flag(),
  aiai: fitting(text(10, '爱爱'), (name) => INTIMACIES.includes(name)),
  /** In °C; 0 is none as well. */
  temperature: ranged(decimal('体温'), 0, 45),
  pain: code(RATINGS, '痛经'),
  flowRate: code(RATINGS, '流量'),
  remark: text(100, '心情记录'),
})
type DayRecord = RecordOf<typeof menstrualRecords>
export type CycleDay = Pick<DayRecord, keyof typeof menstrualRecords.fields>

/** Computed: it keeps no rows. */
export const menstrualForecast = record('menstrualForecast', {})
export const [SAFE, PREDICTED, FERTILE, OVULATION] = [0, 1, 2, 3] as const
export interface Forecast {
  time: string
  /** Null where nothing is known. */
  type: 0 | 1 | 2 | 3 | null
  menstrualRecords: CycleDay | null
}

/** A recorded period, both days included. */
export interface Span {
  startTime: string
  endTime: string
}
interface Bleeding extends Span {
  /** It came again soon after its end: the same period, and no start of another. */
  isAgain?: boolean
}

/** So many days after a period's last day, a mark still belongs to it. */
const LINGERS = 5
/** A recorded start replaces the one that the first setup names, when it lies so near. */
const NEAR = 14
/** Ovulation comes so many days before the next period. */
const LUTEAL_DAYS = 14

export const bareDay = (time: string): CycleDay => ({
  time,
  isMenstrual: 0,
  goMenstrual: 0,
  aiai: '',
  temperature: null,
  pain: 0,
  flowRate: 0,
  remark: '',
})

type Mark = Pick<CycleDay, 'time' | 'isMenstrual' | 'goMenstrual'>

/**
 * The periods that the marked days tell, oldest first as they are. Each lasts the usual `days`, less where its end is
 * marked, and more where a later day is. Nothing but the marks counts: the order in which they were made doesn't.
 */
export function spansOf(marks: readonly Mark[], days: number, today: string): Bleeding[] {
  const spans: Bleeding[] = []
  let isEnded = false
  for (const { time, isMenstrual, goMenstrual } of marks) {
    if (time > today) break
    const last = spans.at(-1)
    if (!last || daysBetween(last.endTime, time) > LINGERS) {
      if (!isMenstrual) continue
      const usualEnd = addDays(time, days - 1)
      spans.push({ startTime: time, endTime: usualEnd < today ? usualEnd : today })
      isEnded = false
      continue
    }
    if (isMenstrual && time > last.endTime) {
      if (isEnded && daysBetween(last.endTime, time) > 1) spans.push({ startTime: time, endTime: time, isAgain: true })
      else last.endTime = time
    }
    if (goMenstrual && !isEnded) {
      last.endTime = time
      isEnded = true
    }
  }
  return spans
}

export const isInSpan = (spans: readonly Span[], day: string) => spans.some(({ startTime, endTime }) => startTime <= day && day <= endTime)

/** Whether a day offers to mark the end. One that is part of a period by its own mark alone offers to take that back. */
export const offersEnd = (marks: readonly Mark[], days: number, today: string, day: string) =>
  isInSpan(
    spansOf(
      marks.map((mark) => (mark.time === day ? { ...mark, isMenstrual: 0 } : mark)),
      days,
      today,
    ),
    day,
  )

/** The first days of all known periods, in order. A recorded start near `lastDay` is the same period, and replaces it. */
export function startsOf(spans: readonly Bleeding[], { lastDay, intervalDays }: CycleSettings): string[] {
  const starts = spans.flatMap(({ startTime, isAgain }) => (isAgain ? [] : startTime))
  const isNear = (start: string) => Math.abs(daysBetween(start, lastDay)) <= Math.min(NEAR, intervalDays / 2)
  return !lastDay || starts.some(isNear) ? starts : [...starts, lastDay].sort()
}

/** Cycles repeat from the latest start on; one that came early cuts the cycle before it short. */
export function forecastOn(day: string, starts: readonly string[], { days, intervalDays }: CycleSettings): Forecast['type'] {
  const place = starts.findLastIndex((start) => start <= day)
  if (place < 0) return null
  const gone = daysBetween(starts[place]!, day) % intervalDays
  if (gone < days) return PREDICTED
  const next = starts[place + 1]
  const left = Math.min(intervalDays - gone, next ? daysBetween(day, next) : Infinity)
  const sinceOvulation = LUTEAL_DAYS - left
  return sinceOvulation === 0 ? OVULATION : sinceOvulation >= -5 && sinceOvulation <= 4 ? FERTILE : SAFE
}

/** A cycle without its period and the ten days around ovulation. */
export const safeDays = (days: number, intervalDays: number) => Math.max(0, intervalDays - days - 10)

export const temperatureBand = (degrees: number) => (degrees < 36.3 ? 'low' : degrees > 37.2 ? 'high' : 'normal')

/** Of a typed temperature; nothing typed is none. */
export const temperatureComplaint = (typed: string) => (Number(typed) === 0 || (+typed >= 30 && +typed <= 45) ? '' : '体温应在30到45℃之间')

declare module '../kinds' {
  interface Kinds {
    menstrual: RecordOf<typeof menstrual>
    menstrualRecords: DayRecord
  }
  interface Requests {
    detailMenstrualRecords: { day: string; userId?: Id }
  }
  interface Answers {
    /** `goMenstrual` 1: the day offers to mark a period's end in place of its start. */
    detailMenstrualRecords: { goMenstrual: 0 | 1; menstrualRecord: CycleDay | null }
    listMenstrualForecast: Forecast[]
    listMenstrualRecordsCountList: Span[]
  }
}
