import { addDays, momentOf, readMoment } from '../../day'
import { type RecordOf, day, flag, moment, ranged, recordKind, required, text, whole } from '../../fields'

/** A night's sleep, or a nap. */
export const sleep = recordKind(
  'sleep',
  {
    /** The day under which lists show it. The statistics use the day of `startTime`. */
    time: required(day('睡眠日期'), '请选择睡眠日期'),
    startTime: required(moment('入睡时间'), '请选择入睡时间'),
    endTime: required(moment('醒来时间'), '请选择醒来时间'),
    /** In seconds. */
    duration: ranged(whole('睡眠时长'), 0),
    score: ranged(whole('睡眠质量', 3), 1, 5),
    remark: text(200, '睡眠感受'),
    status: flag('状态'),
  },
  { together: [['time', 'startTime', 'endTime', 'duration']] },
)
export type Sleep = RecordOf<typeof sleep>

/** The names of the scores 1 to 5. */
export const RATING_NAMES = ['很差', '较差', '一般', '良好', '很棒'] as const

/** If the user forgot the timer, it is saved with this length. */
export const MAX_SLEEP_SECONDS = 86_400

type Span = Pick<Sleep, 'startTime' | 'endTime'>

/** The real seconds between the two moments, even if the clocks change. NaN if one is missing. */
export const secondsSlept = ({ startTime, endTime }: Span) => (+readMoment(endTime) - +readMoment(startTime)) / 1000

/** From one time to another, without their seconds. */
export const spanOf = (start: number, end: number): Span => ({
  startTime: momentOf(new Date(start)).slice(0, 16),
  endTime: momentOf(new Date(end)).slice(0, 16),
})

/** The suggestion for a night without a timer. */
export const lastNight = (today: string): Span => ({ startTime: `${addDays(today, -1)} 23:00`, endTime: `${today} 07:00` })

/**
 * The span after the clock at one `end` was changed: with 00:20 in place of 23:00, that end is on the next day. `before` is how long
 * it was. A nap on the `suggested` evening of a new record is today's, if it is over. A night that begins later on the evening that
 * the user has `chosen` ends on the next day.
 */
export function onItsDay(span: Span, end: keyof Span, before: number, now: string, suggested?: string, chosen?: string): Span {
  const seconds = secondsSlept(span)
  // If a timer was forgotten, its end is still to be corrected.
  const isLong = seconds > MAX_SLEEP_SECONDS && (!!suggested || seconds - before > (end === 'endTime' ? 0 : MAX_SLEEP_SECONDS / 6))
  const days = isLong ? 1 : seconds < -MAX_SLEEP_SECONDS / 2 && before > 0 ? -1 : 0
  const moved = (moment: string, by: number) => addDays(moment.slice(0, 10), by) + moment.slice(10)
  const startTime = moved(span.startTime, days)
  const isToday = days > 0 && span.startTime.slice(0, 10) === suggested
  const isChosen = days < 0 && span.startTime.slice(0, 10) === chosen && moved(span.endTime, 1) <= now
  if (startTime <= now && !isChosen && (end === 'startTime' || isToday)) return { ...span, startTime }
  return { ...span, endTime: moved(span.endTime, -days) }
}
