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

/** What a change doesn't touch on the days before it. */
const rule = {
  endTime: day('结束时间'),
  /** 1 archived. */
  status: flag('状态'),
}

/** An amount to reach, step by step, between two days. */
export const target = recordKind('target', {
  ...rule,
  versions: versions(rule),
  name: required(text(20, '目标名称'), '请输入目标'),
  /** The total. */
  num: required(ranged(decimal('总量'), 0), '请输入总量'),
  /** What a step moves unless it says otherwise. */
  step,
  startTime: day('开始时间'),
  /** Its colour. */
  remark: colour('颜色', TARGET_COLOUR),
  checkedIcon: sign('图标', TARGET_ICON),
  /** A picture behind its card. */
  background: wordless(text(300, '背景')),
})

/** One step. Nothing but its note and its time ever changes: a step is undone by a step the other way. */
export const targetLog = recordKind('targetLog', {
  viewItemId: required(belongsTo('target', '目标')),
  remark: text(100, '心得'),
  /** The day for which it counts. */
  time: required(day()),
  /** 1 up, 0 down. */
  status: code([1, 0], '方向'),
  step,
  /** Chosen by the user; steps are summed in this order. */
  createTime: required(moment('记录时间')),
})

export interface Target extends RecordOf<typeof target> {
  /** The net of its steps: it may fall below 0 and rise above the total. */
  progress: number
  iconUrl: string
  /** `startTime` and `endTime`, as the widgets name them. */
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
 * How far a day's steps have brought the target: above 0 the day counts as done, and taking it back takes all of it. What
 * is taken off beyond that corrects other days. They go in the order in which they were entered, whatever times they bear:
 * who takes a day back says that it has no step, also none of this evening.
 */
export function gainOf(steps: readonly (Move & Pick<Step, 'id'>)[]) {
  let gain = 0
  for (const step of steps.toSorted((a, b) => a.id - b.id)) gain = Math.max(0, sum([gain, signed(step)]))
  return gain
}

/** Each step with the progress after it; oldest first. */
export function withResults<S extends Move>(steps: readonly S[]) {
  let result = 0
  return steps.map((step) => {
    result = sum([result, signed(step)])
    return { ...step, result }
  })
}

type Amounts = Pick<Target, 'progress' | 'num'>

/** Whole and without bounds; 0 of a total of 0. What falls short of the total is never rounded up to 100. */
export const percentReached = ({ progress, num }: Amounts) => Math.min(round((progress / num) * 100), progress < num ? 99 : Infinity)
export const remaining = ({ progress, num }: Amounts) => Math.max(0, sum([num, -progress]))
export const isCompleted = (amounts: Amounts) => percentReached(amounts) >= 100

export type TargetState = 'running' | 'expired' | 'completed'

/** The end day itself is still running. */
export function stateOf(one: Amounts & Pick<Target, 'endTime'>, today: string): TargetState {
  if (isCompleted(one)) return 'completed'
  return one.endTime && one.endTime < today ? 'expired' : 'running'
}

/** Whether the day is one of its days, the first and the last included. None is between an end that was reached and a later one, nor in the archive. */
export function runsOn({ startTime, versions }: Pick<Target, 'startTime' | 'versions'>, day: string) {
  const { endTime, status } = versionOn(versions, day)
  return !status && startTime <= day && (!endTime || day <= endTime)
}

/** Nothing is late or pressing once it is completed. */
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
    /** `queryMonth` 1 is the week, 2 the month around `reviewTime`. */
    listTargetMonthList: { userId?: Id; queryMonth: 1 | 2; reviewTime: string }
    /** `isTick`: the phone showed the day as open. Where another has marked it meanwhile, it adds nothing. */
    updateTargetLog: Save<'targetLog'> & { isTick?: boolean }
    updateTargetLogRemark: { id: Id; userId?: Id; remark?: string; createTime?: string; revision?: number }
  }
  interface Answers {
    listTargetMonthList: Target[]
  }
}
