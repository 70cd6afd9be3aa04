/*
 * A rule applies from the day on which it was set. So a record whose rule can change keeps its versions, oldest first. Each
 * version applies from its first day until the next one begins, and a change never affects the days before it.
 */

/** A value with the first day on which it applies. "" means from the very beginning. */
export type Since<V> = V & { from: string }

/** The version that applies on the day. For days before all versions, it is the first one. */
export const versionOn = <V extends { from: string }>(versions: readonly V[], day: string): V =>
  versions.findLast(({ from }) => from <= day) ?? versions[0]!

/** The record with the values that it had on the day. */
export function asOn<R extends { versions: readonly { from: string }[] }>(record: R, day: string): R {
  const { from: _, ...values } = versionOn(record.versions, day)
  return { ...record, ...values }
}
/** The record as it is now. Changes are always made to this one, never to an old version. */
export const asItStands = <R extends { versions: readonly { from: string }[] }>(record: R) => asOn(record, record.versions.at(-1)!.from)

/** The values may have a structure. */
const isEqual = (one: unknown, other: unknown) => one === other || JSON.stringify(one) === JSON.stringify(other)
const isSame = <V extends object>(one: V, other: V, names = Object.keys({ ...one, ...other }) as (keyof V)[]) =>
  names.every((name) => name === 'from' || isEqual(one[name], other[name]))

/**
 * The versions after a change that applies from `day` on, or always if `day` is "". Later versions only get the changed values.
 * If the change is undone on the same day, everything is as it was.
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
 * The versions after the record was saved with the values `now`. Only what differs from the last version is changed. So if a
 * phone has flown to a time zone where it is still yesterday, today's other changes stay today's. The fields that are `together`
 * form one value, which each version stores whole.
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

/** Since when these fields have had the values that they have on the day. Intervals are counted from there. */
export function heldSince<V extends { from: string }>(versions: readonly V[], day: string, names: readonly (keyof V)[]): string {
  let i = versions.indexOf(versionOn(versions, day))
  while (i > 0 && isSame(versions[i]!, versions[i - 1]!, [...names])) i--
  return versions[i]!.from
}
