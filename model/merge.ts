/* What becomes of a value that two devices have changed: it `was` so, one made it `mine`, the other `theirs`. */

/**
 * Of a list, additions and removals of both hold. Equal entries may stand there twice. `keyOf` names an entry, so that it
 * is still the same when it was changed; where both have changed it, mine stands.
 */
export function mergeLists<T>(was: readonly T[], mine: readonly T[], theirs: readonly T[], keyOf: (entry: T) => unknown = JSON.stringify) {
  const [before, now, other] = [was, mine, theirs].map((list) => {
    const counts = new Map<unknown, number>()
    const numberOf = (key: unknown) => counts.set(key, (counts.get(key) ?? 0) + 1).get(key)
    return new Map(list.map((entry) => [`${numberOf(keyOf(entry))} ${keyOf(entry)}`, entry]))
  }) as [Map<string, T>, Map<string, T>, Map<string, T>]
  const isNew = (key: string) => !before.has(key) && !other.has(key)
  const hasSameOrder = [...before.keys()].join() === [...other.keys()].join()
  const keys = hasSameOrder
    ? now.keys()
    : [...[...other.keys()].filter((key) => now.has(key) || !before.has(key)), ...[...now.keys()].filter(isNew)]
  const isMine = (key: string) => !other.has(key) || (now.has(key) && JSON.stringify(now.get(key)) !== JSON.stringify(before.get(key)))
  return Array.from(keys, (key) => (isMine(key) ? now : other).get(key)!)
}

/** Of an object, each value is one of its own, and a list adds up. */
export function mergeValues<T extends object>(was: Partial<T>, mine: Partial<T>, theirs: Partial<T>): T {
  const valueOf = (name: string) => {
    const [old, value, stored] = [was, mine, theirs].map((values): unknown => Reflect.get(values, name))
    if (Array.isArray(value) && name in theirs) return mergeLists((old ?? []) as unknown[], value, stored as unknown[])
    // A form writes all that it shows: what isn't there was never written, and not taken away.
    return value === old && name in theirs ? stored : value
  }
  return Object.fromEntries(Object.keys({ ...theirs, ...mine }).map((name) => [name, valueOf(name)])) as T
}

/** The same for texts that hold the values as JSON; "" is `empty`. */
export const inJson =
  <V>(empty: string, merge: (was: V, mine: V, theirs: V) => V) =>
  (was: string, mine: string, theirs: string) =>
    JSON.stringify(merge(JSON.parse(was || empty), JSON.parse(mine || empty), JSON.parse(theirs || empty)))
