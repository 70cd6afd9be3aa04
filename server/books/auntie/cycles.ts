import { type CycleDay, type Span, bareDay, isInSpan, spansOf } from '../../../model/books/auntie'
import type { Reading } from '../../call'
import { sql } from '../../store'

const USUAL = { days: 5, intervalDays: 28, lastDay: '', versions: [{ from: '', days: 5, intervalDays: 28 }] }

/** The account's settings, the days that it has marked, and the periods that follow from them. */
export function cyclesOf(call: Reading) {
  const settings = call.house.kind('menstrual').find(call) ?? USUAL
  const marks = call.store.all<Pick<CycleDay, 'time' | 'isMenstrual' | 'goMenstrual'>>(sql`
    SELECT "time", "isMenstrual", "goMenstrual" FROM "menstrualRecords"
    WHERE "userId" = ${call.user} AND ("isMenstrual" OR "goMenstrual") ORDER BY "time"`)
  return { settings, marks, spans: spansOf(marks, settings.versions, call.today) }
}

/** Every day of a period is returned as marked, although the user only has to mark the first one. */
export const shownDay = (spans: readonly Span[], time: string, stored?: CycleDay): CycleDay | null =>
  isInSpan(spans, time) ? { ...(stored ?? bareDay(time)), isMenstrual: 1 } : (stored ?? null)
