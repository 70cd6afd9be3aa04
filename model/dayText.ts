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

/** "周四", for a day or a moment. */
export const weekText = (day: string) => `周${WEEK_CHARS[weekday(day)]}`

/** "2026年3月", for a month, a day or a moment. */
export const monthText = (month: string, { zeros }: Pick<Form, 'zeros'> = {}) =>
  `${month.slice(0, 4)}年${numberText(month.slice(5, 7), zeros)}月`

/** "3月5日", for a day or a moment. "" if there is none. */
export function dayText(day: string | null | undefined, { year, zeros, week }: Form = {}): string {
  if (!day) return ''
  const month = year ? monthText(day, { zeros }) : `${numberText(day.slice(5, 7), zeros)}月`
  return `${month}${numberText(day.slice(8, 10), zeros)}日${week ? ` ${weekText(day)}` : ''}`
}

/** The title above a day's records: "今天", "昨天", or else `dayText`, with the year if it isn't the current one. */
export const dayTitle = (day: string, today: string, form: Form = {}) =>
  ['今天', '昨天'][daysBetween(day, today)] ?? dayText(day, { year: day.slice(0, 4) !== today.slice(0, 4), ...form })

/** "09:30" for a moment of today, and otherwise "昨天 09:30". */
export const timeTitle = (moment: string, today: string) =>
  moment.startsWith(today) ? moment.slice(11, 16) : `${dayTitle(moment.slice(0, 10), today)} ${moment.slice(11, 16)}`

/** A day as a screen reader says it: "3月5日 周四，今天". */
export const spokenDay = (day: string, today: string, more = '') =>
  [dayText(day, { week: true }), day === today && '今天', more].filter(Boolean).join('，')

interface Written {
  /** The day that the record counts for. */
  time: string
  createTime: string
}
/** Whether the record was written on another day than the one it counts for. */
export const isMadeUp = ({ time, createTime }: Written) => !createTime.startsWith(time.slice(0, 10))
/**
 * The time at which it was done, such as "09:30", which is when it was written. A record that was written on another day has
 * none.
 */
export function doneAt(log: Written) {
  if (!isMadeUp(log)) return log.createTime.slice(11, 16)
  return log.createTime < log.time ? '提前' : '补记'
}
