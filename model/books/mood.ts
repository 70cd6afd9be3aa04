import { addDays, daysInMonth } from '../day'
import { type RecordOf, choice, day, recordKind, required, text } from '../fields'

/** How the user felt. A day may have several moods. */
export const mood = recordKind('mood', {
  /** The id of a face in the picture catalogue. */
  selectedEmoji: required(choice('icon', '心情')),
  info: text(200, '心情描述'),
  /** Its day. Use `moodDay` to read it. */
  remark: required(day(), '请选择日期'),
})
export type Mood = RecordOf<typeof mood>

export const moodDay = ({ remark }: Pick<Mood, 'remark'>) => remark
type Moods = readonly Pick<Mood, 'remark'>[]
const daysOf = (moods: Moods) => new Set(moods.map(moodDay))

/** The number of days in the month that have a mood, and their percentage. */
export function monthFigures(moods: Moods, month: string) {
  const days = daysOf(moods).size
  return { days, rate: Math.round((days * 100) / daysInMonth(month)) }
}

/** How many days in a row have a mood. The last one must be today or yesterday. */
export function streakOf(moods: Moods, today: string): number {
  const days = daysOf(moods)
  const newest = [...days].reduce((a, b) => (a > b ? a : b), '')
  if (newest !== today && newest !== addDays(today, -1)) return 0
  let streak = 1
  while (days.has(addDays(newest, -streak))) streak++
  return streak
}

declare module '../kinds' {
  interface Requests {
    listMood: { userId?: Id; params?: { time: string } }
  }
  interface Answers {
    /** The last mood of each day, from Monday to Sunday. Both values are null if there is none. */
    listMoodWeekList: { id: number | null; selectedEmoji: number | null }[]
  }
}
