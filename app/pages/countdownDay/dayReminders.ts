import { type MemorialDay, event } from '@model/books/countdownDay/event'
import { type EventRule, nextOccurrence, occurrences, repeatOf, solarDayOf } from '@model/books/countdownDay/occurrence'
import type { Save } from '@model/kinds'
import { type Lead, leadMinutes } from '@model/lead'
import { clock } from '@/shell/clock'
import { type Series, remindersOf } from '@/utils/reminders'
import { kind as eventKind } from './dayEvents'

type Day = EventRule & Pick<MemorialDay, 'userId' | 'eventName'> & { id?: number }

/** No calendar has a rule for a lunar date: this year and so many more get an event each. */
const YEARS_AHEAD = 10

/** When a memorial day rings. A series starts at its next occurrence: calendars refuse a start before 1970. */
export function ringsOf(day: EventRule, lead: Lead, today: string): Series[] {
  const repeat = repeatOf(day)
  const year = +today.slice(0, 4)
  const dates = repeat
    ? [nextOccurrence(day, today) ?? solarDayOf(day)!]
    : [...occurrences(day, `${year}-01-01`, `${year + YEARS_AHEAD}-12-31`)]
  return dates.map((date) => ({ day: date, keyPart: `${date}:`, times: [lead.time], repeat, lead: leadMinutes(lead) }))
}

const { kind: _, ...rest } = eventKind
/** All memorial days ring by the same lead. */
const remindersBy = (lead: Lead) =>
  remindersOf(event, {
    ...rest,
    nameOf: ({ eventName }) => eventName,
    ringsOf: (day) => ringsOf(day, lead, clock.today()),
    // An archived day keeps its events, since `setStatus` writes none when it comes back.
    isSilent: () => false,
  })

/** Writes the changes of a day, and its reminders with them. `before` is the day as it is stored. */
export async function saveDay(day: Day, changes: Save<'event'>, lead: Lead, before?: Day) {
  // No calendar's failure keeps a day from being sent.
  return (await remindersBy(lead).save(day, { id: day.id, ...changes }, before))!
}
