import { addDays, dayOf } from '../../model/day'
import type { Book } from '../book'
import type { Demo } from '.'

/** Values by their keys on the phone. It names every key of its book, so that a phone which holds any can be left alone. */
export type PhoneDemo = (demo: Pick<Demo, 'day' | 'days'>) => Record<string, unknown>

/** For each book that lives on the phone, the texts that `putOnPhone` stores; null where a key stays free. */
export function phoneRecords(books: readonly Book[], now: Date, days = 30) {
  const day = (ago: number) => addDays(dayOf(now), -ago)
  return books
    .flatMap(({ phoneDemo }) => (phoneDemo ? [phoneDemo({ day, days })] : []))
    .map((values) => Object.entries(values).map(([key, value]) => ({ key, text: value === undefined ? null : JSON.stringify(value) })))
}

/** The keys of values that are `keptTogether`. */
export const under = (start: string, values: object) =>
  Object.fromEntries(Object.entries(values).map(([name, value]) => [start + name, value]))
