import type { Field, Fields, RecordKind, Says } from './fields'

/** What a form needs to know about the kind of record that it edits. */
export type Editable = Pick<RecordKind, 'fields' | 'together'>

/** The value as it is stored, so that "5", 5 and "5.00" are the same amount. Undefined if it will be refused. */
export function storedAs(field: Field | undefined, value: unknown) {
  try {
    return field ? field.read(value) : JSON.stringify(value)
  } catch {
    return undefined
  }
}

/** Whether two values mean the same: "210" and "210.00" are one amount. A value that will be refused only equals itself. */
export function isSame(field: Field | undefined, one: unknown, other: unknown) {
  if (one === other) return true
  const stored = storedAs(field, one)
  return stored === undefined ? JSON.stringify(one) === JSON.stringify(other) : stored === storedAs(field, other)
}

/**
 * A field that only the form has, because it shows the record's own field in another way. It gets the label that the user sees.
 *
 *    const record = formKind(travelDetail, { lines: shownAs('附加项') })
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

/** A kind as one form shows it: with fields of the form's own, or with another meaning for some of the kind's fields. */
export const formKind = <K extends Editable, F extends Fields>(kind: K, fields: F) => ({
  ...kind,
  fields: { ...kind.fields, ...fields } as K['fields'] & F,
})

/** The kind of a record that is stored on the phone. It has fields, or only the labels that the user sees. */
export function phoneKind<N extends string>(
  kind: string,
  names: Readonly<Record<N, string | Field>>,
  together: readonly (readonly NoInfer<N>[])[] = [],
) {
  const fields = Object.entries<string | Field>(names).map(([name, field]) => [name, typeof field === 'string' ? shownAs(field) : field])
  return { kind, fields: Object.fromEntries(fields) as Record<N, Field>, together }
}
