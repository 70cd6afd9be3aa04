import type { Field, Fields, RecordKind, Says } from './fields'

/** What a form has to know of the kind that it edits. */
export type Editable = Pick<RecordKind, 'fields' | 'together'>

/** As it is stored, so that "5", 5 and "5.00" are one amount; undefined for what will be refused. */
export function storedAs(field: Field | undefined, value: unknown) {
  try {
    return field ? field.read(value) : JSON.stringify(value)
  } catch {
    return undefined
  }
}

/** Whether two values say the same: "210" and "210.00" are one amount. What will be refused is only itself. */
export function isSame(field: Field | undefined, one: unknown, other: unknown) {
  if (one === other) return true
  const stored = storedAs(field, one)
  return stored === undefined ? JSON.stringify(one) === JSON.stringify(other) : stored === storedAs(field, other)
}

/**
 * A field that only a form has, since it shows the record's own in another shape: what the user calls it, and reads there.
 *
 *     const record = formKind(travelDetail, { lines: shownAs('附加项') })
 */
export const shownAs = (label: string, says?: Says): Field => ({
  column: 'TEXT',
  label,
  empty: null,
  isShownOnly: true,
  says,
  read: JSON.stringify,
  show: (text) => JSON.parse(text as string),
})

/** A kind as one form shows it: with fields of its own, or where it means something else by a field than the kind does. */
export const formKind = <K extends Editable, F extends Fields>(kind: K, fields: F) => ({
  ...kind,
  fields: { ...kind.fields, ...fields } as K['fields'] & F,
})

/** The kind of a record that lives on the phone: its fields, or just the names that the user reads. */
export function phoneKind<N extends string>(
  kind: string,
  names: Readonly<Record<N, string | Field>>,
  together: readonly (readonly NoInfer<N>[])[] = [],
) {
  const fields = Object.entries<string | Field>(names).map(([name, field]) => [name, typeof field === 'string' ? shownAs(field) : field])
  return { kind, fields: Object.fromEntries(fields) as Record<N, Field>, together }
}
