import { WEEK_CHARS, daysBetween, weekday } from './day'

interface Form {
  /** "2026年3月5日" */
  year?: boolean
  /** "03月05日" */
  zeros?: boolean
  /** "3月5日 周四" */
  week?: boolean
}

const numberText = (digits: string, zeros?: boolean) => (zeros ? digits : +digits)

/** "周四", of a day or a moment. */
export const weekText = (day: string) => `周${WEEK_CHARS[weekday(day)]}`

/** "2026年3月", of a month, a day or a moment. */
export const monthText = (month: string, { zeros }: Pick<Form, 'zeros'> = {}) =>
  `${month.slice(0, 4)}年${numberText(month.slice(5, 7), zeros)}月`

/** "3月5日", of a day or a moment; "" of none. */
export function dayText(day: string | null | undefined, { year, zeros, week }: Form = {}): string {
  if (!day) return ''
  const month = year ? monthText(day, { zeros }) : `${numberText(day.slice(5, 7), zeros)}月`
  return `${month}${numberText(day.slice(8, 10), zeros)}日${week ? ` ${weekText(day)}` : ''}`
}

/** Heads a day's records: "今天", "昨天", else as `dayText`, with the year when it isn't today's. */
export const dayTitle = (day: string, today: string, form: Form = {}) =>
  ['今天', '昨天'][daysBetween(day, today)] ?? dayText(day, { year: day.slice(0, 4) !== today.slice(0, 4), ...form })

/** Names a calendar's day for those who don't see where it stands: "3月5日 周四，今天". */
export const spokenDay = (day: string, today: string, more = '') =>
  [dayText(day, { week: true }), day === today && '今天', more].filter(Boolean).join('，')

interface Written {
  /** The day for which it counts. */
  time: string
  createTime: string
}
/** Whether it was written on another day than the one for which it counts. */
export const isMadeUp = ({ time, createTime }: Written) => !createTime.startsWith(time.slice(0, 10))
/** At what time it was done, "09:30": when it was written. What was made up for another day, or done ahead of it, has none. */
export function doneAt(log: Written) {
  if (!isMadeUp(log)) return log.createTime.slice(11, 16)
  return log.createTime < log.time ? '提前' : '补记'
}
