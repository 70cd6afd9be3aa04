/** The entries of a stored list that is joined by ",": pictures' paths, ids, weekdays. Blank ones are none. */
export const commaList = (list: string | null | undefined) =>
  (list ?? '')
    .split(',')
    .map((entry) => entry.trim())
    .filter(Boolean)

/** A list that two have changed since it read `was`: one made `mine` of it, the other `theirs`. Both additions and both removals hold. */
export function mergedLists(was: string | null | undefined, mine: string | null | undefined, theirs: string | null | undefined): string {
  const [before, now, other] = [was, mine, theirs].map((list) => new Set(commaList(list))) as [Set<string>, Set<string>, Set<string>]
  const kept = [...now].filter((entry) => other.has(entry) || !before.has(entry))
  return [...kept, ...[...other].filter((entry) => !before.has(entry) && !now.has(entry))].join()
}
