import { addDays, daysInMonth } from '../day'
import { type RecordOf, choice, day, recordKind, required, text } from '../fields'

/** How the user felt; a day may have several. */
export const mood = recordKind('mood', {
  /** One of the catalogue's faces. */
  selectedEmoji: required(choice('icon', '心情')),
  info: text(200, '心情描述'),
  /** Its day: ask `moodDay`. */
  remark: required(day(), '请选择日期'),
})
export type Mood = RecordOf<typeof mood>

export const moodDay = ({ remark }: Pick<Mood, 'remark'>) => remark
type Moods = readonly Pick<Mood, 'remark'>[]
const daysOf = (moods: Moods) => new Set(moods.map(moodDay))

/** Of a month's moods: the days that have one, and their share of all its days in percent. */
export function monthFigures(moods: Moods, month: string) {
  const days = daysOf(moods).size
  return { days, rate: Math.round((days * 100) / daysInMonth(month)) }
}

/** The unbroken run of days up to the newest mood, when that is today's or yesterday's. */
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
    /** Monday to Sunday, each day's last mood; nulls where it has none. */
    listMoodWeekList: { id: number | null; selectedEmoji: number | null }[]
  }
}
