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

/** An account's settings. Each account has one row. */
export const menstrual = recordKind('menstrual', {
  ...lengths,
  versions: versions(lengths),
  /** The start of the last period before the user began to record. */
  lastDay: day('上次经期'),
})
type CycleSettings = Pick<RecordOf<typeof menstrual>, 'days' | 'intervalDays' | 'lastDay' | 'versions'>
type Lengths = CycleSettings['versions']

export const menstrualRecords = recordKind('menstrualRecords', {
  time: required(day()),
  /** Whether the period started on this day. */
  isMenstrual: flag('月经来了'),
  /** Whether the period ended on this day. */
  goMenstrual: flag('月经走了'),
  aiai: fitting(text(10, '爱爱'), (name) => INTIMACIES.includes(name)),
  /** In °C. 0 also means that there is none. */
  temperature: ranged(decimal('体温'), 0, 45),
  pain: worded(code(RATINGS, '痛经'), String),
  flowRate: worded(code(RATINGS, '流量'), String),
  remark: text(100, '心情记录'),
})
/** A day that was never saved has the id 0. */
export type CycleDay = Pick<RecordOf<typeof menstrualRecords>, 'id' | 'revision' | keyof typeof menstrualRecords.fields>

/** The forecast is calculated, so this kind stores no rows. */
export const menstrualForecast = recordKind('menstrualForecast', {})
export const [SAFE, PREDICTED, FERTILE, OVULATION] = [0, 1, 2, 3] as const
export interface Forecast {
  time: string
  /** Null if nothing is known. */
  type: 0 | 1 | 2 | 3 | null
  menstrualRecords: CycleDay | null
}

/** A recorded period. Both days belong to it. */
export interface Span {
  startTime: string
  endTime: string
}
interface Bleeding extends Span {
  /** Its last day. If it is still going on, the last day that is expected. */
  until: string
  /** The bleeding came back soon after the period's end. It belongs to the same period and doesn't start another. */
  isAgain?: boolean
}

/** Bleeding within this many days after a period's last day still belongs to that period. */
const LINGERS = 5
/** If a recorded start is this close to the one from the first setup, they are the same period. */
const NEAR = 14
/** How many days before the next period ovulation comes. */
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

/** The last day of a period of the usual length. A changed setting only affects a period that is still going on. */
function usualEnd(start: string, lengths: Lengths): string {
  let end = start
  for (let n = 1; n < versionOn(lengths, addDays(end, 1)).days; n++) end = addDays(end, 1)
  return end
}

/**
 * The periods that follow from the marked days, oldest first. Each has the usual length, unless its end is marked earlier or a
 * later day is marked too. The order in which the days were marked doesn't matter.
 */
export function spansOf(marks: readonly Mark[], lengths: Lengths, today: string): Bleeding[] {
  const spans: Omit<Bleeding, 'endTime'>[] = []
  let isEnded = false
  for (const { time, isMenstrual, goMenstrual } of marks) {
    if (time > today) break
    const last = spans.at(-1)
    const isSoonAfter = last && daysBetween(last.until, time) <= LINGERS
    // The end may be marked much later, but not after the next period is due.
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

/**
 * Whether the user can mark the end of a period on this day. If the day is only part of a period because of its own mark, the
 * user can remove that mark instead.
 */
export function offersEnd(marks: readonly Mark[], lengths: Lengths, today: string, day: string) {
  const withoutIts = marks.map((mark) => (mark.time === day ? { ...mark, isMenstrual: 0 as const } : mark))
  return isInSpan(spansOf(withoutIts, lengths, today), day)
}

/** The start of a cycle. `until` is there if the period was recorded. */
type Start = Pick<Bleeding, 'startTime'> & Partial<Bleeding>

/** The starts of all known periods, in order. A recorded start near `lastDay` is the same period and replaces it. */
export function startsOf(spans: readonly Bleeding[], { lastDay, intervalDays }: CycleSettings): Start[] {
  const starts = spans.filter(({ isAgain }) => !isAgain)
  const isNear = ({ startTime }: Start) => Math.abs(daysBetween(startTime, lastDay)) <= Math.min(NEAR, intervalDays / 2)
  if (!lastDay || starts.some(isNear)) return starts
  return [...starts, { startTime: lastDay }].sort((a, b) => (a.startTime < b.startTime ? -1 : 1))
}

/**
 * From the latest start on, the cycles repeat. An early period cuts the cycle before it short. Changed lengths apply to the
 * current cycle, but not to earlier ones.
 */
export function forecastOn(day: string, starts: readonly Start[], settings: CycleSettings): Forecast['type'] {
  const place = starts.findLastIndex(({ startTime }) => startTime <= day)
  if (place < 0) return null
  const { startTime, until } = starts[place]!
  const next = starts[place + 1]?.startTime
  const { days, intervalDays } = next ? versionOn(settings.versions, addDays(next, -1)) : settings
  const since = daysBetween(startTime, day)
  const gone = since % intervalDays
  // Once a period is over, no more days of it are expected.
  const isRecorded = until && gone === since
  if (isRecorded ? day <= until : gone < days) return PREDICTED
  const left = Math.min(intervalDays - gone, next ? daysBetween(day, next) : Infinity)
  const sinceOvulation = LUTEAL_DAYS - left
  if (sinceOvulation === 0) return OVULATION
  return sinceOvulation >= -5 && sinceOvulation <= 4 ? FERTILE : SAFE
}

/** What is wrong with a typed temperature. An empty field is fine. */
export const temperatureComplaint = (typed: string) => (Number(typed) === 0 || (+typed >= 30 && +typed <= 45) ? '' : '体温应在30到45℃之间')

declare module '../kinds' {
  interface Requests {
    listMenstrualForecast: { userId?: Id; queryTime: string }
    listMenstrualRecords: ListRequest<'menstrualRecords'> & { queryMonth?: string }
    detailMenstrualRecords: { day: string; userId?: Id }
  }
  interface Answers {
    /** If `goMenstrual` is 1, the user can mark the end of a period on this day instead of the start. */
    detailMenstrualRecords: { goMenstrual: 0 | 1; menstrualRecord: CycleDay | null }
    listMenstrualForecast: Forecast[]
    listMenstrualRecordsCountList: Span[]
  }
}
