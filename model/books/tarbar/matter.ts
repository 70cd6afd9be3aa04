import { addDays } from '../../day'
import {
  type RecordOf,
  choice,
  clock,
  code,
  day as oneDay,
  dayAndTime,
  flag,
  json,
  moment,
  recordKind,
  required,
  sign,
  silencing,
  text,
  versions,
  wordless,
} from '../../fields'
import { type Repeat, type RepeatCodes, nextDay, occursOn, readRepeat } from '../../repeat'
import { type Shaped, is } from '../../shape'
import { versionOn } from '../../versions'

/** When a matter repeats. Weekdays start at 1 for Sunday, and the lists are joined by commas. */
const days = is.optional(is.text(4000))
const matterRepeat = is.either(
  is.object({ type: is.oneOf(0, 1), repeatDays: days }),
  is.object({ type: is.oneOf(2), repeatWeeks: days }),
  is.object({ type: is.oneOf(3), repeatMonths: days }),
  is.object({ type: is.oneOf(4), repeatYear: days }),
)
export type MatterRepeat = Shaped<typeof matterRepeat>

/** The category of matters that have none of their own. */
export const DEFAULT_CLASS = 1

const REPEAT_CODES: RepeatCodes = { codes: { 0: 'once', 1: 'day', 2: 'week', 3: 'month', 4: 'year' }, sunday: 1 }

/** The fields in which a rule lists its days, joined by commas. Some records use the second name. */
const LISTS: Record<number, [name: string, otherwise: string]> = {
  2: ['repeatWeeks', 'repeat_weeks'],
  3: ['repeatMonths', 'repeat_months'],
  4: ['repeatYear', 'repeat_years'],
}
function repeatDetail(rule: MatterRepeat | null | undefined): string {
  const lists = { ...rule } as Record<string, string | undefined>
  const [name = '', otherwise = ''] = LISTS[rule?.type ?? 0] ?? []
  return lists[name] || lists[otherwise] || ''
}

/** Changing these fields doesn't affect the days before it. */
const rule = { matterRepeat: json(matterRepeat, '重复规则') }

/** Something to do, in one of the four quadrants of importance and urgency. */
export const matter = recordKind('matter', {
  categoryId: { ...choice('matterType', '分类'), empty: DEFAULT_CLASS },
  title: required(text(100, '标题'), '请输入事项标题'),
  remark: text(200, '描述'),
  startTime: dayAndTime('开始时间'),
  warnTime: clock('提醒时间'),
  endTime: oneDay('结束日期'),
  ...rule,
  versions: versions(rule),
  typeId: code([1, 2, 3, 4], '优先级'),
  /** The ids of the reminder's calendar events, joined by commas. */
  eventIds: text(4000, '日历事件'),
  isComplete: silencing(flag('完成')),
  completeTime: moment('完成时间'),
})
export type Matter = RecordOf<typeof matter>

/** A category of matters. The categories 1 and 2 are shared by all. */
export const matterType = recordKind('matterType', {
  name: text(20, '分类名称'),
  icon: wordless(text(40, '图标', 'tn-icon-order')),
  background: text(20, '颜色', '#F8BCB1'),
})

/** The mark in the View tab that something was done on a day. `type` is the kind of the record: "matter" or "event". */
export const dayView = recordKind('dayView', {
  type: text(10, '类型', 'matter'),
  viewItemId: sign('记录'),
  time: oneDay(),
  status: flag('状态'),
})

/** A matter with the days of a period on which it is due. The value is 1 if it was done. */
export interface MatterLog {
  matter: Matter
  log: Record<string, 0 | 1>
}

export const repeatOf = (rule: MatterRepeat | null | undefined): Repeat => readRepeat(REPEAT_CODES, rule?.type, repeatDetail(rule))

/** Whether the rule needs chosen days, but none has been chosen. */
export const lacksDays = (rule: MatterRepeat) => rule.type > 1 && !repeatDetail(rule)

/** The day of a matter that only has one. */
export const onlyDay = ({ matterRepeat, startTime, endTime }: Matter) =>
  !matterRepeat?.type && endTime <= startTime ? startTime.slice(0, 10) : undefined

/**
 * Whether the matter is due on the day. If it doesn't repeat, it has the days that are set now. If it repeats, each day follows
 * the rule that it had at the time, and there are no more days once the whole matter is done.
 */
export function fallsOn({ startTime, endTime, matterRepeat, versions, isComplete, completeTime }: Matter, day: string): boolean {
  const first = startTime.slice(0, 10)
  if (repeatOf(matterRepeat).each === 'once') return day >= first && day <= (endTime > first ? endTime : first)
  const repeat = repeatOf(versionOn(versions, day).matterRepeat)
  return occursOn(repeat, day, first, endTime) && !(isComplete && completeTime && day > completeTime.slice(0, 10))
}

/**
 * Whether the finished matter was done on this day, which must be one of its days. If it doesn't repeat, it was done on all of
 * them. If it repeats, it was only done on the last day, and the days that were missed before that stay missed.
 */
export function wasDoneOn(matter: Matter, day: string): boolean {
  const { isComplete, completeTime, matterRepeat } = matter
  if (!isComplete || !completeTime || repeatOf(matterRepeat).each === 'once') return !!isComplete
  return !nextDay(addDays(day, 1), (later) => fallsOn(matter, later), completeTime.slice(0, 10))
}

declare module '../../kinds' {
  interface Answers {
    listMatterList: MatterLog[]
  }
}
