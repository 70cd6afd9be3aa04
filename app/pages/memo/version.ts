import { readMoment } from '@model/day'

const HOUR = 3_600_000
const DAY = 24 * HOUR

/** How long ago a version was written. After a week it is the day. */
export function ageOf(moment: string | undefined, now: Date): string {
  if (!moment) return ''
  const past = +now - +readMoment(moment)
  const minutes = Math.floor(past / 60_000)
  if (past < HOUR) return minutes > 0 ? `${minutes}分钟前` : '刚刚'
  if (past < DAY) return `${Math.floor(past / HOUR)}小时前`
  return past < 7 * DAY ? `${Math.floor(past / DAY)}天前` : moment.split(' ')[0]!
}
