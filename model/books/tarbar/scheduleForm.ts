import { WEEK_CHARS, addMinutes, minuteOf } from '../../day'
import { dayText } from '../../dayText'
import { editOf } from '../../older'
import { readRepeat } from '../../repeat'
import {
  type Edit,
  type Part,
  type Planned,
  RULE,
  type Schedule,
  type Scope,
  type Version,
  hourOf,
  nextOccurrence,
  occurrenceOn,
  readParts,
  schedule,
  scheduleCodes,
} from './schedule'

/** A schedule as its editor holds it. */
export interface ScheduleForm {
  name: string
  color: string
  icon: number
  /** "07:30". */
  startTime: string
  endTime: string
  /** Minutes. */
  duration: number
  repeatType: 0 | 1 | 2 | 3 | 4
  /** From 1 = Sunday, Monday first. */
  weekDays: number[]
  monthDays: number[]
  /** Days between two occurrences. */
  interval: number
  startDate: string
  /** "" for ever. */
  endDate: string
  parts: Part[]
  images: string
}

export const durations = [
  [1, '1分钟'],
  [15, '15分钟'],
  [30, '30分钟'],
  [45, '45分钟'],
  [60, '1小时'],
  [90, '1.5小时'],
  [120, '2小时'],
] as const
export const repeats = [
  { value: 0, text: '不重复' },
  { value: 1, text: '每天' },
  { value: 2, text: '每周' },
  { value: 3, text: '每月' },
  { value: 4, text: '间隔' },
] as const
/** Monday first, Sunday last: also the order in which they are stored. */
export const weekChoices = [2, 3, 4, 5, 6, 7, 1].map((value) => ({ value, text: `周${WEEK_CHARS[value - 1]}` }))

/** A quarter of an hour from now, or what is left of the day: no schedule crosses midnight. */
function firstTimes(now: string) {
  const startTime = now < '23:59' ? now : '23:58'
  const duration = Math.min(15, minuteOf('23:59') - minuteOf(startTime))
  return { startTime, endTime: addMinutes(startTime, duration), duration }
}

export const newSchedule = (now: string, day: string): ScheduleForm => ({
  name: '',
  color: '#9BB59D',
  icon: 220,
  ...firstTimes(now),
  repeatType: 0,
  weekDays: [],
  monthDays: [],
  interval: 1,
  startDate: day,
  endDate: '',
  parts: [],
  images: '',
})

/** The stored schedule in the editor. What it doesn't say stays as in `otherwise`. */
export function formOf(schedule: Schedule, otherwise: ScheduleForm): ScheduleForm {
  const { name, color, icon, repeatType, repeatTime, endDate, images } = schedule
  const startTime = hourOf(schedule.startTime) || otherwise.startTime
  const repeat = readRepeat(scheduleCodes, repeatType, repeatTime)
  return {
    name,
    color: color || otherwise.color,
    icon: icon || otherwise.icon,
    startTime,
    endTime: hourOf(schedule.endTime) || startTime,
    duration: Math.max(0, schedule.duration ?? 0),
    repeatType,
    weekDays: repeat.each === 'week' ? weekChoices.map(({ value }) => value).filter((day) => repeat.days.includes(day - 1)) : [],
    monthDays: repeat.each === 'month' ? repeat.days : [],
    interval: repeatType === 4 ? Math.max(1, Number(repeatTime) || 1) : 1,
    startDate: schedule.startDate || otherwise.startDate,
    endDate: repeatType === 0 ? '' : endDate,
    parts: readParts(schedule.subInfo).map(({ name }) => ({ name })),
    images,
  }
}

/** A new start takes the end along. */
export function setStart(form: ScheduleForm, time: string) {
  form.startTime = time
  // An end that had slipped past midnight leaves no length to keep.
  if (form.duration <= 0) form.duration = 15
  form.endTime = addMinutes(time, form.duration)
}
export function setEnd(form: ScheduleForm, time: string) {
  form.endTime = time
  form.duration = minuteOf(time) - minuteOf(form.startTime)
}

/** What the choice of days says beside its title: "每周一、周三", "每月1、15号", "间隔2天". */
export function repeatNote({ repeatType, weekDays, monthDays, interval }: ScheduleForm): string {
  if (repeatType === 2) return `每${weekChoices.flatMap(({ value, text }) => (weekDays.includes(value) ? text : [])).join('、')}`
  if (repeatType === 3) return `每月${monthDays.join('、')}号`
  return repeatType === 4 ? `间隔${interval}天` : ''
}

/** Why the form can't be saved; "" when it can. */
export function complaintAbout(form: ScheduleForm): string {
  if (!form.name.trim()) return '名称不为空'
  if ((form.repeatType === 2 && !form.weekDays.length) || (form.repeatType === 3 && !form.monthDays.length)) return '请选择日期'
  if (form.repeatType === 4 && !form.interval) return '请输入间隔天数'
  if (form.endTime <= form.startTime) return '结束时间大于开始'
  if (form.repeatType !== 0 && form.endDate && form.endDate < form.startDate) return '结束时间须大于开始'
  return ''
}

/** Without what follows: the end from start and length, and the day of what has no days of its own. */
const saidIn = (form: ScheduleForm) => ({ ...versionOf(form), endTime: '', ...(form.repeatType < 2 && { repeatTime: '' }) })

/** What the user has changed in the form, as it is stored. */
export const changesOf = (before: ScheduleForm, form: ScheduleForm): Edit => editOf(schedule, saidIn(before), saidIn(form))

/** The days for which the change can be made: a rule isn't that of a single day, and later days have no earlier beginning. */
export function scopesOf(plan: Planned, day: string, changes: Edit): Scope[] {
  const { repeatType = plan.repeatType, startDate } = changes
  // Days that are counted, or a single one, can only be changed together.
  if (!repeatType || repeatType === 4 || !Object.keys(changes).length) return ['all']
  const isRule = RULE.some((name) => name in changes)
  return [
    ...(!isRule && occurrenceOn(plan, day) ? ['one' as const] : []),
    ...(!startDate || startDate > day ? ['future' as const] : []),
    'all',
  ]
}

/** Says where a saved schedule is found that the day in view doesn't show; "" when it does, or hasn't before. */
export function foundText(saved: Planned, day: string, before?: Planned): string {
  const first = nextOccurrence(saved, day) ?? nextOccurrence(saved, '')
  if (!first || first === day || (before && !occurrenceOn(before, day))) return ''
  return saved.repeatType === 0 ? `已保存，在${dayText(first)}` : `已保存，从${dayText(first)}开始`
}

/** The form as it is stored. */
export function versionOf(form: ScheduleForm): Version {
  const { name, color, icon, duration, images, repeatType, startDate, endDate } = form
  const details = [startDate, startDate, form.weekDays.join(','), form.monthDays.join(','), String(form.interval)]
  return {
    name,
    color,
    icon,
    startTime: `${form.startTime}:00`,
    endTime: `${form.endTime}:00`,
    duration,
    subInfo: JSON.stringify(form.parts),
    images,
    repeatType,
    repeatTime: details[repeatType]!,
    startDate,
    // Something that happens once has no end to keep.
    endDate: repeatType === 0 ? '' : endDate,
  }
}
