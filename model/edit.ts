import type { RecordKind, Stored } from './fields'
import { isOwn, isSame, storedAs } from './reckoned'

type Values = Record<string, unknown>
export type Editable = Pick<RecordKind, 'fields' | 'together' | 'reckoned'>

/** The fields that make one value with this one, and itself. */
export const valueOf = ({ together = [] }: Editable, name: string) => together.find((group) => group.includes(name)) ?? [name]

/** What a form saves that was filled from `before`: a new record whole, of a stored one what the user has changed. */
export const saveOf = <F extends object>(kind: Editable, before: { id?: number | string } | undefined, form: F) =>
  (before?.id ? { id: before.id, ...editOf(kind, before as Values, form as Values) } : form) as Partial<F> & { id?: number | string }

/**
 * What an edit sends, so that it takes nothing back that another device has changed meanwhile: the values that differ
 * from what stood there before, without those that are reckoned. `was` says what a list was, and what stood in
 * place of a value that only the form offers (`isOffered`): it gives way to one that another device has given since.
 */
export function editOf(kind: Editable, before: Values, now: Values, isOffered: (name: string) => boolean = () => false): Values {
  const { fields, reckoned = {} } = kind
  const stands = (name: string) => name in before && isSame(fields[name], now[name], before[name])
  const isReckoned = (name: string) =>
    name in reckoned && !!now[name] && !String(before.given ?? '').includes(name) && !isOwn(kind, name, { ...before, ...now })
  const changed = Object.keys(now).filter((name) => !stands(name) && !isReckoned(name))
  const sent = [...new Set(changed.flatMap((name) => valueOf(kind, name)))].filter((name) => name in now)
  const known = sent.filter((name) => {
    const value = valueOf(kind, name)
    const isProposal = value.every((name) => isOffered(name) || !changed.includes(name))
    // Days of the week have nothing to do with days of the month.
    return name in before && (isProposal || (fields[name]?.merge && value.every((other) => other === name || stands(other))))
  })
  return {
    ...Object.fromEntries(sent.map((name) => [name, now[name]])),
    ...(known.length && { was: Object.fromEntries(known.map((name) => [name, before[name]])) }),
  }
}

/** What an edit writes onto the record as it stands by now. A value in several fields is written whole or not at all. */
export function editedFields(kind: Editable, values: Values, stored: Readonly<Record<string, Stored>>): Record<string, Stored> {
  const row: Record<string, Stored> = {}
  for (const [name, field] of Object.entries(kind.fields))
    if (values[name] !== undefined && !field.stamp) row[name] = field.read(values[name])
  const was = (typeof values.was === 'object' ? values.was : undefined) as Values | undefined
  for (const name of Object.keys(row).filter((name) => was && name in was)) {
    const [field, value] = [kind.fields[name]!, valueOf(kind, name)]
    const before = field.read(was![name])
    if (!field.merge) {
      // Offered by a form that knew nothing better: another device has given one since.
      if (before !== (stored[name] ?? field.empty)) for (const part of value) delete row[part]
    } else if (value.every((other) => other === name || row[other] === stored[other]))
      row[name] = field.read(field.merge(before, row[name]!, stored[name]!, { ...stored, ...row }))
  }
  return row
}

/** The record as it will show once this edit is written onto it. */
export function afterEdit<R extends object>(kind: Editable, edit: Values, record: R): R {
  const stored = Object.fromEntries(
    Object.entries(kind.fields).map(([name, field]) => [name, storedAs(field, (record as Values)[name]) ?? field.empty]),
  )
  const row = editedFields(kind, edit, stored)
  return { ...record, ...Object.fromEntries(Object.entries(row).map(([name, value]) => [name, kind.fields[name]!.show(value)])) }
}
