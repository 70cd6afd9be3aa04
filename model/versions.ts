/*
 * A rule holds from the day on which it was set. What can be changed midway keeps its versions, oldest first: each is in
 * force from its first day until the next one's, so a change never touches the days before it.
 */

/** With the first day on which it holds; "" is the very beginning. */
export type Since<V> = V & { from: string }

/** The version in force on the day. Before them all, the first one tells. */
export const versionOn = <V extends { from: string }>(versions: readonly V[], day: string): V =>
  versions.findLast(({ from }) => from <= day) ?? versions[0]!

/** A record with the values that it had on the day. */
export function asOn<R extends { versions: readonly { from: string }[] }>(record: R, day: string): R {
  const { from: _, ...values } = versionOn(record.versions, day)
  return { ...record, ...values }
}
/** The same record as it stands now: what is changed is never an old version. */
export const asItStands = <R extends { versions: readonly { from: string }[] }>(record: R) => asOn(record, record.versions.at(-1)!.from)

/** Values may have a structure. */
const isEqual = (one: unknown, other: unknown) => one === other || JSON.stringify(one) === JSON.stringify(other)
const isSame = <V extends object>(one: V, other: V, names = Object.keys({ ...one, ...other }) as (keyof V)[]) =>
  names.every((name) => name === 'from' || isEqual(one[name], other[name]))

/**
 * The versions after a change that holds from the day on; "" changes them all. Later versions take over what was changed,
 * and nothing else. Whoever changes it back the same day finds everything as it was.
 */
export function changedFrom<V extends { from: string }>(
  versions: readonly V[],
  day: string,
  change: Partial<Omit<V, 'from'>> | ((version: V) => V),
): V[] {
  const after = (version: V) => (typeof change === 'function' ? change(version) : { ...version, ...change })
  const from = day > versions[0]!.from ? day : versions[0]!.from
  const begun = [
    ...versions.filter((version) => version.from < from),
    { ...after(versionOn(versions, from)), from },
    ...versions.filter((version) => version.from > from).map(after),
  ]
  return begun.filter((version, i) => !i || !isSame(version, begun[i - 1]!))
}

/**
 * The versions after a record was saved as it is now. Only what differs from how it stood is changed: on a phone that has
 * flown to a zone where it is still yesterday, today's other changes stay today's. `together` make one value, which each
 * version holds whole.
 */
export function savedAs<V extends { from: string }>(versions: readonly V[] = [], now: V, together: readonly string[] = []): V[] {
  const stood = versions.at(-1)
  if (!stood) return [now]
  const { from, ...values } = now
  const isChanged = (name: string) => !isEqual(now[name as keyof V], stood[name as keyof V])
  const isOtherNow = (name: string) => isChanged(name) || (together.includes(name) && together.some(isChanged))
  const changes = Object.fromEntries(Object.entries(values).filter(([name]) => isOtherNow(name)))
  return changedFrom(versions, from, changes as Partial<Omit<V, 'from'>>)
}

/** Since when what is in force on the day has been so, as far as these fields go: from there an interval counts. */
export function heldSince<V extends { from: string }>(versions: readonly V[], day: string, names: readonly (keyof V)[]): string {
  let i = versions.indexOf(versionOn(versions, day))
  while (i > 0 && isSame(versions[i]!, versions[i - 1]!, [...names])) i--
  return versions[i]!.from
}
