import { type MemorialDay, event } from '@model/books/countdownDay/event'
import { type EventRule, nextOccurrence, occurrences, repeatOf, solarDayOf } from '@model/books/countdownDay/occurrence'
import { addDays, minutesBetween, momentOf } from '@model/day'
import type { Save } from '@model/kinds'
import { type Lead, leadMinutes } from '@model/lead'
import { clock } from '@/shell/clock'
import { type Series, remindersOf } from '@/utils/reminders'
import { kind as eventKind } from './dayEvents'

type Day = EventRule & Pick<MemorialDay, 'userId' | 'eventName'> & { id?: number }

/** Calendars have no rule for lunar dates. So there is one event for this year and for each of this many years after it. */
const YEARS_AHEAD = 10

/** When a memorial day rings. A series starts with the next date, because calendars don't accept a start before 1970. */
export function ringsOf(day: EventRule, lead: Lead, now: string): Series[] {
  const repeat = repeatOf(day)
  const [today, year] = [now.slice(0, 10), +now.slice(0, 4)]
  const ahead = leadMinutes(lead)
  // The alarm for the next date may have passed already. If the one after it is a year away or never comes, it rings on the day instead.
  const next = repeat?.each === 'week' || repeat?.each === 'month' ? undefined : nextOccurrence(day, today)
  const late = next && ahead && minutesBetween(now, `${next} ${lead.time.padStart(5, '0')}`) <= ahead ? next : undefined
  const dates = repeat
    ? [nextOccurrence(day, late ? addDays(late, 1) : today) ?? solarDayOf(day)!]
    : [...occurrences(day, `${year}-01-01`, `${year + YEARS_AHEAD}-12-31`)]
  const series: Series[] = dates
    .filter((date) => date !== late)
    .map((date) => ({ day: date, keyPart: `${date}:`, times: [lead.time], repeat, lead: ahead }))
  if (late) series.push({ day: late, keyPart: `${late}:0:`, times: [lead.time], lead: 0 })
  return series
}

const { kind: _, ...rest } = eventKind
/** All memorial days ring the same number of days ahead. */
const remindersBy = (lead: Lead) =>
  remindersOf(event, {
    ...rest,
    nameOf: ({ eventName }) => eventName,
    ringsOf: (day) => ringsOf(day, lead, momentOf(clock.now())),
    // An archived day keeps its events, because `setStatus` doesn't add them again.
    isSilent: () => false,
  })

/** Saves the changes of a day together with its reminders. `before` is the stored day. */
export async function saveDay(day: Day, changes: Save<'event'>, lead: Lead, before?: Day) {
  // The day is sent even if the calendar fails.
  return (await remindersBy(lead).save(day, { id: day.id, ...changes }, before))!
}
