import { addDays } from '../../day'
import { fixed, round } from '../../decimal'
import { durationText } from '../../duration'
import { groupBy } from '../../group'
import { type SleepGoal, formatSleepMinute, sleepMinute } from './goal'
import { RATING_NAMES, type Sleep, secondsSlept } from './sleep'

type Recorded = Pick<Sleep, 'startTime' | 'endTime' | 'duration' | 'score'>
type Slept = Recorded & { duration: number }

const HOUR = 3600
const LONGEST_NAP = 3 * HOUR
/** A short sleep between these times is a nap. */
const [MORNING_ENDS, EVENING_BEGINS] = ['11:00', '18:00']
/** The range of all records. */
export const ALL = 999

const total = <R>(rows: readonly R[], valueOf: (row: R) => number) => rows.reduce((sum, row) => sum + valueOf(row), 0)
const mean = <R>(rows: readonly R[], valueOf: (row: R) => number) => (rows.length ? total(rows, valueOf) / rows.length : 0)

/** A range is today and this many days before it, since last night belongs to yesterday. */
export function inRange<R extends Pick<Sleep, 'time'>>(records: readonly R[], days: number, today: string): readonly R[] {
  const first = addDays(today, -days)
  return days === ALL ? records : records.filter(({ time }) => time >= first)
}

/** How long two records overlap. The second one must not start earlier. Negative if there is a gap between them. */
const sharedSeconds = (first: Slept, second: Slept) =>
  secondsSlept({ startTime: second.startTime, endTime: first.endTime < second.endTime ? first.endTime : second.endTime })

/** Joins two records of the same sleep, such as a night that was both timed and typed in. */
function joined(first: Slept, second: Slept): Slept {
  const [longer, shorter] = first.duration < second.duration ? [second, first] : [first, second]
  return {
    startTime: first.startTime,
    endTime: first.endTime < second.endTime ? second.endTime : first.endTime,
    duration: Math.max(longer.duration, longer.duration + shorter.duration - sharedSeconds(first, second)),
    score: longer.score,
  }
}

/** Each sleep once, the earliest first. Records that end before they start are left out. */
function sleepsOf(records: readonly Recorded[]): Slept[] {
  const sleeps: Slept[] = []
  for (const record of records.toSorted((a, b) => a.startTime.localeCompare(b.startTime))) {
    const length = secondsSlept(record)
    if (!(length > 0)) continue
    const sleep = { ...record, duration: record.duration || length }
    const last = sleeps.at(-1)
    if (last && sharedSeconds(last, sleep) > 0) sleeps[sleeps.length - 1] = joined(last, sleep)
    else sleeps.push(sleep)
  }
  return sleeps
}

function normalizeSleepRecord({ startTime, duration, score }: Slept) {
  const clock = startTime.slice(11, 16)
  return {
    startTime,
    dateKey: startTime.slice(0, 10),
    duration,
    score: score || 3,
    sleepMinute: sleepMinute(clock),
    clock,
    isNap: clock >= MORNING_ENDS && clock < EVENING_BEGINS && duration <= LONGEST_NAP,
  }
}
type Normalized = ReturnType<typeof normalizeSleepRecord>
const isNight = ({ duration }: Normalized) => duration > LONGEST_NAP
const isEvening = ({ clock }: Normalized) => clock >= EVENING_BEGINS

export interface SleepDay {
  dateKey: string
  /** When its first sleep began. No other day has the same time. */
  startTime: string
  totalDuration: number
  /** 0 if there is no main sleep. */
  mainDuration: number
  /** When the main sleep began, on the scale for bedtimes. */
  bedtime: number
  napCount: number
  napDuration: number
  avgScore: number
  status: 'good' | 'normal' | 'poor' | 'none'
}

function getDailySleepStatus(bedtime: number, seconds: number, goal: SleepGoal): SleepDay['status'] {
  if (bedtime <= sleepMinute(goal.targetSleepTime) && seconds / HOUR >= goal.targetHours) return 'good'
  return bedtime <= sleepMinute(goal.slightLateTime) && seconds / HOUR >= goal.shortHours ? 'normal' : 'poor'
}

function summaryOf(sleeps: readonly Normalized[], goal: SleepGoal): SleepDay {
  const { dateKey, startTime } = sleeps[0]!
  const longestFirst = sleeps.toSorted((a, b) => b.duration - a.duration)
  const main = longestFirst.find(({ isNap }) => !isNap) ?? longestFirst.find(({ duration }) => duration >= LONGEST_NAP)
  const naps = sleeps.filter((sleep) => sleep.isNap && sleep !== main)
  return {
    dateKey,
    startTime,
    totalDuration: total(sleeps, ({ duration }) => duration),
    mainDuration: main?.duration ?? 0,
    bedtime: main?.sleepMinute ?? 0,
    napCount: naps.length,
    napDuration: total(naps, ({ duration }) => duration),
    avgScore: mean(sleeps, ({ score }) => score),
    status: main ? getDailySleepStatus(main.sleepMinute, main.duration, goal) : 'none',
  }
}

const byDate = (records: readonly Recorded[]) => groupBy(sleepsOf(records).map(normalizeSleepRecord), ({ dateKey }) => dateKey)

/** Each date on which a sleep began, the earliest first. The whole sleep belongs to that date. */
export const buildDailySleepData = (records: readonly Recorded[], goal: SleepGoal) =>
  [...byDate(records).values()].map((sleeps) => summaryOf(sleeps, goal))

/**
 * The same for averages and charts, which need one day for each night. Someone who goes to bed around midnight can begin
 * two nights on one date. Then the early one belongs to the evening before, if no sleep began on that evening.
 */
export function buildNightlySleepData(records: readonly Recorded[], goal: SleepGoal) {
  const dates = byDate(records)
  return [...dates].flatMap(([date, sleeps]) => {
    const early = sleeps.filter(({ clock }) => clock < MORNING_ENDS)
    const late = sleeps.slice(early.length)
    const areApart = early.some(isNight) && late.filter(isEvening).some(isNight) && !dates.get(addDays(date, -1))?.some(isEvening)
    return (areApart ? [early, late] : [sleeps]).map((part) => summaryOf(part, goal))
  })
}

export const withMainSleep = (days: readonly SleepDay[]) => days.filter(({ mainDuration }) => mainDuration)
/** The days that the overview and the charts of this range show. */
export const lastOf = (days: readonly SleepDay[], range: number) => (range === ALL ? days : days.slice(-range))
const meanBedtime = (days: readonly SleepDay[]) => mean(days, ({ bedtime }) => bedtime)

export function calculateStats(days: readonly SleepDay[], goal: SleepGoal) {
  const nights = withMainSleep(days)
  const score = round(mean(days, ({ avgScore }) => avgScore))
  return {
    sleepDays: days.length,
    avgSleepHours: mean(nights, ({ mainDuration }) => mainDuration) / HOUR,
    // A day on which only a nap is known so far, such as today, says nothing about a whole day's sleep.
    totalAvgSleepHours: mean(nights.length ? nights : days, ({ totalDuration }) => totalDuration) / HOUR,
    napCount: total(days, ({ napCount }) => napCount),
    napDurationHours: total(days, ({ napDuration }) => napDuration) / HOUR,
    /** A long night doesn't make up for a short one. */
    sleepDebtHours: total(nights, ({ mainDuration }) => Math.max(0, goal.targetHours * HOUR - mainDuration)) / HOUR,
    targetRate: round(mean(nights, ({ status }) => (status === 'good' ? 100 : 0))),
    avgSleepQuality: RATING_NAMES[score - 1] ?? '--',
  }
}

export function buildReviewTips(days: readonly SleepDay[], goal: SleepGoal): string[] {
  const nights = withMainSleep(days)
  if (!nights.length) return days.length ? ['当前范围还没有可用于分析的主睡眠记录。'] : []
  const { avgSleepHours, napCount, napDurationHours } = calculateStats(days, goal)
  const poor = nights.filter(({ status }) => status === 'poor').length
  const half = Math.floor(nights.length / 2)
  const drift = nights.length < 6 ? 0 : Math.round(meanBedtime(nights.slice(half)) - meanBedtime(nights.slice(0, half)))
  const length = `主睡眠平均 ${fixed(avgSleepHours, 1)} 小时`
  const tips = [
    avgSleepHours < goal.shortHours
      ? `${length}，低于偏短边界，建议优先补足夜间主睡眠。`
      : avgSleepHours >= goal.targetHours && `${length}，整体达到了目标时长。`,
    poor > 0 && `有 ${poor} 天明显晚睡或睡眠不足，月历里红色日期可以重点复盘。`,
    napCount > 0 && `记录到午睡 ${napCount} 次，平均 ${fixed(napDurationHours / napCount, 1)} 小时，若夜间入睡变晚可适当缩短午睡。`,
    Math.abs(drift) >= 20 && `最近入睡时间比前段${drift > 0 ? '晚了' : '早了'}${durationText(Math.abs(drift) * 60, 'minutes')}。`,
  ].filter((tip) => tip !== false)
  return tips.length ? tips : ['当前范围作息比较稳定，可以继续保持。']
}

/** How much the bedtimes usually differ. */
function regularityOf(nights: number, spread: number) {
  if (nights < 3) return '记录少'
  if (spread <= 45) return '规律'
  return spread <= 90 ? '波动' : '不规律'
}

/** There must be at least one day with a main sleep. */
export function bedtimeHabit(nights: readonly SleepDay[]) {
  const average = meanBedtime(nights)
  const spread = Math.sqrt(mean(nights, ({ bedtime }) => (bedtime - average) ** 2))
  return {
    average: formatSleepMinute(average),
    latest: formatSleepMinute(Math.max(...nights.map(({ bedtime }) => bedtime))),
    regularity: regularityOf(nights.length, spread),
  }
}

/** The top of the bar chart and its grid lines, in hours. */
export function barScale(longestHours: number) {
  const room = Math.max(1.2 * longestHours, 8)
  const step = Math.ceil(room / 4)
  const lines = Array.from({ length: Math.ceil(room / step) }, (_, i) => (i + 1) * step)
  return { ceiling: lines.at(-1)!, lines }
}
