import { commaList } from '../commaList'
import { WEEK_CHARS, daysBetween, daysFrom, isDay, minuteOf, readMoment } from '../day'
import { sum } from '../decimal'
import { formKind } from '../editable'
import {
  type RecordOf,
  belongsTo,
  choice,
  clock,
  colour,
  day,
  fitting,
  flag,
  listed,
  moment,
  ranged,
  recordKind,
  required,
  sign,
  text,
  versions,
  whole,
  worded,
  wordless,
} from '../fields'
import { REPEAT, type RepeatCodes, occursOn, readRepeat } from '../repeat'
import { type } from '../type'
import { heldSince, versionOn } from '../versions'

/** The code of the category "subjects". Exam grades use the same subjects. */
export const SUBJECTS = '803'
/** The colour of a subject is stored as its remark. */
export const subject = formKind(type, { remark: colour() })

const PALETTE = ['#8B89A9', '#7BA0A9', '#A9907E', '#9CAF88', '#C4A4A4', '#8FA9B9']
/** The colour of the card or row at this position, if its record has none. */
export const studyColour = (place = 0) => PALETTE[place % PALETTE.length]!

/** The index is a task's `category`. */
export const TASK_KINDS = ['时间型', '进度型'] as const

export const plan = recordKind('plan', {
  name: required(text(32, '计划名称'), '请输入计划名称'),
  startTime: required(day('开始时间'), '请选择开始时间'),
  endTime: required(day('结束时间'), '请选择结束时间'),
  remark: text(100, '备注'),
  /** 1 means that it is archived. */
  status: flag('状态'),
})

/** Reviews follow the forgetting curve. */
const [ONCE, DAILY, WEEKLY, MONTHLY, INTERVAL, REVIEWS] = [0, 1, 2, 3, 4, 5] as const
const CODES: RepeatCodes = { codes: { [DAILY]: 'day', [WEEKLY]: 'week', [MONTHLY]: 'month', [INTERVAL]: 'interval' }, sunday: 1 }

/** Changing these fields doesn't affect the days before it. */
const rule = {
  startTime: clock('开始时间'),
  endTime: clock('结束时间'),
  /** A task without a rule is due every day. */
  repeatType: worded(ranged(sign('重复方式'), ONCE, REVIEWS), (_, values): string => ruleText(values as unknown as Rule)),
  repeatTime: wordless(text(100, '重复日期')),
}

export const planDetail = recordKind(
  'planDetail',
  {
    ...rule,
    versions: versions(rule, REPEAT),
    planId: required(belongsTo('plan', '计划')),
    /** 0 is a task with a subject and a time. 1 is a task that is only ticked off. */
    category: flag('任务类型', TASK_KINDS),
    name: required(text(50, '任务内容'), '请输入任务内容'),
    type: choice('type', '科目'),
    /** Its colour. */
    remark: colour(),
    duration: ranged(whole('时长'), 0, 1440),
  },
  { together: [REPEAT] },
)

export const planDetailLog = recordKind(
  'planDetailLog',
  {
    planDetailId: required(belongsTo('planDetail', '学习任务')),
    startTime: required(moment('开始时间')),
    endTime: required(moment('结束时间')),
    /** How long the user has studied, without the pauses. */
    duration: required(ranged(whole('时长'), 0)),
    remark: text(200, '备注'),
    /** The day on which it started. */
    time: day(),
  },
  { together: [['startTime', 'endTime', 'duration']] },
)

const taskIds = () => listed(fitting(text(5000, '完成记录'), (ids) => ids.split(',').every((id) => /^\d+$/.test(id))))

/** What the user has written and ticked off on one day of a plan. */
export const planLog = recordKind('planLog', {
  planId: required(belongsTo('plan', '计划')),
  time: required(day()),
  achieve: text(600, '今日成就'),
  reflect: text(600, '今日反思'),
  timeLogs: taskIds(),
  proLogs: taskIds(),
})

export type Plan = RecordOf<typeof plan>
export type Task = RecordOf<typeof planDetail>
export type StudyEntry = RecordOf<typeof planDetailLog>
export type Summary = RecordOf<typeof planLog>

export interface ListedPlan extends Plan {
  detailCount: number
  /** The percentage of days on which its tasks were due and done. */
  process: number
  /** The names of its subjects, joined by commas. */
  typeName: string
}

/** A task as it was on that day. */
export interface DueTask extends Task {
  typeName: string
  color: string
  planStartTime: string
  planEndTime: string
  planDetailLogs: StudyEntry[]
  isLog: 0 | 1
  proDays: number
}

export interface PlanDayReply {
  plan: Plan
  total: number
  /** The days since the start of the plan. It is negative before the start, and greater than `total` after the end. */
  current: number
  planDetails: DueTask[]
  planLog: Partial<Summary>
  /** The minutes by subject. */
  typeCount: Record<string, number>
}

type Times = Pick<Plan, 'startTime' | 'endTime'>
type Rule = Pick<Task, 'repeatType' | 'repeatTime'>

export const subjectsOf = ({ typeName }: ListedPlan) => commaList(typeName).filter((name) => name !== 'null')

export const planDays = ({ startTime, endTime }: Times) => Math.max(0, daysBetween(startTime, endTime))
export const daysLeft = ({ total, current }: Pick<PlanDayReply, 'total' | 'current'>) => Math.min(total, Math.max(0, total - current))

export function planComplaint(dates: Times) {
  if (dates.endTime <= dates.startTime) return '结束时间不能早于开始时间'
  // The progress is calculated day by day, so a plan can't be endless.
  return planDays(dates) > 20 * 366 ? '计划周期不能超过20年' : ''
}

/** 0 if the task has no time, or if the end isn't after the start. */
export const plannedMinutes = ({ startTime, endTime }: Partial<Times>) =>
  startTime && endTime ? Math.max(0, minuteOf(endTime) - minuteOf(startTime)) : 0

export const loggedMinutes = (entries: readonly Pick<StudyEntry, 'duration'>[]) => sum(entries.map(({ duration }) => duration))

type Sitting = Pick<StudyEntry, 'startTime' | 'endTime' | 'duration'>
/**
 * The minutes from start to end. If an entry's times haven't changed, it keeps its own minutes, which don't include pauses. If
 * the end is before the start, nothing changes.
 */
export function studyMinutes({ startTime, endTime, duration }: Sitting, log?: Sitting) {
  if (log?.startTime === startTime && log.endTime === endTime) return log.duration
  const minutes = Math.floor((+readMoment(endTime) - +readMoment(startTime)) / 60_000)
  return endTime > startTime ? minutes : duration
}

/** A percentage of at most 100. */
export function completionRate(task: Times, logged: number) {
  const planned = plannedMinutes(task)
  return planned && Math.min(100, Math.round((logged * 100) / planned))
}

/** The field of a day's log that stores the tick for the task. */
export const ticksOf = ({ category }: Pick<Task, 'category'>) => (category ? 'proLogs' : 'timeLogs')

const REVIEW_DAYS = [0, 1, 2, 4, 7, 15, 30]

type Lasting = Pick<Task, 'versions'>

/** The day of a task that doesn't repeat. */
const onlyDay = ({ repeatType, repeatTime }: Rule) => (repeatType === ONCE ? repeatTime : '')

/** The versions that apply to its days. If it is only on one day, that day always has the newest times that it was given. */
export const versionsOf = ({ versions }: Lasting) =>
  versions.map((rule) => {
    const day = onlyDay(rule)
    return day ? { ...versions.findLast((later) => onlyDay(later) === day)!, from: rule.from } : rule
  })

/**
 * Returns a function that tells whether a day belongs to the rule. Intervals and reviews are counted from the day on which the
 * rule was set, or from the start of the plan if that is later.
 */
function ruleDays(rule: Rule, set: string, { startTime, endTime }: Times) {
  const { repeatType, repeatTime } = rule
  if (onlyDay(rule)) return (day: string) => day === repeatTime
  const countsSinceSet = repeatType === INTERVAL || repeatType === REVIEWS
  const first = countsSinceSet && set > startTime ? set : startTime
  if (repeatType === REVIEWS) return (day: string) => day <= endTime && REVIEW_DAYS.includes(daysBetween(first, day))
  const repeat = readRepeat(CODES, repeatType || DAILY, repeatTime)
  return (day: string) => occursOn(repeat, day, first, endTime)
}

/**
 * Returns a function that tells whether the task is due on a day. If a task that doesn't repeat is moved, it disappears from its
 * old day. Any other task keeps its past days.
 */
export function dueRule({ versions }: Lasting, plan: Times) {
  const moved = onlyDay(versions.at(-1)!)
  const rules = versions.map((rule) => ({
    from: rule.from,
    isDue: moved && onlyDay(rule) ? () => false : ruleDays(rule, heldSince(versions, rule.from, REPEAT), plan),
  }))
  return (day: string) => day === moved || versionOn(rules, day).isDue(day)
}

/** All days on which a task is due. They are days of the plan, but a task that doesn't repeat may be on another day. */
export function dueDays(task: Lasting, plan: Times): string[] {
  const days = daysFrom(plan.startTime, planDays(plan) + 1)
  const only = onlyDay(task.versions.at(-1)!)
  if (only && !days.includes(only)) days.push(only)
  return days.filter(dueRule(task, plan))
}

export function ruleComplaint({ repeatType, repeatTime }: Rule) {
  const areUpTo = (most: number) => repeatTime.split(',').every((n) => /^\d+$/.test(n) && +n >= 1 && +n <= most)
  if (repeatType === ONCE && repeatTime && !isDay(repeatTime)) return '请选择执行日期'
  if (repeatType === WEEKLY && !areUpTo(7)) return '请选择每周重复星期'
  if (repeatType === MONTHLY && !areUpTo(31)) return '请选择每月重复日期'
  return repeatType === INTERVAL && !/^[1-9]\d{0,3}$/.test(repeatTime) ? '请输入正确的间隔天数' : ''
}

/** The name of a weekday by its code: 1 is Sunday, 7 is Saturday. */
export const weekName = (id: number | string) => `周${WEEK_CHARS[+id - 1]}`

export function ruleText({ repeatType, repeatTime }: Rule): string {
  const listed = (name: (piece: string) => string) => commaList(repeatTime).map(name).join('、')
  switch (repeatType) {
    case ONCE:
      return repeatTime ? `执行日期: ${repeatTime}` : '不重复'
    case DAILY:
      return '每日重复'
    case WEEKLY:
      return `每周 (${listed(weekName)})`
    case MONTHLY:
      return `每月 (${listed((day) => `${day}号`)})`
    case INTERVAL:
      return `每隔 ${repeatTime} 天`
    case REVIEWS:
      return '艾宾浩斯复习'
    default:
      return ''
  }
}

declare module '../kinds' {
  interface Views {
    plan: ListedPlan
    planDetailLog: StudyEntry & { name: string; icon: string }
  }
  interface Requests {
    listPlanDetailLog: ListRequest<'planDetailLog'> & { queryTime?: string }
    listPlanLogDetail: { userId?: Id; planId: Id; queryTime: string }
    appCountPlan: { id: Id; queryDay: string; queryType: number }
  }
  interface Answers {
    listPlanLogDetail: PlanDayReply
    /** The minutes by subject. */
    appCountPlan: { detail: Record<string, { duration: number; typeColour: string }> }
  }
}
