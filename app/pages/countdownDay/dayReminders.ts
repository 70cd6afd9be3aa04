import type { MemorialDay } from '@model/books/countdownDay/event'
import { type EventRule, nextOccurrence, occurrences, repeatOf, solarDayOf } from '@model/books/countdownDay/occurrence'
import type { Save } from '@model/kinds'
import { type Lead, leadMinutes } from '@model/lead'
import { rrules } from '@model/repeat'
import { clock } from '@/shell/clock'
import { $api } from '@/utils/api'
import { type Reminded, saveWithReminders } from '@/utils/reminders'
import { reminders } from './dayEvents'

type Day = EventRule & Pick<MemorialDay, 'userId' | 'eventName'> & { id?: number }

/** No calendar has a rule for a lunar date: this year and so many more get an event each. */
const YEARS_AHEAD = 10

/** A memorial day as its reminders see it. A series starts at its next occurrence: calendars refuse a start before 1970. */
export function remindedOf(day: Day, lead: Lead, today: string): Reminded {
  const repeat = repeatOf(day)
  const year = +today.slice(0, 4)
  const dates = repeat
    ? [nextOccurrence(day, today) ?? solarDayOf(day)!]
    : [...occurrences(day, `${year}-01-01`, `${year + YEARS_AHEAD}-12-31`)]
  return {
    kind: reminders,
    userId: day.userId,
    id: day.id,
    name: day.eventName,
    series: dates.map((date) => ({
      day: date,
      keyPart: `${date}:`,
      times: [lead.time],
      rules: repeat ? rrules(repeat) : [''],
      lead: leadMinutes(lead),
      repeatType: 0,
      repeatTime: '',
    })),
  }
}

/** Writes the changes of a day, and its reminders with them. `before` is the day as it is stored. */
export async function saveDay(day: Day, changes: Save<'event'>, lead: Lead, before?: Day) {
  const today = clock.today()
  const reply = await saveWithReminders(
    remindedOf(day, lead, today),
    (fields) => $api.updateEvent({ id: day.id, ...changes, ...fields }),
    before && remindedOf(before, lead, today),
  )
  // No calendar's failure keeps a day from being sent.
  return reply!
}
