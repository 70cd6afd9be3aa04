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
/** The codes are the indexes. */
export const PLAN_TYPES = ['按天', '按周', '按月', '自由'] as const
export const PLAN_WAYS = ['定额', '递增', '自由'] as const

const planDay = (label: string) => fitting(day(label), (day) => day >= '1900' && day < '2200', `${label}超出范围`)

export const savePlan = recordKind(
  'savePlan',
  {
    name: required(text(20, '计划名称'), '请输入计划名称'),
    /**
     * The target that the user has typed. If the periods have amounts, the target follows from them and from what was saved
     * (`calMoney`).
     */
    targetAmount: money('目标金额'),
    /** The amount of each period, or of the first one if the amounts rise by `stepAmount`. */
    dayAmount: money('金额'),
    stepAmount: money('增量'),
    startDate: planDay('开始日期'),
    endDate: planDay('结束日期'),
    /** The path of a picture in the catalogue. */
    icon: wordless(text(200, '图标')),
    color: colour('颜色', PLAN_COLOUR),
    planType: worded(code([0, 1, 2, 3], '周期类型'), PLAN_TYPES),
    planWay: worded(code([0, 1, 2], '存钱方式'), PLAN_WAYS),
    /** 1 means that it is archived. */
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
  /**
   * How many days of the plan the money is for, from `time` on. These are the days of the week or month in which it was saved,
   * even if the plan's cycle has changed since.
   */
  days: ranged(whole('天数', 0), 0, 62),
  amount: required(ranged(money('金额'), 0), '请输入金额'),
  /** The yearly interest rate in percent, as the user has typed it. */
  remark: fitting(text(10, '年化利率'), (rate) => /^(\d+\.?\d*|\.\d+)$/.test(rate.trim()), '年化利率不是有效的数字'),
})

type StoredPlan = RecordOf<typeof savePlan>
export type Deposit = Pick<RecordOf<typeof saveMoney>, 'id' | 'revision' | 'time' | 'days' | 'amount' | 'remark'>
/** What a schedule depends on, apart from the deposits. */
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
/** A row of the schedule. It is a period, or a deposit if the plan is free. */
export interface SavePlanPeriod {
  date: string
  /** The length of the period. */
  days: number
  /** What was saved in the period, or else what the plan asks for. */
  amount?: number
  total?: number
  /** What the plan would ask for if nothing had been saved. */
  asked?: number
  realAmount?: number
  realTotal?: number
  week?: number
  month?: number
  /** The last deposit of the period. */
  data?: Deposit
}

export const isFree = ({ planType }: Pick<Terms, 'planType'>) => planType === PLAN_TYPE.free
/** Whether each period has an amount. The target is then their sum. */
export const hasAmounts = (plan: Pick<Terms, 'planType' | 'planWay'>) => !isFree(plan) && plan.planWay !== PLAN_WAY.free
export const rateOf = (saved: number, target: number | null) => round((saved * 100) / (target ?? 0), 2)

export const yearEndFrom = (start: string) => addDays(monthsOn(start, 12), -1)

/** What is wrong with the dates of a plan. Undefined if they are fine. */
export function datesComplaint(plan: Terms): string | undefined {
  if (isFree(plan)) return
  if (!plan.startDate) return '请选择开始日期'
  if (!plan.endDate) return '请选择结束日期'
  if (plan.endDate <= plan.startDate) return '结束日期需晚于开始日期'
  if (daysBetween(plan.startDate, plan.endDate) > 50 * 366) return '计划最长50年'
}

/** The length of a period that starts on this day. */
function lengthOf({ planType }: Pick<Terms, 'planType'>, start: string) {
  if (planType === PLAN_TYPE.month) return daysBetween(start, monthsOn(start, 1))
  return planType === PLAN_TYPE.week ? 7 : 1
}

/** The first day of each period. The last day of a monthly plan doesn't start another month. */
export function periodStarts(plan: Terms): string[] {
  if (isFree(plan) || datesComplaint(plan)) return []
  const { planType, startDate, endDate } = plan
  if (planType === PLAN_TYPE.day) return daysIn({ from: startDate, to: endDate })
  const last = planType === PLAN_TYPE.month ? addDays(endDate, -1) : endDate
  const starts = []
  for (let day = startDate; day <= last; day = addDays(day, lengthOf(plan, day))) starts.push(day)
  return starts
}

/**
 * The period of a day. Days before the first period belong to the first one, and days after the last to the last one, so that
 * every deposit has a row.
 */
export function periodIndex(starts: readonly string[], day: string): number {
  let [low, high] = [0, starts.length - 1]
  while (low < high) {
    const middle = Math.ceil((low + high) / 2)
    if (starts[middle]! <= day) low = middle
    else high = middle - 1
  }
  return low
}

/**
 * The first day of the period that the day belongs to. The deposits of a daily plan keep their own days, even outside the plan.
 */
const startOf = ({ planType }: Terms, starts: readonly string[], day: string) =>
  planType === PLAN_TYPE.day ? day : starts[periodIndex(starts, day)]!

/** The period that the day belongs to, with its length and the days whose deposits belong to it. */
export function periodOf(plan: Terms, starts: readonly string[], day: string) {
  const start = startOf(plan, starts, day)
  const days = lengthOf(plan, start)
  if (plan.planType === PLAN_TYPE.day) return { start, days, from: day, before: addDays(day, 1) }
  return { start, days, from: start === starts[0] ? '' : start, before: starts[starts.indexOf(start) + 1] ?? '~' }
}

/** Returns a function for the new days of deposits after the plan's start has changed. */
function movedAlong(before: Terms, after: Terms): (day: string) => string {
  const { planType, startDate, endDate } = before
  const isMoved = planType === after.planType && startDate && after.startDate
  if (isMoved && planType === PLAN_TYPE.week) return (day) => addDays(day, daysBetween(startDate, after.startDate))
  if (!isMoved || planType !== PLAN_TYPE.month) return (day) => day
  // The months of the old plan and of the new one.
  const [from, to] = [[startDate], [after.startDate]]
  for (let next = monthsOn(startDate, 1); next <= endDate; next = monthsOn(next, 1)) {
    from.push(next)
    to.push(monthsOn(to.at(-1)!, 1))
  }
  return (day) => addDays(to[periodIndex(from, day)]!, daysBetween(from[periodIndex(from, day)]!, day))
}

/** The deposits after the plan has changed. They move with its start, and stay in their week or month. */
export function movedDeposits(before: Terms, after: Terms, deposits: readonly Deposit[]): readonly Deposit[] {
  if (before.startDate === after.startDate) return deposits
  const newDay = movedAlong(before, after)
  return deposits.map((deposit) => {
    const time = newDay(deposit.time)
    return { ...deposit, time, days: daysBetween(time, newDay(addDays(deposit.time, deposit.days!))) }
  })
}

/** Returns the amount of a period by its number. Undefined as long as the plan has no amounts. */
function askedBy({ planWay, dayAmount, stepAmount }: Terms): ((i: number) => number) | undefined {
  const isRising = planWay === PLAN_WAY.rising
  const [first, step] = [toCents(dayAmount ?? 0), isRising ? toCents(stepAmount ?? 0) : 0]
  return first > 0 && (step > 0 || !isRising) ? (i) => (first + i * step) / 100 : undefined
}

/**
 * The deposits must be sorted, oldest first. A period with a deposit keeps the amount that was saved, and the others ask for the
 * amount that the plan has now. If the cycle has changed, the days of a longer period that was already paid ask for nothing more.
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
  /** The end of the days that a longer period has already paid for. */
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
      // Outside the plan there is only what was saved.
      if (number !== undefined) row.asked = asked(number)
      row.amount = row.realAmount ?? row.asked!
      total = addUp([total, row.amount])
      row.total = total
    }
    rows.push(row)
  }
  return rows
}

/** The message if the period isn't what the user's screen shows. */
export const PERIOD_CHANGED = '这一期已在别处改动，请看过再存'

/** The target of a plan that `hasAmounts`, which is the sum of its periods. 0 as long as there are no amounts. */
export const calMoney = (plan: Terms, deposits: readonly Deposit[] = []): number => scheduleOf(plan, deposits).at(-1)?.total ?? 0

declare module '../kinds' {
  interface Requests {
    listSavePlan: { status: 0 | 1 }
    /** `seen` is the amount that the screen shows for the period. */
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
