import { addDays, daysBetween, daysIn, monthsOn } from '../day'
import { round } from '../decimal'
import {
  type RecordOf,
  belongsTo,
  code,
  colour,
  day,
  fitting,
  flag,
  money,
  ranged,
  recordKind,
  required,
  text,
  whole,
  worded,
  wordless,
} from '../fields'
import { groupBy } from '../group'
import { addUp, toCents } from '../money'

export const PLAN_COLOUR = '#7BAF7B'
export const PLAN_TYPE = { day: 0, week: 1, month: 2, free: 3 } as const
export const PLAN_WAY = { fixed: 0, rising: 1, free: 2 } as const
/** By their codes. */
export const PLAN_TYPES = ['按天', '按周', '按月', '自由'] as const
export const PLAN_WAYS = ['定额', '递增', '自由'] as const

const planDay = (label: string) => fitting(day(label), (day) => day >= '1900' && day < '2200', `${label}超出范围`)

export const savePlan = recordKind(
  'savePlan',
  {
    name: required(text(20, '计划名称'), '请输入计划名称'),
    /** As it was typed. Where the periods have amounts, it follows from them and from what was saved (`calMoney`). */
    targetAmount: money('目标金额'),
    /** Of every period, or of the first when the amounts rise by `stepAmount`. */
    dayAmount: money('金额'),
    stepAmount: money('增量'),
    startDate: planDay('开始日期'),
    endDate: planDay('结束日期'),
    /** The path of a catalogue picture. */
    icon: wordless(text(200, '图标')),
    color: colour('颜色', PLAN_COLOUR),
    planType: worded(code([0, 1, 2, 3], '周期类型'), PLAN_TYPES),
    planWay: worded(code([0, 1, 2], '存钱方式'), PLAN_WAYS),
    /** 1 is archived. */
    status: flag('状态'),
  },
  {
    together: [
      ['planType', 'planWay', 'dayAmount', 'stepAmount'],
      ['startDate', 'endDate'],
    ],
  },
)

export const saveMoney = recordKind('saveMoney', {
  planId: required(belongsTo('savePlan', '存钱计划')),
  time: required(day('存入日期')),
  /** How many days of the plan it was saved for, from `time` on: those of its week or month, whatever the plan's cycle is by now. */
  days: ranged(whole('天数', 0), 0, 62),
  amount: required(ranged(money('金额'), 0), '请输入金额'),
  /** The yearly rate in percent, as typed. */
  remark: fitting(text(10, '年化利率'), (rate) => /^(\d+\.?\d*|\.\d+)$/.test(rate.trim()), '年化利率不是有效的数字'),
})

type StoredPlan = RecordOf<typeof savePlan>
export type Deposit = Pick<RecordOf<typeof saveMoney>, 'id' | 'revision' | 'time' | 'days' | 'amount' | 'remark'>
/** What a schedule follows from, beside the deposits. */
export type Terms = Pick<StoredPlan, 'planType' | 'planWay' | 'dayAmount' | 'stepAmount' | 'startDate' | 'endDate'>

export interface SavePlan extends StoredPlan {
  haveAmount: number
  haveAmountRate: number
}
export interface SavePlanDetail extends SavePlan {
  deposits: Deposit[]
}
export interface SavePlans {
  list: SavePlan[]
  allTarget: number
  allTotal: number
  allTotalRate: number
}
/** A row of the schedule: a period, or one deposit of a free plan. */
export interface SavePlanPeriod {
  date: string
  /** How long the period is. */
  days: number
  /** What was saved for it, else what the plan asks for. */
  amount?: number
  total?: number
  /** What the plan would ask for if nothing had been saved. */
  asked?: number
  realAmount?: number
  realTotal?: number
  week?: number
  month?: number
  /** The last deposit that it holds. */
  data?: Deposit
}

export const isFree = ({ planType }: Pick<Terms, 'planType'>) => planType === PLAN_TYPE.free
/** Each period has its amount, and the target is their sum. */
export const hasAmounts = (plan: Pick<Terms, 'planType' | 'planWay'>) => !isFree(plan) && plan.planWay !== PLAN_WAY.free
export const rateOf = (saved: number, target: number | null) => round((saved * 100) / (target ?? 0), 2)

export const yearEndFrom = (start: string) => addDays(monthsOn(start, 12), -1)

/** Why a plan's dates can't be laid out. */
export function datesComplaint(plan: Terms): string | undefined {
  if (isFree(plan)) return
  if (!plan.startDate) return '请选择开始日期'
  if (!plan.endDate) return '请选择结束日期'
  if (plan.endDate <= plan.startDate) return '结束日期需晚于开始日期'
  if (daysBetween(plan.startDate, plan.endDate) > 50 * 366) return '计划最长50年'
}

/** How many days a period has that begins on this one. */
function lengthOf({ planType }: Pick<Terms, 'planType'>, start: string) {
  if (planType === PLAN_TYPE.month) return daysBetween(start, monthsOn(start, 1))
  return planType === PLAN_TYPE.week ? 7 : 1
}

/** The first day of each period. The last day of a monthly plan begins no month of its own. */
export function periodStarts(plan: Terms): string[] {
  if (isFree(plan) || datesComplaint(plan)) return []
  const { planType, startDate, endDate } = plan
  if (planType === PLAN_TYPE.day) return daysIn({ from: startDate, to: endDate })
  const last = planType === PLAN_TYPE.month ? addDays(endDate, -1) : endDate
  const starts = []
  for (let day = startDate; day <= last; day = addDays(day, lengthOf(plan, day))) starts.push(day)
  return starts
}

/** The period that holds a day. The first and the last also take what lies outside, so no deposit is without a row. */
export function periodIndex(starts: readonly string[], day: string): number {
  let [low, high] = [0, starts.length - 1]
  while (low < high) {
    const middle = Math.ceil((low + high) / 2)
    if (starts[middle]! <= day) low = middle
    else high = middle - 1
  }
  return low
}

/** The first day of the period that holds a day. A daily plan's deposits keep their days, also those outside the plan. */
const startOf = ({ planType }: Terms, starts: readonly string[], day: string) =>
  planType === PLAN_TYPE.day ? day : starts[periodIndex(starts, day)]!

/** The period that holds a day, with its length, and the days whose deposits are its own. */
export function periodOf(plan: Terms, starts: readonly string[], day: string) {
  const start = startOf(plan, starts, day)
  const days = lengthOf(plan, start)
  if (plan.planType === PLAN_TYPE.day) return { start, days, from: day, before: addDays(day, 1) }
  return { start, days, from: start === starts[0] ? '' : start, before: starts[starts.indexOf(start) + 1] ?? '~' }
}

/** The day of a deposit after its plan was corrected to begin on another one: it moves along, and stays in its week or month. */
export function movedAlong(day: string, before: Terms, after: Terms): string {
  const { planType, startDate, endDate } = before
  if (planType !== after.planType || !startDate || !after.startDate) return day
  if (planType === PLAN_TYPE.week) return addDays(day, daysBetween(startDate, after.startDate))
  if (planType !== PLAN_TYPE.month) return day
  // The month that holds the day, in the old plan and in the new one.
  let [from, to] = [startDate, after.startDate]
  for (let next = monthsOn(from, 1); next <= day && next <= endDate; next = monthsOn(from, 1)) {
    from = next
    to = monthsOn(to, 1)
  }
  return addDays(to, daysBetween(from, day))
}

/** What the plan asks for its period of that number; nothing while its terms give no amounts. */
function askedBy({ planWay, dayAmount, stepAmount }: Terms): ((i: number) => number) | undefined {
  const isRising = planWay === PLAN_WAY.rising
  const [first, step] = [toCents(dayAmount ?? 0), isRising ? toCents(stepAmount ?? 0) : 0]
  return first > 0 && (step > 0 || !isRising) ? (i) => (first + i * step) / 100 : undefined
}

/**
 * `deposits` come oldest first. A period that was saved for keeps the amount that was saved, and all others ask for what
 * the plan says now. Days for which a longer period was saved before the cycle changed ask for nothing more.
 */
export function scheduleOf(plan: Terms, deposits: readonly Deposit[]): SavePlanPeriod[] {
  let saved = 0
  function real(held: readonly Deposit[]) {
    const realAmount = addUp(held.map(({ amount }) => amount))
    saved = addUp([saved, realAmount])
    return { realAmount, realTotal: saved, data: held.at(-1) }
  }
  if (isFree(plan)) return deposits.map((deposit) => ({ date: deposit.time, days: 0, ...real([deposit]) }))

  const starts = periodStarts(plan)
  const numbers = new Map(starts.map((date, i) => [date, i]))
  const held = groupBy(deposits, ({ time }) => startOf(plan, starts, time))
  const asked = hasAmounts(plan) ? askedBy(plan) : undefined
  const rows: SavePlanPeriod[] = []
  let total = 0
  /** Where the days end for which a longer period was saved. */
  let paidUntil = ''
  for (const date of [...new Set([...starts, ...held.keys()])].sort()) {
    const number = numbers.get(date)
    const own = held.get(date)
    const days = lengthOf(plan, date)
    const isPaid = !own && date < paidUntil && addDays(date, days) <= paidUntil
    if (asked && isPaid) continue
    for (const deposit of own ?? []) {
      if (deposit.days! <= days) continue
      const end = addDays(deposit.time, deposit.days!)
      if (end > paidUntil) paidUntil = end
    }
    const row: SavePlanPeriod = { date, days, ...(own && real(own)) }
    if (plan.planType === PLAN_TYPE.week) row.week = number
    if (plan.planType === PLAN_TYPE.month) row.month = number
    if (asked) {
      // Outside the plan stands only what was saved.
      if (number !== undefined) row.asked = asked(number)
      row.amount = row.realAmount ?? row.asked!
      total = addUp([total, row.amount])
      row.total = total
    }
    rows.push(row)
  }
  return rows
}

/** Said to whoever saves for a period that isn't as his screen shows it. */
export const PERIOD_CHANGED = '这一期已在别处改动，请看过再存'

/** The target of a plan that `hasAmounts`: the sum of its periods; 0 while its terms give none. */
export const calMoney = (plan: Terms, deposits: readonly Deposit[] = []): number => scheduleOf(plan, deposits).at(-1)?.total ?? 0

declare module '../kinds' {
  interface Requests {
    listSavePlan: { status: 0 | 1 }
    /** `seen` is what the screen shows as saved for the period. */
    updateSaveMoney: Save<'saveMoney'> & { seen?: number }
    updateSavePlanStatus: { id: Id; status: 0 | 1 }
    appPlanDetail: { id: Id }
  }
  interface Answers {
    listSavePlan: SavePlans
    appPlanDetail: SavePlanDetail
    detailSavePlan: SavePlanPeriod[]
  }
}
