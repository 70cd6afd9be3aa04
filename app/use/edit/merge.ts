import { commaList } from '@model/commaList'
import { type Editable, isSame } from '@model/editable'

export type Values = Record<string, unknown>

/** One value that was changed here and on another device. It may consist of several fields. */
export interface Clash {
  names: string[]
  here: Values
  there: Values
}
export interface Moved {
  clashes: Clash[]
  /** Lists that both have added to. The form shows all the entries. */
  joined: string[]
}

/** Texts can't be modified, so they aren't copied: a diary may be as long as a book. */
export function copyOf<T>(value: T): T {
  if (Array.isArray(value)) return value.map(copyOf) as T
  if (typeof value !== 'object' || !value) return value
  return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, copyOf(part)])) as T
}
/** Only the values whose names are wanted. */
export const only = <V extends object>(values: V, isWanted: (name: string) => boolean) =>
  Object.fromEntries(Object.entries(values).filter(([name]) => isWanted(name))) as Partial<V>

const entriesOf = (value: unknown, isList?: boolean): unknown[] | undefined =>
  Array.isArray(value) ? value : isList ? commaList(String(value ?? '')) : undefined

/** Entries with an id are compared by it, and all others by their whole content. */
const keyOf = (entry: unknown) => (Object(entry) as { id?: number | string }).id || JSON.stringify(entry)

/** Combines a list that both have changed. Undefined if both have changed the same entry, or if an entry without an id is gone. */
function joinedList(isList: boolean | undefined, ...values: [before: unknown, here: unknown, there: unknown]) {
  const lists = values.map((value) => entriesOf(value, isList))
  const [old, mine, theirs] = lists.map((list) => new Map(list?.map((entry) => [keyOf(entry), entry]))) as [Entries, Entries, Entries]
  if ([old, mine, theirs].some(({ size }, i) => size !== lists[i]?.length)) return undefined
  const whole: unknown[] = []
  for (const key of new Set([...theirs.keys(), ...mine.keys(), ...old.keys()])) {
    const [was, here, there] = [old, mine, theirs].map((entries) => JSON.stringify(entries.get(key)))
    const isGone = was && !(here && there)
    if ((isGone && key === was) || new Set([was, here, there]).size === 3) return undefined
    const entry = (here === was ? theirs : mine).get(key)
    if (entry !== undefined) whole.push(entry)
  }
  const haveAdded = [mine, theirs].every((entries) => [...entries.keys()].some((key) => !old.has(key)))
  return { list: isList && !Array.isArray(values[1]) ? whole.join() : copyOf(whole), haveAdded }
}
type Entries = Map<unknown, unknown>

interface Sides {
  /** What the form showed when it was filled, and what was sent without a reply. Neither is another device's change. */
  before: [filled: Values, ...sent: Values[]]
  /** What it shows now, and which of that was typed. */
  here: Values
  typed: ReadonlySet<string>
  /** What it would show of the current record. */
  there: Values
}

/**
 * Combines a form with its record after both have changed. Fields that weren't typed here are taken from the record, and fields
 * that haven't changed there stay as typed. The rest are clashes, where the form keeps its own value until the user decides.
 */
export function merge({ fields, together = [] }: Editable, { before, here, typed, there }: Sides): Moved & { form: Values } {
  const isAlike = (name: string, one: Values, other: Values) => isSame(fields[name], one[name], other[name])
  const isMoved = (name: string) => before.every((known) => !isAlike(name, there, known))
  const groups = together.map((group) => group.filter((name) => name in here))
  const others = Object.keys(here).filter((name) => !groups.flat().includes(name))

  const merged = { form: { ...here }, clashes: [] as Clash[], joined: [] as string[] }
  for (const names of [...groups, ...others.map((name) => [name])]) {
    const isOne = (name: string) => names.includes(name)
    if (!names.some((name) => typed.has(name))) Object.assign(merged.form, copyOf(only(there, isOne)))
    else if (names.some(isMoved) && !names.every((name) => isAlike(name, here, there))) {
      const [name] = names as [string]
      const whole = names.length === 1 && joinedList(fields[name]?.isList, before[0][name], here[name], there[name])
      if (whole) {
        merged.form[name] = whole.list
        if (whole.haveAdded) merged.joined.push(name)
      } else merged.clashes.push({ names, here: only(here, isOne), there: only(there, isOne) })
    }
  }
  return merged
}
