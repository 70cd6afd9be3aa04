import { addDays, daysBetween } from '../day'
import { type RecordOf, code, day, decimal, fitting, flag, ranged, recordKind, required, text, versions, whole, worded } from '../fields'
import { versionOn } from '../versions'

export const PERIOD_DAYS = { min: 2, max: 10 }
export const CYCLE_DAYS = { min: 7, max: 90 }
export const INTIMACIES = ['无措施', '避孕套', '避孕药', '其他']
const RATINGS = [0, 1, 2, 3, 4, 5]

const lengths = {
  days: required(ranged(whole('经期长度'), PERIOD_DAYS.min, PERIOD_DAYS.max)),
  intervalDays: required(ranged(whole('周期长度'), CYCLE_DAYS.min, CYCLE_DAYS.max)),
}

/** An account's one row of settings. */
export const menstrual = recordKind('menstrual', {
  ...lengths,
  versions: versions(lengths),
  /** The start of a period from before anything was recorded. */
  lastDay: day('上次经期'),
})
type CycleSettings = Pick<RecordOf<typeof menstrual>, 'days' | 'intervalDays' | 'lastDay' | 'versions'>
type Lengths = CycleSettings['versions']

export const menstrualRecords = recordKind('menstrualRecords', {
  time: required(day()),
  /** The period came. */
  isMenstrual: flag('月经来了'),
  /** The period ended. */
  goMenstrual: flag('月经走了'),
  aiai: fitting(text(10, '爱爱'), (name) => INTIMACIES.includes(name)),
  /** In °C; 0 is none as well. */
  temperature: ranged(decimal('体温'), 0, 45),
  pain: worded(code(RATINGS, '痛经'), String),
  flowRate: worded(code(RATINGS, '流量'), String),
  remark: text(100, '心情记录'),
})
/** One that was never written has the id 0. */
export type CycleDay = Pick<RecordOf<typeof menstrualRecords>, 'id' | 'revision' | keyof typeof menstrualRecords.fields>

/** Computed: it keeps no rows. */
export const menstrualForecast = recordKind('menstrualForecast', {})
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
  /** The last day that is expected of one under way; of any other its last day. */
  until: string
  /** It came again soon after its end: the same period, and no start of another. */
  isAgain?: boolean
}

/** So many days after a period's last day, bleeding still belongs to it. */
const LINGERS = 5
/** A recorded start replaces the one that the first setup names, when it lies so near. */
const NEAR = 14
/** Ovulation comes so many days before the next period. */
const LUTEAL_DAYS = 14

export const bareDay = (time: string): CycleDay => ({
  id: 0,
  revision: 0,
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

/** The last day of a period that lasts as long as usual. What is usual may change while it lasts, and not afterwards. */
function usualEnd(start: string, lengths: Lengths): string {
  let end = start
  for (let n = 1; n < versionOn(lengths, addDays(end, 1)).days; n++) end = addDays(end, 1)
  return end
}

/**
 * The periods that the marked days tell, oldest first as they are. Each lasts as long as usual, less where its end is
 * marked, and more where a later day is. Nothing but the marks counts: the order in which they were made doesn't.
 */
export function spansOf(marks: readonly Mark[], lengths: Lengths, today: string): Bleeding[] {
  const spans: Omit<Bleeding, 'endTime'>[] = []
  let isEnded = false
  for (const { time, isMenstrual, goMenstrual } of marks) {
    if (time > today) break
    const last = spans.at(-1)
    const isSoonAfter = last && daysBetween(last.until, time) <= LINGERS
    // An end may be marked much later, but not once the next period is due.
    const isLateEnd = last && !isEnded && !isMenstrual && daysBetween(last.startTime, time) < versionOn(lengths, time).intervalDays
    if (isSoonAfter || isLateEnd) {
      const isAgain = isMenstrual && isEnded && daysBetween(last.until, time) > 1
      if (isAgain) spans.push({ startTime: time, until: time, isAgain })
      else if (isMenstrual && time > last.until) last.until = time
      if (goMenstrual && !isEnded) {
        last.until = time
        isEnded = true
      }
    } else if (isMenstrual) {
      spans.push({ startTime: time, until: usualEnd(time, lengths) })
      isEnded = false
    }
  }
  return spans.map((span) => ({ ...span, endTime: span.until < today ? span.until : today }))
}

export const isInSpan = (spans: readonly Span[], day: string) => spans.some(({ startTime, endTime }) => startTime <= day && day <= endTime)

/** Whether a day offers to mark the end. One that is part of a period by its own mark alone offers to take that back. */
export function offersEnd(marks: readonly Mark[], lengths: Lengths, today: string, day: string) {
  const withoutIts = marks.map((mark) => (mark.time === day ? { ...mark, isMenstrual: 0 as const } : mark))
  return isInSpan(spansOf(withoutIts, lengths, today), day)
}

/** Where a cycle begins; `until` as of a recorded period. */
type Start = Pick<Bleeding, 'startTime'> & Partial<Bleeding>

/** The starts of all known periods, in order. One that is recorded near `lastDay` is the same period, and replaces it. */
export function startsOf(spans: readonly Bleeding[], { lastDay, intervalDays }: CycleSettings): Start[] {
  const starts = spans.filter(({ isAgain }) => !isAgain)
  const isNear = ({ startTime }: Start) => Math.abs(daysBetween(startTime, lastDay)) <= Math.min(NEAR, intervalDays / 2)
  if (!lastDay || starts.some(isNear)) return starts
  return [...starts, { startTime: lastDay }].sort((a, b) => (a.startTime < b.startTime ? -1 : 1))
}

/**
 * Cycles repeat from the latest start on; one that came early cuts the cycle before it short. Lengths that are changed hold
 * for the cycle under way, and for none that is over.
 */
export function forecastOn(day: string, starts: readonly Start[], settings: CycleSettings): Forecast['type'] {
  const place = starts.findLastIndex(({ startTime }) => startTime <= day)
  if (place < 0) return null
  const { startTime, until } = starts[place]!
  const next = starts[place + 1]?.startTime
  const { days, intervalDays } = next ? versionOn(settings.versions, addDays(next, -1)) : settings
  const since = daysBetween(startTime, day)
  const gone = since % intervalDays
  // Once a period is over, no more of it is expected.
  const isRecorded = until && gone === since
  if (isRecorded ? day <= until : gone < days) return PREDICTED
  const left = Math.min(intervalDays - gone, next ? daysBetween(day, next) : Infinity)
  const sinceOvulation = LUTEAL_DAYS - left
  if (sinceOvulation === 0) return OVULATION
  return sinceOvulation >= -5 && sinceOvulation <= 4 ? FERTILE : SAFE
}

/** Of a typed temperature; nothing typed is none. */
export const temperatureComplaint = (typed: string) => (Number(typed) === 0 || (+typed >= 30 && +typed <= 45) ? '' : '体温应在30到45℃之间')

declare module '../kinds' {
  interface Requests {
    listMenstrualForecast: { userId?: Id; queryTime: string }
    listMenstrualRecords: ListRequest<'menstrualRecords'> & { queryMonth?: string }
    detailMenstrualRecords: { day: string; userId?: Id }
  }
  interface Answers {
    /** `goMenstrual` 1: the day offers to mark a period's end in place of its start. */
    detailMenstrualRecords: { goMenstrual: 0 | 1; menstrualRecord: CycleDay | null }
    listMenstrualForecast: Forecast[]
    listMenstrualRecordsCountList: Span[]
  }
}
