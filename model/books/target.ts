import { daysBetween } from '../day'
import { round, sum } from '../decimal'
import {
  type RecordOf,
  belongsTo,
  code,
  colour,
  day,
  decimal,
  flag,
  moment,
  ranged,
  recordKind,
  required,
  sign,
  text,
  versions,
  wordless,
} from '../fields'
import type { Save } from '../kinds'
import { versionOn } from '../versions'

export const TARGET_COLOUR = '#8DB596'
export const TARGET_ICON = 220

const step = required(ranged(decimal('增量'), 0.01, 999_999), '请输入增量')

/** Changing these fields doesn't affect the days before it. */
const rule = {
  endTime: day('结束时间'),
  /** 1 means that it is archived. */
  status: flag('状态'),
}

/** An amount that the user wants to reach step by step, until a certain day. */
export const target = recordKind('target', {
  ...rule,
  versions: versions(rule),
  name: required(text(20, '目标名称'), '请输入目标'),
  /** The total. */
  num: required(ranged(decimal('总量'), 0), '请输入总量'),
  /** The usual size of a step. */
  step,
  startTime: day('开始时间'),
  /** Its colour. */
  remark: colour('颜色', TARGET_COLOUR),
  checkedIcon: sign('图标', TARGET_ICON),
  /** The picture behind its card. */
  background: wordless(text(300, '背景')),
})

/** A step. Only its note and its time can change. To undo a step, the user makes one in the other direction. */
export const targetLog = recordKind('targetLog', {
  viewItemId: required(belongsTo('target', '目标')),
  remark: text(100, '心得'),
  /** The day that it belongs to. */
  time: required(day()),
  /** 1 is up, 0 is down. */
  status: code([1, 0], '方向'),
  step,
  /** The user can choose it. The steps are added up in this order. */
  createTime: required(moment('记录时间')),
})

export interface Target extends RecordOf<typeof target> {
  /** The sum of its steps. It may be negative or greater than the total. */
  progress: number
  iconUrl: string
  /** The same as `startTime` and `endTime`. The widgets use these names. */
  startDate: string
  endDate: string
}
export interface Step extends RecordOf<typeof targetLog> {
  /** The progress after this step. */
  result: number
}

export type Move = Pick<Step, 'status' | 'step'>
const signed = ({ status, step }: Move) => (status ? step : -step)

export const progressOf = (steps: readonly Move[]) => sum(steps.map(signed))

/**
 * How much a day's steps have added. If it is above 0, the day is done, and undoing the day takes all of it back. Anything that
 * is subtracted beyond that corrects other days. The steps are added up in the order in which they were entered, not by their
 * times. So undoing a day also removes a step that was set to this evening.
 */
export function gainOf(steps: readonly (Move & Pick<Step, 'id'>)[]) {
  let gain = 0
  for (const step of steps.toSorted((a, b) => a.id - b.id)) gain = Math.max(0, sum([gain, signed(step)]))
  return gain
}

/** Each step with the progress after it, oldest first. */
export function withResults<S extends Move>(steps: readonly S[]) {
  let result = 0
  return steps.map((step) => {
    result = sum([result, signed(step)])
    return { ...step, result }
  })
}

type Amounts = Pick<Target, 'progress' | 'num'>

/** A whole number without limits. 0 if the total is 0. It is never rounded up to 100. */
export const percentReached = ({ progress, num }: Amounts) => Math.min(round((progress / num) * 100), progress < num ? 99 : Infinity)
export const remaining = ({ progress, num }: Amounts) => Math.max(0, sum([num, -progress]))
export const isCompleted = (amounts: Amounts) => percentReached(amounts) >= 100

export type TargetState = 'running' | 'expired' | 'completed'

/** On its last day, a target is still running. */
export function stateOf(one: Amounts & Pick<Target, 'endTime'>, today: string): TargetState {
  if (isCompleted(one)) return 'completed'
  return one.endTime && one.endTime < today ? 'expired' : 'running'
}

/**
 * Whether the target runs on the day. The first and the last day count. Days while it was archived don't, nor do the days between
 * an old end and a later one.
 */
export function runsOn({ startTime, versions }: Pick<Target, 'startTime' | 'versions'>, day: string) {
  const { endTime, status } = versionOn(versions, day)
  return !status && startTime <= day && (!endTime || day <= endTime)
}

/** Once it is completed, it can't be late or urgent. */
export function daysText({ endTime, ...amounts }: Amounts & Pick<Target, 'endTime'>, today: string): string {
  if (!endTime || isCompleted(amounts)) return ''
  const days = daysBetween(today, endTime)
  if (!days) return '今天截止'
  return days < 0 ? `已超期 ${-days} 天` : `剩余 ${days} 天`
}

declare module '../kinds' {
  interface Views {
    target: Target
    targetLog: Step
  }
  interface Requests {
    /** `queryMonth` 1 is the week around `reviewTime`, 2 the month. */
    listTargetMonthList: { userId?: Id; queryMonth: 1 | 2; reviewTime: string }
    /**
     * `isTick` says that the phone showed the day as open. If it has been marked on another device in the meantime, nothing is
     * added.
     */
    updateTargetLog: Save<'targetLog'> & { isTick?: boolean }
    updateTargetLogRemark: { id: Id; userId?: Id; remark?: string; createTime?: string; revision?: number }
  }
  interface Answers {
    listTargetMonthList: Target[]
  }
}
