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

/** When a matter comes back. Week days are counted from 1 = Sunday; the lists are joined by ",". */
const days = is.optional(is.text(4000))
const matterRepeat = is.either(
  is.object({ type: is.oneOf(0, 1), repeatDays: days }),
  is.object({ type: is.oneOf(2), repeatWeeks: days }),
  is.object({ type: is.oneOf(3), repeatMonths: days }),
  is.object({ type: is.oneOf(4), repeatYear: days }),
)
export type MatterRepeat = Shaped<typeof matterRepeat>

/** The class of matters without one of their own. */
export const DEFAULT_CLASS = 1

const REPEAT_CODES: RepeatCodes = { codes: { 0: 'once', 1: 'day', 2: 'week', 3: 'month', 4: 'year' }, sunday: 1 }

/** Where a rule lists its days, joined by ",". Some records write the names another way. */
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

/** What a change doesn't touch on the days before it. */
const rule = { matterRepeat: json(matterRepeat, '重复规则') }

/** Something to be done, in one of the four quadrants of importance and urgency. */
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
  /** Calendar events of the reminder, joined by ",". */
  eventIds: text(4000, '日历事件'),
  isComplete: silencing(flag('完成')),
  completeTime: moment('完成时间'),
})
export type Matter = RecordOf<typeof matter>

/** A class of matters. Classes 1 and 2 are everybody's. */
export const matterType = recordKind('matterType', {
  name: text(20, '分类名称'),
  icon: wordless(text(40, '图标', 'tn-icon-order')),
  background: text(20, '颜色', '#F8BCB1'),
})

/** Whether something was done on one day, as the View tab marks it. `type` is the record's kind: "matter" or "event". */
export const dayView = recordKind('dayView', {
  type: text(10, '类型', 'matter'),
  viewItemId: sign('记录'),
  time: oneDay(),
  status: flag('状态'),
})

/** A matter and the days of a period on which it falls, each 1 when it was done. */
export interface MatterLog {
  matter: Matter
  log: Record<string, 0 | 1>
}

export const repeatOf = (rule: MatterRepeat | null | undefined): Repeat => readRepeat(REPEAT_CODES, rule?.type, repeatDetail(rule))

/** A rule on chosen days for which none has been chosen. */
export const lacksDays = (rule: MatterRepeat) => rule.type > 1 && !repeatDetail(rule)

/** The day of a matter that has no other. */
export const onlyDay = ({ matterRepeat, startTime, endTime }: Matter) =>
  !matterRepeat?.type && endTime <= startTime ? startTime.slice(0, 10) : undefined

/**
 * Whether the matter is to be done on the day. What happens once has the days that it has now; what repeats keeps the rule
 * that each day had, and has no days after it was completed as a whole.
 */
export function fallsOn({ startTime, endTime, matterRepeat, versions, isComplete, completeTime }: Matter, day: string): boolean {
  const first = startTime.slice(0, 10)
  if (repeatOf(matterRepeat).each === 'once') return day >= first && day <= (endTime > first ? endTime : first)
  const repeat = repeatOf(versionOn(versions, day).matterRepeat)
  return occursOn(repeat, day, first, endTime) && !(isComplete && completeTime && day > completeTime.slice(0, 10))
}

/**
 * Whether the completed matter was done on the day, one of its own. What happens once was done on all of its days; what
 * repeats only on the last one: the days that were missed before stay missed.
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
