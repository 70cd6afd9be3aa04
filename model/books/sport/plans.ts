import { WEEK_CHARS, addDays, daysFrom } from '../../day'
import {
  type RecordOf,
  belongsTo,
  choice,
  clock,
  code,
  day,
  decimal,
  flag,
  ranged,
  recordKind,
  required,
  text,
  versions,
} from '../../fields'
import { REPEAT, type RepeatCodes, occursOn, readRepeat } from '../../repeat'
import { type Since, asOn } from '../../versions'
import type { Sport } from './types'

export const [RUNNING, PAUSED, ENDED] = [0, 1, 2] as const
export const STATUS_TEXTS = ['进行中', '已暂停', '已结束'] as const
export const [DAILY, WEEKLY, MONTHLY] = [0, 1, 2] as const

/** The index is an item's `targetType`. */
export const TARGETS = [
  { key: 'duration', unit: '分钟', label: '时长(分钟)' },
  { key: 'distance', unit: '公里', label: '距离(公里)' },
  { key: 'count', unit: '次', label: '次数' },
] as const

/** "" means that there is no limit. */
const period = { startDate: day('开始日期'), endDate: day('结束日期') }
const schedule = {
  repeatType: code([DAILY, WEEKLY, MONTHLY], '重复频率'),
  /**
   * Weekdays (0 is Sunday) or days of the month, joined by commas. The editor lets the user choose several weekdays, but only one
   * day of the month.
   */
  repeatTime: text(100, '重复日期'),
}
const status = code([RUNNING, PAUSED, ENDED], '状态')
const exercise = {
  sportId: required(choice('sportType', '运动类型')),
  targetType: code([0, 1, 2], '目标类型'),
  targetValue: ranged(decimal('目标值'), 0, 9_999_999),
  startTime: clock('开始时间'),
  endTime: clock('结束时间'),
}

export const sportPlan = recordKind(
  'sportPlan',
  {
    name: required(text(30, '计划名称'), '请输入计划名称'),
    ...period,
    ...schedule,
    versions: versions({ ...period, ...schedule, status }),
    remark: text(80, '备注'),
    status,
    /** When the plan was ended. Only the server writes this. */
    endedDate: day(),
  },
  { together: [REPEAT] },
)

export const sportPlanDetail = recordKind('sportPlanDetail', {
  planId: required(belongsTo('sportPlan', '计划')),
  ...exercise,
  versions: versions(exercise),
  remark: text(80, '备注'),
  status: flag('状态'),
})

export type SportPlan = RecordOf<typeof sportPlan>
type Exercise = Pick<RecordOf<typeof sportPlanDetail>, keyof typeof exercise> & { sportType: Sport }
export type PlanItem = RecordOf<typeof sportPlanDetail> & { sportType: Sport; versions: Since<Exercise>[] }
export type WholePlan = SportPlan & { planDetailList: PlanItem[] }
type Schedule = Pick<SportPlan, 'startDate' | 'endDate' | 'repeatType' | 'repeatTime' | 'status' | 'endedDate'>

const CODES: RepeatCodes = { codes: { [DAILY]: 'day', [WEEKLY]: 'week', [MONTHLY]: 'month' }, sunday: 0 }
const repeatOf = ({ repeatType, repeatTime }: Pick<Schedule, 'repeatType' | 'repeatTime'>) => readRepeat(CODES, repeatType, repeatTime)

/** The weekdays or days of the month on which the plan is due. */
export function daysOf(plan: Pick<Schedule, 'repeatType' | 'repeatTime'>): number[] {
  const repeat = repeatOf(plan)
  return 'days' in repeat ? repeat.days.toSorted((a, b) => a - b) : []
}

/** An ended plan keeps its days up to the one on which it was ended. */
export function isPlanForDate(plan: Schedule, date: string) {
  if (plan.status === PAUSED || (plan.status === ENDED && date > plan.endedDate)) return false
  return occursOn(repeatOf(plan), date, plan.startDate, plan.endDate)
}

/** Whether the plan was paused or ended on that day, and has been continued since. The day on which it stopped still counts. */
function hasRestedOn({ versions }: SportPlan, date: string) {
  const stood = [addDays(date, -1), date].every((day) => versions.findLast(({ from }) => from <= day)?.status)
  return stood && versions.some(({ from, status }) => from > date && !status)
}

/**
 * The plans that are due on the day, as they were then. So a changed exercise doesn't affect what was done, and neither does a
 * later start. An earlier start adds the days before.
 */
export function plansOn(plans: readonly WholePlan[], date: string): WholePlan[] {
  const asItWas = (plan: WholePlan): WholePlan => {
    const then = asOn(plan, date)
    const startDate = plan.startDate < then.startDate ? plan.startDate : then.startDate
    // An exercise that was added to the plan later doesn't belong to the days before.
    const items = plan.planDetailList.filter(({ versions: [first] }) => first!.from <= date || first!.from <= plan.versions[0]!.from)
    return { ...then, startDate, status: plan.status, planDetailList: items.map((item) => asOn(item, date)) }
  }
  return plans.map(asItWas).filter((plan) => isPlanForDate(plan, date) && !hasRestedOn(plan, date))
}

/** The day on which a plan is shown: the current one if it is due then, or else the next or the first one. */
export function getNearestPlanDate(plan: Schedule, shown: string, today: string) {
  const coming = daysFrom(plan.startDate > today ? plan.startDate : today, 366)
  return [shown, ...coming].find((date) => isPlanForDate(plan, date)) ?? (plan.startDate || today)
}

export const hasExpired = ({ endDate }: Pick<Schedule, 'endDate'>, today: string) => !!endDate && endDate < today

export const planColour = ({ planDetailList: [first] }: WholePlan) => first?.sportType.colour || '#7AB746'

/** "30分钟", or "" without a target. */
export const targetAmount = ({ targetType, targetValue }: Pick<PlanItem, 'targetType' | 'targetValue'>) =>
  targetValue === null ? '' : `${targetValue}${TARGETS[targetType].unit}`
export const targetText = (item: PlanItem, none = '未设置目标') => (item.targetValue === null ? none : `目标 ${targetAmount(item)}`)
export const clocksText = ({ startTime, endTime }: PlanItem, none = '--:--') =>
  [startTime, endTime].map((time) => time.slice(0, 5) || none).join('-')

/** "周一、周五". */
export const weekDaysText = (days: readonly number[], prefix = '周') => days.map((day) => prefix + WEEK_CHARS[day]).join('、')

/** Each screen describes a plan in its own words. */
type Where = 'home' | 'calendar' | 'manager'
type Due = Omit<Schedule, 'status' | 'endedDate'>

function frequencyText(plan: Due, where: Where): string {
  if (plan.repeatType === DAILY) return where === 'home' ? '每天' : '每日'
  if (plan.repeatType === MONTHLY) return `每月${plan.repeatTime || '-'}日`
  return where === 'calendar' ? weekDaysText(daysOf(plan), '') || '未设置重复' : weekDaysText(daysOf(plan)) || '每周'
}

function periodText({ startDate: from, endDate: to }: Due, where: Where): string {
  if (where === 'home') {
    const short = (date: string) => `${+date.slice(5, 7)}/${+date.slice(8)}`
    if (!from) return '长期计划'
    return to ? `${short(from)}-${short(to)}` : `${short(from)}开始`
  }
  if (from) return to ? `${from} 至 ${to}` : `${from} 开始`
  return to && where === 'calendar' ? `${to} 结束` : '未设置周期'
}

/** When a plan is due: how often, and from when to when. */
export function scheduleText(plan: Due, where: Where): string {
  const [frequency, period] = [frequencyText(plan, where), periodText(plan, where)]
  return where === 'home' ? `${frequency} · ${period}` : `${period} · ${frequency}`
}

/** "跑步、游泳等3项". */
export function sportsText({ planDetailList: items }: WholePlan, where: Exclude<Where, 'home'>) {
  const [most, none] = where === 'calendar' ? [2, '无运动项目'] : [3, '暂无运动项目']
  const names = items.slice(0, most).map(({ sportType }) => sportType.name)
  return (names.join('、') || none) + (items.length > most ? `等${items.length}项` : '')
}

declare module '../../kinds' {
  interface Views {
    sportPlan: WholePlan
    sportPlanDetail: PlanItem
  }
  interface Requests {
    /** `planDetailList` replaces all items of the plan. */
    updateSportPlan: Save<'sportPlan'> & { planDetailList?: readonly (Save<'sportPlanDetail'> & { id: number })[] }
  }
  interface Answers {
    listSportPlanAll: WholePlan[]
  }
}
