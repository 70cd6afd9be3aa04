import { commaList } from './commaList'
import type { Field, RecordKind } from './fields'

/*
 * What follows from other fields, such as a pay from hours and price, has its one formula in its kind. The form shows
 * it, and the server writes it on the record as it will stand, whichever device has changed what. So it doesn't travel.
 * A value that the user gives in its place is his like any other, and stays until he clears it.
 */

type Values = Record<string, unknown>
type Reckoning = Pick<RecordKind, 'fields' | 'reckoned'>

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
  const stored = storedAs(field, one)
  return stored === undefined ? JSON.stringify(one) === JSON.stringify(other) : stored === storedAs(field, other)
}
const isEmpty = (value: unknown) => value === null || value === undefined || value === ''

/** What the formula of the field makes of a record or of a form; undefined where there is nothing to reckon from. */
export function formulaOf({ fields, reckoned }: Reckoning, name: string, values: Values): unknown {
  const read = ([name, field]: [string, Field]) => [name, field.show(storedAs(field, values[name]) ?? field.empty)]
  return reckoned?.[name]?.(Object.fromEntries(Object.entries(fields).map(read)) as never)
}

/** Whether a value is the user's own: neither empty nor what the formula says. */
export const isOwn = (kind: Reckoning, name: string, values: Values) =>
  !isEmpty(values[name]) && !isSame(kind.fields[name], values[name], formulaOf(kind, name, values))

/** The reckoned fields of a record as it will stand. `given` are those that the user gave before, `said` those that he gives now. */
export function reckon(kind: Reckoning, record: Values, given: string | undefined, said: readonly string[]): Values {
  const [row, own] = [{ ...record }, new Set(commaList(given))]
  const names = Object.keys(kind.reckoned ?? {})
  for (const name of names) {
    if (said.includes(name)) own[isOwn(kind, name, row) ? 'add' : 'delete'](name)
    if (!own.has(name)) row[name] = formulaOf(kind, name, row) ?? row[name]
  }
  return names.length ? { ...Object.fromEntries(names.map((name) => [name, row[name]])), given: [...own].join() } : {}
}
