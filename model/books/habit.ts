import { commaList } from '../commaList'
import { type QueryType, isClock, monthDays } from '../day'
import { twoDigits } from '../decimal'
import {
  type Field,
  type RecordOf,
  belongsTo,
  code,
  colour,
  day,
  fitting,
  flag,
  listed,
  ranged,
  recordKind,
  required,
  sign,
  silencing,
  text,
  versions,
  whole,
  worded,
  wordless,
} from '../fields'
import type { Save } from '../kinds'
import { REPEAT, type RepeatCodes, occursOn, readRepeat, repeatWords } from '../repeat'
import { heldSince, savedAs, versionOn } from '../versions'

/** Habits are grouped by the time of day. A habit's `type` is an index into this list. */
export const HABIT_GROUPS = ['全天', '上午', '下午', '晚上'] as const

const listThat = (fits: (entry: string) => boolean) => (list: string) => commaList(list).every(fits)

const count = ranged(whole('打卡次数', 1), 0)
/** A missing goal and 0 mean once a day. */
const dailyGoal: Field<number> = { ...count, read: (value) => count.read(value) || 1, show: Number }

const CODES: RepeatCodes = { codes: { 0: 'week', 1: 'interval', 3: 'month' }, sunday: 0 }

/** Changing these fields doesn't affect the days before it. */
const rule = {
  /** 0 repeats on weekdays (0 is Sunday), 1 every few days, and 3 on days of the month. `repeatTime` lists them. */
  repeatType: worded(code([0, 1, 3], '打卡频次'), repeatWords(CODES)),
  repeatTime: wordless(
    fitting(
      text(100, '打卡频次', '1,2,3,4,5,6,0'),
      listThat((entry) => /^\d{1,4}$/.test(entry)),
    ),
  ),
  /** How many check-ins a day needs to reach the goal. */
  repeatNum: dailyGoal,
  /** 1 means that it is archived. */
  status: silencing(flag('状态')),
}

export const habit = recordKind(
  'habit',
  {
    ...rule,
    versions: versions(rule, REPEAT),
    name: text(20, '习惯名称'),
    background: colour('颜色', '#9FC59F'),
    checkedIcon: sign('图标', 220),
    /** Every check-in asks for a note. */
    isLog: flag('打卡后弹出日志'),
    /** The motto. */
    remark: text(100, '激励语'),
    warnTime: listed(fitting(text(1200, '提醒时间'), listThat(isClock))),
    type: worded(code([0, 1, 2, 3], '习惯分类'), HABIT_GROUPS),
    eventIds: text(20_000),
  },
  { together: [REPEAT] },
)
export type Habit = RecordOf<typeof habit>

/** A check-in. `time` is the day that it belongs to, and `createTime` is when it was made. */
export const habitLog = recordKind('habitLog', {
  viewItemId: required(belongsTo('habit', '习惯')),
  remark: text(100, '打卡心得'),
  time: required(day(), '请选择日期'),
  status: code([1], '状态'),
})
export type HabitLog = RecordOf<typeof habitLog>

/** A habit with its goal and its check-ins on one day, newest first. */
export interface DayHabit extends Habit {
  iconUrl: string
  habitLogs: HabitLog[]
}
export interface CountedHabit extends Habit {
  iconUrl: string
  /** The number of days on which the goal was reached. */
  resultDays: number
  /** The number of all check-ins. */
  resultNums: number
}
/** Check-ins by day, oldest first. Days without any are missing. */
export type LogsByDay = Record<string, HabitLog[]>
/** The same by month, from 1 to 12. */
export type LogsByMonth = Record<number, LogsByDay>

export interface HabitDay {
  time: string
  /** The number of check-ins on the day. */
  dayNum: number
  /** The goal of the day. */
  result: number
  /** 0 means that the goal wasn't reached, 1 that it was, and 2 that the habit wasn't due and has no check-in. */
  status: 0 | 1 | 2
}
export type ReviewedHabit = Pick<Habit, 'id' | 'name' | 'checkedIcon' | 'background'> & { iconUrl: string; habitLogs: HabitDay[] }

type Rule = Pick<Habit, 'repeatType' | 'repeatTime'>
type Lasting = Pick<Habit, 'versions'>

export const repeatOf = ({ repeatType, repeatTime }: Rule) => readRepeat(CODES, repeatType, repeatTime)

/** How many check-ins the day needs. */
export const goalOn = ({ versions }: Lasting, day: string) => versionOn(versions, day).repeatNum

/**
 * Whether the habit was due on the day. It isn't due before its first day or while it is archived. An interval is counted from
 * the day on which it was set.
 */
export function isHabitDue({ versions }: Lasting, day: string) {
  const version = versionOn(versions, day)
  return !version.status && occursOn(repeatOf(version), day, heldSince(versions, day, REPEAT))
}

/** The habit as it will be after it is saved today. */
export function savedToday<H extends Rule & Partial<Habit>>(habit: H, today: string) {
  const { repeatType, repeatTime, repeatNum = 1, status = 0 } = habit
  return { ...habit, versions: savedAs(habit.versions, { repeatType, repeatTime, repeatNum, status, from: today }, REPEAT) }
}

export const isReached = ({ habitLogs, repeatNum }: Pick<DayHabit, 'habitLogs' | 'repeatNum'>) => habitLogs.length >= repeatNum

/** The reason why the habit can't be saved. Undefined if it can. */
export function habitComplaint(habit: Rule & Pick<Habit, 'name'>): string | undefined {
  if (!habit.name) return '名称不为空'
  const repeat = repeatOf(habit)
  if ('days' in repeat && !repeat.days.length) return repeat.each === 'week' ? '请选择星期' : '请选择月份日期'
  return undefined
}

export function habitDay(habit: Lasting, time: string, dayNum: number): HabitDay {
  const result = goalOn(habit, time)
  if (dayNum >= result) return { time, dayNum, result, status: 1 }
  return { time, dayNum, result, status: dayNum || isHabitDue(habit, time) ? 0 : 2 }
}

/** The days of a year. Every day that misses the goal ends a streak, even if the habit wasn't due. */
export function habitYear(year: string, logs: LogsByMonth, habit: Lasting) {
  const months = Array.from({ length: 12 }, (_, i) => {
    const days = monthDays(`${year}-${twoDigits(i + 1)}`).map((day) => {
      const count = logs[i + 1]?.[day]?.length ?? 0
      return { day, count, isReached: count >= goalOn(habit, day) }
    })
    return { month: i + 1, days, reached: days.filter(({ isReached }) => isReached).length }
  })
  const days = months.flatMap(({ days }) => days)
  const reached = days.filter(({ isReached }) => isReached).length
  let [run, longestRun] = [0, 0]
  for (const { isReached } of days) {
    run = isReached ? run + 1 : 0
    longestRun = Math.max(longestRun, run)
  }
  return { months, reached, longestRun, rate: ((100 * reached) / days.length).toFixed(1) }
}

declare module '../kinds' {
  interface Requests {
    listHabit: { userId?: Id; searchValue: string }
    detailHabit: { id: Id }
    /**
     * `isTick` says that the phone showed the day as open. If the goal has been reached on another device in the meantime,
     * nothing is added.
     */
    updateHabitLog: Save<'habitLog'> & { isTick?: boolean }
    /** `eventIds` is there if the change added or removed reminders in the phone's calendar. */
    updateHabitStatus: { id: Id; status: 0 | 1; eventIds?: string }
    countByTypeHabit: { userId?: Id; type?: number; status?: 0 | 1 }
    listHabitCountByTime: { userId?: Id; id: Id; queryTime: string }
    countByYearHabit: { userId?: Id; id: Id; queryTime: number }
    listHabitWeekAndMonthList: { userId?: Id; queryType: QueryType; reviewTime: string }
  }
  interface Answers {
    listHabit: DayHabit[]
    detailHabit: CountedHabit
    countByTypeHabit: Record<Habit['type'], CountedHabit[]>
    listHabitCountByTime: LogsByDay
    countByYearHabit: LogsByMonth
    listHabitWeekAndMonthList: ReviewedHabit[]
  }
}
