import type { Matter, MatterRepeat } from '@model/books/tarbar/matter'
import { DEFAULT_CLASS, repeatOf } from '@model/books/tarbar/matter'
import { dayText } from '@model/dayText'
import { repeatText } from '@model/repeat'
import type { ChosenDay, ChosenRange } from './calendarDisplay'
import type { QuadrantCode } from './quadrants'

/** What the pop-up for a new matter contains. Everything but the title is kept for the next one. */
export interface NewMatter {
  title: string
  startDate: string
  /** The last day of a range, or "". */
  endDate: string
  /** "09:30:00", or "" if there is no reminder. */
  warnTime: string
  repeat: MatterRepeat
  quadrant: QuadrantCode
  categoryId: number
  /** The day on which the dates were last checked. */
  today: string
}

export const newMatter = (today: string): NewMatter => ({
  title: '',
  startDate: today,
  endDate: '',
  warnTime: '',
  repeat: { type: 0, repeatDays: '' },
  quadrant: 1,
  categoryId: DEFAULT_CLASS,
  today,
})

/** The pop-up may stay open for days. Dates that have passed since the last check are replaced by today. */
export function renewDates(matter: NewMatter, today: string) {
  if (matter.today !== today && (matter.endDate || matter.startDate) < today) Object.assign(matter, { startDate: today, endDate: '' })
  matter.today = today
}

export function takeDates(matter: NewMatter, chosen: ChosenDay | ChosenRange) {
  matter.startDate = 'result' in chosen ? chosen.result : chosen.startDate
  matter.endDate = 'result' in chosen ? '' : chosen.endDate
}

/** The request to `updateMatter` for a new matter. */
export function matterOf({ title, startDate, endDate, warnTime, repeat, quadrant, categoryId }: NewMatter) {
  return {
    categoryId,
    title,
    startTime: `${startDate} ${warnTime}`,
    warnTime,
    endTime: endDate,
    matterRepeat: 'repeatDays' in repeat ? { ...repeat, repeatDays: startDate } : repeat,
    typeId: quadrant,
  } satisfies Partial<Matter>
}

/** "今天", and the rest of its time: "09:30 每周一、三". */
export function whenTexts({ startDate, endDate, warnTime, repeat, today }: NewMatter): [string, string] {
  const day = endDate ? `${dayText(startDate)}至${dayText(endDate)}` : startDate === today ? '今天' : dayText(startDate)
  return [day, [warnTime.slice(0, 5), repeat.type && repeatText(repeatOf(repeat))].filter(Boolean).join(' ')]
}
