import { WEEK_CHARS, addMinutes, minuteOf } from '@model/day'
import { dayText } from '@model/dayText'
import { commaList } from '@model/commaList'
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
} from '@model/books/tarbar/schedule'

export type ScheduleForm = Omit<Version, 'subInfo'> & { subInfo: Part[] }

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
/** The week begins with Monday and ends with Sunday. They are also stored in this order. */
export const weekChoices = [2, 3, 4, 5, 6, 7, 1].map((value) => ({ value, text: `周${WEEK_CHARS[value - 1]}` }))

const withSeconds = (time: string) => `${hourOf(time)}:00`
const endOf = (startTime: string, duration: number) => withSeconds(addMinutes(hourOf(startTime), duration))

/** The next fifteen minutes, or the rest of the day, because a schedule can't continue after midnight. */
function firstTimes(now: string) {
  const startTime = withSeconds(now < '23:59' ? now : '23:58')
  const duration = Math.min(15, minuteOf('23:59') - minuteOf(startTime))
  return { startTime, endTime: endOf(startTime, duration), duration }
}

export const newSchedule = (now: string, day: string): ScheduleForm => ({
  name: '',
  color: '#9BB59D',
  icon: 220,
  ...firstTimes(now),
  repeatType: 0,
  repeatTime: '',
  startDate: day,
  endDate: '',
  subInfo: [],
  images: '',
})

/** Fills the form from a stored schedule. Values that are missing come from `otherwise`. */
export function formOf(schedule: Schedule, otherwise: ScheduleForm): ScheduleForm {
  const { name, color, icon, repeatType, repeatTime, startDate, endDate, images } = schedule
  const startTime = schedule.startTime || otherwise.startTime
  return {
    name,
    color: color || otherwise.color,
    icon: icon || otherwise.icon,
    startTime,
    endTime: schedule.endTime || startTime,
    duration: Math.max(0, schedule.duration ?? 0),
    repeatType,
    repeatTime,
    startDate: startDate || otherwise.startDate,
    // If it only happens once, it has no last day.
    endDate: repeatType === 0 ? '' : endDate,
    subInfo: readParts(schedule.subInfo).map(({ id, name }) => ({ id, name })),
    images,
  }
}

/** If the start changes, the end moves with it. */
export function setStart(form: ScheduleForm, time: string) {
  // If the old end was after midnight, there is no valid duration to keep.
  const duration = (form.duration ?? 0) > 0 ? form.duration! : 15
  Object.assign(form, { startTime: withSeconds(time), endTime: endOf(time, duration), duration })
}
export function setEnd(form: ScheduleForm, time: string) {
  Object.assign(form, { endTime: withSeconds(time), duration: minuteOf(time) - minuteOf(form.startTime) })
}

/** The text beside the title of the chosen days: "每周一、周三", "每月1、15号", "间隔2天". "" if none are chosen. */
export function repeatNote({ repeatType, repeatTime }: ScheduleForm): string {
  if (!repeatTime) return ''
  const days = commaList(repeatTime)
  const chosen = weekChoices.filter(({ value }) => days.includes(String(value)))
  if (repeatType === 2) return `每${chosen.map(({ text }) => text).join('、')}`
  if (repeatType === 3) return `每月${days.join('、')}号`
  return repeatType === 4 ? `间隔${repeatTime}天` : ''
}

/** Why the form can't be saved, or "" if it can. */
export function complaintAbout({ name, repeatType, repeatTime, startTime, endTime, startDate, endDate }: ScheduleForm): string {
  if (!name.trim()) return '名称不为空'
  if ((repeatType === 2 || repeatType === 3) && !repeatTime) return '请选择日期'
  if (repeatType === 4 && !Number(repeatTime)) return '请输入间隔天数'
  if (endTime <= startTime) return '结束时间大于开始'
  if (repeatType !== 0 && endDate && endDate < startDate) return '结束时间须大于开始'
  return ''
}

/** The days that can be changed. A rule can't be changed for a single day, and an earlier start can't be set for later days only. */
export function scopesOf(plan: Planned, day: string, changes: Edit): Scope[] {
  const { repeatType = plan.repeatType, startDate } = changes
  // A schedule with an interval, or with only one day, can only be changed as a whole.
  if (!repeatType || repeatType === 4 || !Object.keys(changes).length) return ['all']
  const isRule = RULE.some((name) => name in changes)
  return [
    ...(!isRule && occurrenceOn(plan, day) ? ['one' as const] : []),
    ...(!startDate || startDate > day ? ['future' as const] : []),
    'all',
  ]
}

/** Tells the user when a saved schedule takes place if the day that is shown doesn't have it. "" if it does, or if it didn't before. */
export function foundText(saved: Planned, day: string, before?: Planned): string {
  const first = nextOccurrence(saved, day) ?? nextOccurrence(saved, '')
  if (!first || first === day || (before && !occurrenceOn(before, day))) return ''
  return saved.repeatType === 0 ? `已保存，在${dayText(first)}` : `已保存，从${dayText(first)}开始`
}
