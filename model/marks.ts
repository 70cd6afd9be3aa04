/*
 * What a record says of itself may follow from its entries (a book's place from its sittings) and still be set by hand.
 * Such a setting is kept as a mark with its moment: it holds from there until a later entry moves the record on. So it
 * doesn't matter in which order things are entered, and what is taken back leaves no trace.
 */

/** `at` is "" for what holds from the very beginning. */
export type Mark<V> = Partial<V> & { at: string }

/**
 * How far a record said that it was when it was made. Entries that are made up for the days before that don't lead back
 * behind it: whoever begins a book here on page 120 was on page 40 before.
 */
export const toldAtFirst = <V extends object>(marks: readonly Mark<V>[], name: keyof V & string): number =>
  Number(marks.find(({ at }) => !at)?.[name] ?? 0)

/** The marks after the user changed some values. What he had set earlier that day was a slip, or is taken back. */
export function markedBy<V extends object>(
  marks: readonly Mark<V>[],
  change: Partial<V>,
  at: string,
  /** What follows from the entries and these marks. */
  told: (marks: readonly Mark<V>[]) => V,
): readonly Mark<V>[] {
  for (const name of Object.keys(change) as (keyof V)[]) {
    const others = marks.filter((mark) => mark[name] === undefined || mark.at.slice(0, 10) !== at.slice(0, 10))
    marks = told(others)[name] === change[name] ? others : [...others, { at, [name]: change[name] } as Mark<V>]
  }
  return marks
}

/** What a save has changed. */
export const changedIn = <V extends object>(before: V, now: V) =>
  Object.fromEntries(Object.entries(now).filter(([name, value]) => value !== before[name as keyof V])) as Partial<V>
