import { DAY_MINUTES, addDays, daysIn, minuteLabel, minuteOf } from '@model/day'
import { clamp } from '@model/decimal'
import { type Times, secondsBetween } from '@model/books/loveTime/time'

/** The start and end that the user types: two days and two times "HH:mm". */
export interface Span {
  date: string
  timeStart: string
  endDate: string
  timeEnd: string
}

export const spanOf = ({ startTime, endTime }: Times): Span => ({
  date: startTime.slice(0, 10),
  timeStart: startTime.slice(11, 16),
  endDate: endTime.slice(0, 10),
  timeEnd: endTime.slice(11, 16),
})

export const spanText = ({ date, timeStart, endDate, timeEnd }: Span) =>
  `${date} ${timeStart} - ${endDate === date ? '' : `${endDate} `}${timeEnd}`

const spanOn = (date: string, start: number, end: number): Span => ({
  date,
  timeStart: minuteLabel(start),
  endDate: addDays(date, Math.floor(end / DAY_MINUTES)),
  timeEnd: minuteLabel(end % DAY_MINUTES),
})

export function hourFrom(moment: string): Span {
  const start = minuteOf(moment.slice(11))
  return spanOn(moment.slice(0, 10), start, start + 60)
}

/** The last hour, without the part before midnight. */
export function hourUntil(now: string): Span {
  const [today, end] = [now.slice(0, 10), minuteOf(now.slice(11))]
  if (!end) return spanOn(addDays(today, -1), DAY_MINUTES - 60, DAY_MINUTES)
  return spanOn(today, Math.max(0, end - 60), end)
}

/** If the suggested time has already begun, it ends now, because an end in the future isn't allowed. */
export function untilNow(span: Span, now: string): Span {
  const minute = now.slice(0, 16)
  const isUnderWay = `${span.date} ${span.timeStart}` < minute && minute < `${span.endDate} ${span.timeEnd}`
  return isUnderWay ? { ...span, endDate: now.slice(0, 10), timeEnd: now.slice(11, 16) } : span
}

/** The suggestion for these minutes of a day. It ends at 23:59 at the latest, unless it begins then. */
export const spanToFill = (day: string, start: number, end: number) => spanOn(day, start, clamp(end, start + 1, DAY_MINUTES - 1))

/** If the end isn't after the start, it is on the next day. The end day never moves back. */
export function withEndDay(span: Span): Span {
  if (span.endDate > span.date) return span
  return { ...span, endDate: span.timeEnd > span.timeStart ? span.date : addDays(span.date, 1) }
}

/** Turns the start. If it passes the end, the end follows it, because it would otherwise be a day later. */
export function withStart(span: Span, timeStart: string, now: string): Span {
  const turned = withEndDay({ ...span, timeStart })
  return turned.endDate === span.endDate ? turned : untilNow(hourFrom(`${span.date} ${timeStart}`), now)
}

/** The times to save. If the user hasn't changed the times of a `stored` record, they stay the same, including their seconds. */
export function timesOf({ date, timeStart, endDate, timeEnd }: Span, stored?: Times): Times & { isKept: boolean } {
  const [start, end] = [`${date} ${timeStart}`, `${endDate} ${timeEnd}`]
  return stored?.startTime.startsWith(start) && stored.endTime.startsWith(end)
    ? { startTime: stored.startTime, endTime: stored.endTime, isKept: true }
    : { startTime: `${start}:00`, endTime: `${end}:00`, isKept: false }
}

const HALF_A_DAY = 43_200
/**
 * The start or end of a timer, corrected to a time of day. An end is the first such time after the start, because the timer may
 * have been forgotten for days. A start is near the moment at which the timer was started (`begun`). Undefined if no such time
 * makes sense.
 */
export function correctedMoment({ startTime, endTime }: Times, end: keyof Times, time: string, now: string, begun = startTime) {
  const momentsIn = (from: string, to: string) => daysIn({ from, to }).map((day) => `${day} ${time}:00`)
  if (end === 'endTime') return momentsIn(startTime, now).find((moment) => startTime < moment && moment <= now)
  const possible = momentsIn(begun, endTime).filter((moment) => moment < endTime)
  const isNear = possible[0] && Math.abs(secondsBetween(possible[0], begun)) < HALF_A_DAY
  return possible.at(isNear ? 0 : -1)
}

/** Why an entry can't be saved at the moment `now`. */
export function complaintOf(times: ReturnType<typeof timesOf>, hasActivity: boolean, now: string): string | undefined {
  const seconds = secondsBetween(times.startTime, times.endTime)
  if (seconds <= 0) return '结束时间需大于开始时间'
  if (!times.isKept && seconds > 86_400) return '单条记录最长24小时'
  if (!hasActivity) return '请选择活动'
  return !times.isKept && times.endTime > now ? '结束时间不能超过当前时间' : undefined
}

/** Times that only touch don't overlap. The next record after a timer begins at the minute in which the timer ended. */
export function overlaps(a: Times, b: Times) {
  const [first, next] = a.startTime < b.startTime ? [a, b] : [b, a]
  return secondsBetween(next.startTime, first.endTime) > 59
}
