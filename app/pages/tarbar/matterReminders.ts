import { type Matter, matter, repeatOf } from '@model/books/tarbar/matter'
import { type Series, remindersOf } from '@/utils/reminders'

type Ringing = Pick<Matter, 'title' | 'startTime' | 'warnTime' | 'endTime' | 'matterRepeat'> &
  Partial<Pick<Matter, 'id' | 'eventIds' | 'isComplete'>> & { userId: number | string }

/** A matter rings at its reminder time, if it has one. */
export const ringsOf = ({ startTime, warnTime, endTime, matterRepeat }: Ringing): Series[] =>
  warnTime ? [{ day: startTime.slice(0, 10), times: [warnTime], repeat: repeatOf(matterRepeat), until: endTime }] : []

const rules = {
  title: 'Tessaly-事项提醒',
  text: (title: string) => `宝子，${title}到了`,
  nameOf: ({ title }: Ringing) => title,
  ringsOf,
}
export const reminders = remindersOf(matter, { ...rules, strict: ['ios'] })
/** A tick is saved even if the calendar fails. */
export const tickReminders = remindersOf(matter, rules)
