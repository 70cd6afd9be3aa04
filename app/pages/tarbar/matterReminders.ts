import { type Matter, matter, repeatOf } from '@model/books/tarbar/matter'
import { momentOf } from '@model/day'
import { nextDay } from '@model/repeat'
import { clock } from '@/shell/clock'
import { type Series, remindersOf } from '@/utils/reminders'

type Ringing = Pick<Matter, 'title' | 'startTime' | 'warnTime' | 'endTime' | 'matterRepeat'> &
  Partial<Pick<Matter, 'id' | 'eventIds' | 'isComplete' | 'createTime'>> & { userId: number | string }

/** A matter rings at its reminder time, if it has one. If it was added during its days, it rings on the first one that was left. */
export function ringsOf({ startTime, warnTime, endTime, matterRepeat, createTime = momentOf(clock.now()) }: Ringing): Series[] {
  if (!warnTime) return []
  const first = startTime.slice(0, 10)
  const repeat = repeatOf(matterRepeat)
  const lasts = repeat.each === 'once' && endTime > first
  const left = lasts ? nextDay(first, (day) => `${day} ${warnTime}` > createTime, endTime) : undefined
  return [{ day: left ?? first, times: [warnTime], repeat, until: endTime }]
}

const rules = {
  title: 'Tessaly-事项提醒',
  text: (title: string) => `宝子，${title}到了`,
  nameOf: ({ title }: Ringing) => title,
  ringsOf,
}
export const reminders = remindersOf(matter, { ...rules, strict: ['ios'] })
/** A tick is saved even if the calendar fails. */
export const tickReminders = remindersOf(matter, rules)
