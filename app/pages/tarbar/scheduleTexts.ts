import { commaList } from '@model/commaList'
import { WEEK_CHARS } from '@model/day'
import { type Schedule, hourOf } from '@model/books/tarbar/schedule'

type Rule = Pick<Schedule, 'repeatType' | 'repeatTime' | 'startDate' | 'endDate'>

/** "每周 周一、周三", "每月 1号、15号", "间隔 2 天". */
export function repeatSentence({ repeatType, repeatTime }: Pick<Rule, 'repeatType' | 'repeatTime'>): string {
  const days = commaList(repeatTime)
  switch (Number(repeatType ?? 0)) {
    case 0:
      return '不重复'
    case 1:
      return '每天'
    case 2: {
      const chars = days.map((day) => WEEK_CHARS[+day - 1]).filter(Boolean)
      return `每周 ${chars.map((char) => `周${char}`).join('、')}`.trim()
    }
    case 3:
      return `每月 ${days.map((day) => `${+day}号`).join('、')}`.trim()
    case 4:
      return `间隔 ${Math.max(1, Number(repeatTime) || 1)} 天`
    default:
      return '自定义重复'
  }
}

/** The day of a schedule that happens once, or the first and last day of one that repeats. `day` is the day that is shown. */
export function rangeText({ repeatType, startDate, endDate }: Rule, day = ''): string {
  const start = startDate || day || '未设置'
  if (!repeatType) return start
  return endDate ? `${start} 至 ${endDate}` : `${start} 起，长期重复`
}

export const clockText = ({ startTime, endTime }: Pick<Schedule, 'startTime' | 'endTime'>, missing = '--:--') =>
  `${hourOf(startTime) || missing} - ${hourOf(endTime) || missing}`

/** Whether its last day has passed. */
export function isExpired({ repeatType, startDate, endDate }: Rule, today: string): boolean {
  const last = repeatType === 0 ? startDate : endDate
  return /^\d{4}-\d\d-\d\d/.test(last ?? '') && last < today
}

/** How it repeats, without the days: "每周". */
export const repeatLabel = ({ repeatType }: Pick<Rule, 'repeatType'>) => ['不重复', '每天', '每周', '每月', '间隔天'][repeatType] ?? '重复'
