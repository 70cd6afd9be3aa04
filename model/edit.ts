import { merged } from './commaList'
import type { Field, RecordKind, Stored } from './fields'

type Values = Record<string, unknown>

/** As it is stored, so that "5", 5 and "5.00" are one amount. */
function storedAs(field: Field | undefined, value: unknown): Stored | undefined {
  try {
    return field ? field.read(value) : JSON.stringify(value)
  } catch {
    return undefined
  }
}

/** What a form saves that was filled from `before`: a new record whole, of a stored one what the user has changed. */
export const saveOf = <F extends object>(
  kind: Pick<RecordKind, 'fields' | 'together'>,
  before: { id?: number | string } | undefined,
  form: F,
) => (before?.id ? { id: before.id, ...editOf(kind, before as Values, form as Values) } : form) as Partial<F> & { id?: number | string }

/**
 * What an edit sends, so that it takes nothing back that another device has changed meanwhile: the fields that differ
 * from what stood there before, with those that only make sense beside them. `was` says what a list was, and of a value
 * that the user hasn't given (`isOffered`) that there was none: it fills only what is still empty.
 */
export function editOf(
  { fields, together = [] }: Pick<RecordKind, 'fields' | 'together'>,
  before: Values,
  now: Values,
  isOffered: (name: string) => boolean = () => false,
): Values {
  const isSame = (name: string) => {
    if (!(name in before)) return false
    const stored = storedAs(fields[name], now[name])
    return stored === undefined ? Object.is(before[name], now[name]) : stored === storedAs(fields[name], before[name])
  }
  const changed = new Set(Object.keys(now).filter((name) => !isSame(name)))
  for (const group of together) if (group.some((name) => changed.has(name))) for (const name of group) if (name in now) changed.add(name)
  const given = new Set([...changed].filter((name) => !isOffered(name)))
  for (const group of together) if (group.some((name) => given.has(name))) for (const name of group) given.add(name)
  const isFirst = (name: string) => !given.has(name) && storedAs(fields[name], before[name]) === fields[name]?.empty
  const known = [...changed].filter((name) => name in before && (fields[name]?.merge || isFirst(name)))
  return {
    ...Object.fromEntries([...changed].map((name) => [name, now[name]])),
    ...(known.length && { was: Object.fromEntries(known.map((name) => [name, before[name]])) }),
  }
}

/**
 * What two have made of a JSON list that was `was`: additions and removals of both hold. Equal rows may stand there twice.
 * `keyOf` names a row, so that it is still the same when it was changed; where both have changed it, mine stands.
 */
export function mergedRows<R>(was: string, mine: string, theirs: string, keyOf: (row: R) => unknown = JSON.stringify): string {
  const [before, now, other] = [was, mine, theirs].map((list) => {
    const counts = new Map<unknown, number>()
    const numberOf = (key: unknown) => counts.set(key, (counts.get(key) ?? 0) + 1).get(key)
    return new Map((JSON.parse(list || '[]') as R[]).map((row) => [`${numberOf(keyOf(row))} ${keyOf(row)}`, JSON.stringify(row)]))
  }) as [Map<string, string>, Map<string, string>, Map<string, string>]
  const rowOf = (key: string) => (now.has(key) && now.get(key) !== before.get(key) ? now.get(key) : other.get(key)) ?? now.get(key)
  return `[${merged([...before.keys()], [...now.keys()], [...other.keys()])
    .map(rowOf)
    .join()}]`
}
