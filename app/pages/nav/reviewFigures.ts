import type { HabitDay } from '@model/books/habit'
import type { Mood } from '@model/books/mood'
import type { MatterLog } from '@model/books/tarbar/matter'
import { type Target, percentReached } from '@model/books/target'
import { type DayValues, dayEntries } from '@model/books/weight'
import { dayText } from '@model/dayText'
import { average, fixed } from '@model/decimal'
import type { Period } from '@model/period'

/* The figures that the Review tab calculates from the summaries of the other books. */

/** "2026年3月9日 - 3月15日". If the week crosses New Year, both years are shown. */
export const reviewDays = ({ from, to }: Period) =>
  `${dayText(from, { year: true })} - ${dayText(to, { year: from.slice(0, 4) !== to.slice(0, 4) })}`

/** How often each face was chosen, in the order of the faces. */
export const moodCounts = (moods: readonly Pick<Mood, 'selectedEmoji'>[], faces: readonly { id: number }[]) =>
  faces.map(({ id }) => moods.filter(({ selectedEmoji }) => selectedEmoji === id).length)

export const targetPercent = ({ progress, num }: Pick<Target, 'progress' | 'num'>) =>
  Math.min(100, percentReached({ progress, num: num || 1 }))

/** One day of a habit or counter. */
export interface Dot {
  state: 'skip' | 'done' | 'part' | 'undone'
  /** The percentage of the day's goal that was reached. */
  percent: number
  /** The number of check-ins, if a day needs several. */
  count?: number
}

export function habitDot({ status, dayNum, result: goal }: Omit<HabitDay, 'time'>): Dot {
  const count = (goal > 1 && dayNum) || undefined
  if (status === 2) return { state: 'skip', percent: 0, count }
  if (dayNum >= goal) return { state: 'done', percent: 100, count }
  return { state: dayNum ? 'part' : 'undone', percent: Math.floor((100 * dayNum) / goal), count }
}

export const counterDot = (records: number | null): Dot =>
  records === null ? { state: 'undone', percent: 0 } : { state: 'done', percent: 100 }

/** "2/5" of its days, or true if it is done. Undefined if it has no day in this period. */
export function matterResult({ matter, log }: { matter: Pick<MatterLog['matter'], 'isComplete'>; log: MatterLog['log'] }) {
  const days = Object.values(log)
  const done = days.filter((status) => status === 1).length
  if (!days.length) return undefined
  return matter.isComplete === 1 || done === days.length || `${done}/${days.length}`
}

/** The days with a value, rounded as in the weight log. */
export function weightSeries(rows: readonly DayValues[]) {
  const entries = dayEntries(rows).filter(({ primary }) => primary)
  return {
    days: entries.map(({ time }) => time),
    morning: entries.map(({ weight }) => weight || null),
    evening: entries.map(({ weight1 }) => weight1 || null),
  }
}

/** The highest, lowest and average value. Undefined if there are no values. */
export function weightFigures(series: readonly (number | null)[]) {
  const values = series.filter((value) => value !== null)
  return values.length ? [String(Math.max(...values)), String(Math.min(...values)), fixed(average(values, 1), 1)] : undefined
}
