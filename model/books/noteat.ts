import { mondayOf } from '../day'
import { twoDigits } from '../decimal'

/** The number of hours in which the user may eat each day. The rest of the day is the fast. */
export const MODES = {
  '16:8': { eating: 8, about: '每天16小时禁食，8小时进食窗口，适合新手入门。' },
  '18:6': { eating: 6, about: '每天18小时禁食，6小时进食窗口，适合进阶用户。' },
  '20:4': { eating: 4, about: '每天20小时禁食，4小时进食窗口，需注意营养摄入。' },
  OMAD: { eating: 1, about: '每天23小时禁食，1小时进食窗口（一日一餐）。' },
}
export type Mode = keyof typeof MODES

/** When the user may start to eat. With the last one, the user sets the time. */
export const PRESETS = {
  early: { name: '早起型', start: '7:00' },
  normal: { name: '普通型', start: '9:00' },
  late: { name: '晚睡型', start: '12:00' },
  custom: { name: '自定义', start: '' },
}
export type Preset = keyof typeof PRESETS

const DAY = 86_400
const hourOf = (clock: string) => parseInt(clock)
const secondsAt = (clock: string) => hourOf(clock) * 3600 + +clock.split(':')[1]! * 60

export function windowOf(mode: Mode, preset: Preset, customStart: string) {
  const { eating } = MODES[mode]
  const start = PRESETS[preset].start || customStart
  const end = `${twoDigits((hourOf(start) + eating) % 24)}${start.slice(-3)}`
  // If the eating hours go on until midnight, the fast ends on the day on which it starts.
  const nextDay = hourOf(start) + eating < 24 ? '次日' : ''
  return { start, end, eating, fasting: 24 - eating, nextDay, text: `${start} – ${end}` }
}

/** The phase `later` seconds after the time `clock`. The seconds of `clock` are ignored. */
export function phaseOf({ start, eating }: { start: string; eating: number }, clock: string, later = 0) {
  const sinceOpening = (secondsAt(clock) - secondsAt(start) + DAY + later) % DAY
  const open = eating * 3600
  const isFasting = sinceOpening >= open
  const [elapsed, length] = isFasting ? [sinceOpening - open, DAY - open] : [sinceOpening, open]
  return { isFasting, elapsed, remaining: length - elapsed, percent: (100 * elapsed) / length }
}

/** `date` is the day of the last save: "Sun Dec 20 2026". */
export interface WeekHistory {
  data: number[]
  date: string
  mode?: Mode
}

/**
 * The seven days of the current week, from Monday on: 1 is done, 0 missed, -1 still open. Marks that were saved in another week
 * are ignored.
 */
export function weekOf(marks: readonly unknown[], savedOn: string, today: string): (1 | 0 | -1)[] {
  const isThisWeek = !!savedOn && mondayOf(savedOn) === mondayOf(today)
  return Array.from({ length: 7 }, (_, day) => {
    const mark = marks[day]
    return isThisWeek && (mark === 1 || mark === 0) ? mark : -1
  })
}
