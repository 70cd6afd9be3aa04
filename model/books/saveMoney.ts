import { channelsOf } from '../colour'
import { addDays, addMonths, daysBetween, monthOf } from '../day'
import { round } from '../decimal'
import { type RecordOf, code, day, fitting, flag, money, ranged, record, ref, required, text, versions } from '../fields'
import { groupBy } from '../group'
import { addUp, toCents } from '../money'
import { versionOn } from '../versions'

export const PLAN_COLOUR = '#7BAF7B'
export const PLAN_TYPE = { day: 0, week: 1, month: 2, free: 3 } as const
export const PLAN_WAY = { fixed: 0, rising: 1, free: 2 } as const

const planDay = (label: string) => fitting(day(label), (day) => day >= '1900' && day < '2200', `${label}超出范围`)

/** What a change doesn't touch in the periods that are over. */
const amounts = {
  /** Of every period, or of the first when the amounts rise by `stepAmount`. */
  dayAmount: money('金额'),
  stepAmount: money('增量'),
}

export const savePlan = record(
  'savePlan',
  {
    name: required(text(20, '计划名称'), '请输入计划名称'),
    targetAmount: money('目标金额'),
    ...amounts,
    versions: versions(amounts),
    startDate: planDay('开始日期'),
    endDate: planDay('结束日期'),
    /** The path of a catalogue picture. */
    icon: text(200, '图标'),
    color: fitting(text(7, '颜色', PLAN_COLOUR), (colour) => !!channelsOf(colour)),
    planType: code([0, 1, 2, 3], '周期类型'),
    planWay: code([0, 1, 2], '存钱方式'),
    /** 1 is archived. */
    status: flag('状态'),
  },
  {
    together: [
      ['planType', 'planWay', 'dayAmount', 'stepAmount', 'targetAmount'],
      ['startDate', 'endDate'],
    ],
  },
)

export const saveMoney = record('saveMoney', {
  planId: required(ref('savePlan', '存钱计划')),
  time: required(day('存入日期')),
  amount: required(ranged(money('金额'), 0), '请输入金额'),
  /** The yearly rate in percent, as typed. */
  remark: fitting(text(10, '年化利率'), (rate) => /^(\d+\.?\d*|\.\d+)$/.test(rate.trim()), '年化利率不是有效的数字'),
})

type StoredPlan = RecordOf<typeof savePlan>
type Deposit = Pick<RecordOf<typeof saveMoney>, 'id' | 'time' | 'amount' | 'remark'>
/** What a schedule follows from. */
export type Terms = Pick<StoredPlan, 'planType' | 'planWay' | 'dayAmount' | 'stepAmount' | 'startDate' | 'endDate'> &
  Partial<Pick<StoredPlan, 'versions'>>

export interface SavePlan extends StoredPlan {
  haveAmount: number
  haveAmountRate: number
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
  amount?: number
  total?: number
  realAmount?: number
  realTotal?: number
  week?: number
  month?: number
  data?: { id: number; remark: string }
}

export const isFree = ({ planType }: Pick<Terms, 'planType'>) => planType === PLAN_TYPE.free
/** Each period has its amount, and the target is their sum. */
export const hasAmounts = (plan: Pick<Terms, 'planType' | 'planWay'>) => !isFree(plan) && plan.planWay !== PLAN_WAY.free
export const rateOf = (saved: number, target: number | null) => round((saved * 100) / (target ?? 0), 2)

/** The same day so many months on; what a short month lacks runs over into the next (31 January: 3 March). */
const monthsOn = (day: string, n: number) => addDays(`${addMonths(monthOf(day), n)}-01`, +day.slice(8) - 1)
export const yearEndFrom = (start: string) => addDays(monthsOn(start, 12), -1)

/** Why a plan's dates can't be laid out. */
export function datesComplaint(plan: Terms): string | undefined {
  if (isFree(plan)) return
  if (!plan.startDate) return '请选择开始日期'
  if (!plan.endDate) return '请选择结束日期'
  if (plan.endDate <= plan.startDate) return '结束日期需晚于开始日期'
  if (daysBetween(plan.startDate, plan.endDate) > 50 * 366) return '计划最长50年'
}

/** The first day of each period. The last day of a monthly plan begins no month of its own. */
export function periodStarts(plan: Terms): string[] {
  if (isFree(plan) || datesComplaint(plan)) return []
  const { planType, startDate, endDate } = plan
  const starts = []
  if (planType === PLAN_TYPE.month) for (let day = startDate; day < endDate; day = monthsOn(day, 1)) starts.push(day)
  else for (let day = startDate; day <= endDate; day = addDays(day, planType === PLAN_TYPE.week ? 7 : 1)) starts.push(day)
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

/**
 * The period that holds a day, by its first day, and the first day after it. A daily plan's deposits keep their days,
 * also those outside the plan.
 */
export function periodOf(plan: Terms, starts: readonly string[], day: string): { start: string; from: string; before: string } {
  if (plan.planType === PLAN_TYPE.day) return { start: day, from: day, before: addDays(day, 1) }
  const i = periodIndex(starts, day)
  return { start: starts[i]!, from: i ? starts[i]! : '', before: starts[i + 1] ?? '~' }
}

/** The day of a deposit after its plan was corrected to begin on another one: it moves along, and stays in its week or month. */
export function movedAlong(day: string, before: Terms, after: Terms): string {
  const { planType, startDate, endDate } = before
  if (planType !== after.planType || !startDate || !after.startDate) return day
  if (planType === PLAN_TYPE.week) return addDays(day, daysBetween(startDate, after.startDate))
  if (planType !== PLAN_TYPE.month) return day
  let [from, to] = [startDate, after.startDate]
  for (let next = monthsOn(from, 1); next <= day && next <= endDate; next = monthsOn(from, 1)) [from, to] = [next, monthsOn(to, 1)]
  return addDays(to, daysBetween(from, day))
}

/** What each period asks for, in cents; nothing while the terms give no amounts. */
function plannedCents(plan: Terms, starts: readonly string[]): number[] {
  const isRising = plan.planWay === PLAN_WAY.rising
  const read = ({ dayAmount, stepAmount }: Pick<Terms, 'dayAmount' | 'stepAmount'>) => {
    const [first, step] = [toCents(dayAmount ?? 0), isRising ? toCents(stepAmount ?? 0) : 0]
    return first > 0 && (step > 0 || !isRising) ? { first, step } : undefined
  }
  const now = read(plan)
  if (!now) return []
  return starts.map((_, i) => {
    const end = i + 1 < starts.length ? addDays(starts[i + 1]!, -1) : plan.endDate
    const { first, step } = (plan.versions && read(versionOn(plan.versions, end))) ?? now
    return first + i * step
  })
}

/** The target of a plan that `hasAmounts`; 0 while its terms give none. */
export const calMoney = (plan: Terms): number => plannedCents(plan, periodStarts(plan)).reduce((sum, cents) => sum + cents, 0) / 100

/** `deposits` come oldest first. */
export function scheduleOf(plan: Terms, deposits: readonly Deposit[]): SavePlanPeriod[] {
  let saved = 0
  function real(held: readonly Deposit[]) {
    const realAmount = addUp(held.map(({ amount }) => amount))
    saved = addUp([saved, realAmount])
    const { id, remark } = held.at(-1)!
    return { realAmount, realTotal: saved, data: { id, remark } }
  }
  if (isFree(plan)) return deposits.map((deposit) => ({ date: deposit.time, ...real([deposit]) }))

  const starts = periodStarts(plan)
  const held = groupBy(deposits, ({ time }) => periodOf(plan, starts, time).start)
  const cents = plannedCents(plan, starts)
  let total = 0
  const planned = starts.map((date, i) => ({
    date,
    ...(plan.planType === PLAN_TYPE.week && { week: i }),
    ...(plan.planType === PLAN_TYPE.month && { month: i }),
    ...(hasAmounts(plan) && { amount: cents[i]! / 100, total: (total += cents[i]!) / 100 }),
  }))
  const isOutside = (date: string) => date < plan.startDate || date > plan.endDate
  const rows: SavePlanPeriod[] = [...planned, ...[...held.keys()].filter(isOutside).map((date) => ({ date }))]
  return rows.sort((a, b) => (a.date < b.date ? -1 : 1)).map((row) => (held.has(row.date) ? { ...row, ...real(held.get(row.date)!) } : row))
}

declare module '../kinds' {
  interface Kinds {
    savePlan: StoredPlan
    saveMoney: RecordOf<typeof saveMoney>
  }
  interface Requests {
    listSavePlan: { status: 0 | 1 }
    updateSavePlanStatus: { id: Id; status: 0 | 1 }
    appPlanDetail: { id: Id }
  }
  interface Answers {
    listSavePlan: SavePlans
    appPlanDetail: SavePlan
    detailSavePlan: SavePlanPeriod[]
  }
}
