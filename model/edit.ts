import type { Field, RecordKind } from './fields'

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

/** The kind of a record that lives on the phone: its fields, by the names that the user reads. */
export function phoneKind<N extends string>(
  kind: string,
  labels: Readonly<Record<N, string>>,
  together: readonly (readonly NoInfer<N>[])[] = [],
) {
  const fieldOf = (label: string): Field => ({
    column: 'TEXT',
    label,
    empty: null,
    read: JSON.stringify,
    show: (text) => JSON.parse(text as string),
  })
  const fields = Object.entries<string>(labels).map(([name, label]) => [name, fieldOf(label)])
  return { kind, fields: Object.fromEntries(fields) as Record<N, Field>, together }
}
