import { WEEK_CHARS, dayOf, readMoment } from '@model/day'
import { weekText } from '@model/dayText'
import { DAY_CODES } from '@model/repeat'
import { clock } from '@/shell/clock'
import { system } from '@/shell/system'

/*
 * Short date texts for the books. There are two ways of numbering weekdays here: calendars count from 0 for Sunday, and matters
 * from 1 for Sunday.
 *
 * No screen uses `getWeek`, `getWeekByCalendar`, `calculateReminderDays` and `compareDate`, but they are part of this module's
 * interface. Screens compare days as texts, and name them with `weekText`.
 */

interface MatterRecord {
  startTime: string
  matterRepeat?: { type?: number; repeatWeeks?: string; repeatMonths?: string; repeatYear?: string } | null
}

const EVENT_REPEATS = ['(不重复提醒)', '(每周重复提醒)', '(每月重复提醒)', '(每年重复提醒)']

const isUnreadable = (at: Date) => Number.isNaN(at.getTime())
const list = (text: unknown) => String(text ?? '').split(',')
/** Such as "2026/03/14". */
const formattedDay = (text: string) => dayOf(readMoment(text)).replaceAll('-', '/')

export function getWeek(text: string): string {
  const at = readMoment(text)
  return isUnreadable(at) ? '' : weekText(dayOf(at))
}

/** The weekdays of a habit, which is passed as JSON text: "每周一、三、日". */
export function getWeekChar(record: string): string {
  const { repeatTime } = JSON.parse(record) as { repeatTime?: string }
  const days = list(repeatTime).filter((day) => /^[0-6]$/.test(day))
  return `每周${days.map((day) => WEEK_CHARS[+day]).join('、')}`
}

export const getWeekByCalendar = (day: number | string): string => DAY_CODES[day === '' ? -1 : Number(day)] ?? ''

export function getDayMatterByFour({ startTime, matterRepeat }: MatterRecord): string {
  switch (Number(matterRepeat?.type ?? 0)) {
    case 0:
      return `不重复 ${system.platform === 'ios' ? startTime : formattedDay(startTime)}`
    case 1:
      return '每天'
    case 2:
      return `每周${list(matterRepeat!.repeatWeeks)
        .map((day) => WEEK_CHARS[+day - 1] ?? '')
        .join('、')}`
    case 3:
      return `每月${list(matterRepeat!.repeatMonths)
        .map((day) => `${day}号`)
        .join('、')}`
    case 4:
      return `每年${list(matterRepeat!.repeatYear).join('、')}`
    case 5:
      return '(工作日)'
    case 6:
      return '(艾宾浩斯记忆法)'
    default:
      return ''
  }
}
export const getDayMatter = (record: string) => getDayMatterByFour(JSON.parse(record))

export function getDayTarget(record: string): string {
  const { startTime, endTime } = JSON.parse(record) as { startTime: string; endTime: string }
  return [startTime, endTime].map((day) => day && formattedDay(day)).join('~')
}

export function getDayEvent(record: string): string {
  const { time, remark } = JSON.parse(record) as { time: string; remark?: number | string | null }
  // Some lunar dates, such as the 30th of the second month, don't exist in the solar calendar.
  return `${time.slice(0, 10).replaceAll('-', '/')} ${EVENT_REPEATS[remark === '' || remark === null ? -1 : Number(remark)] ?? ''}`
}

export function getDaySchedule(record: string): string {
  const schedule = JSON.parse(record) as { startTime: string; endTime: string } | null
  return schedule ? `${schedule.startTime.replace(':00', '')}-${schedule.endTime.replace(':00', '')}` : ''
}

/** The word between the name of a memorial day and its number of days. */
export const getCountDownDayChar = (days: number | string, next?: string | null) => (Number(days) === 0 ? '' : next ? '还有' : '已经')

/**
 * The number of days from now to the moment, or from today if it is a day. Both ends are counted in local time, so that a clock
 * change doesn't add a day.
 */
export function calculateReminderDays(text: string): number {
  const at = readMoment(text)
  const now = clock.now()
  const offset = (now.getTimezoneOffset() - at.getTimezoneOffset()) * 60_000
  // Adding 0 turns -0 into 0.
  return Math.ceil((at.getTime() - now.getTime() + offset) / 86_400_000) + 0
}

/** Returns 1 if the first moment is before the second, and 0 otherwise. */
export const compareDate = (a: string, b: string) => (readMoment(a) < readMoment(b) ? 1 : 0)

/** Returns 0 if the day is over, and 1 otherwise. */
export function compareDayToNow(text: string): 0 | 1 {
  const at = readMoment(text)
  return !isUnreadable(at) && dayOf(at) < clock.today() ? 0 : 1
}
