import { addDays, dayOf } from '../../model/day'
import type { Book } from '../book'
import type { Demo } from '.'

/**
 * The values by their storage keys on the phone. It must have every key of its book, because a phone that has any of them is left
 * alone.
 */
export type PhoneDemo = (demo: Pick<Demo, 'day' | 'days'>) => Record<string, unknown>

/** The texts that `putOnPhone` stores, for each book that is stored on the phone. A key without a value is null. */
export function phoneRecords(books: readonly Book[], now: Date, days = 30) {
  const day = (ago: number) => addDays(dayOf(now), -ago)
  return books
    .flatMap(({ phoneDemo }) => (phoneDemo ? [phoneDemo({ day, days })] : []))
    .map((values) => Object.entries(values).map(([key, value]) => ({ key, text: value === undefined ? null : JSON.stringify(value) })))
}

/** The keys of values that are kept together. */
export const under = (start: string, values: object) =>
  Object.fromEntries(Object.entries(values).map(([name, value]) => [start + name, value]))
