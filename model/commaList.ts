/** The entries of a stored list that is joined by ",": pictures' paths, ids, weekdays. Blank ones are none. */
export const commaList = (list: string | null | undefined) =>
  (list ?? '')
    .split(',')
    .map((entry) => entry.trim())
    .filter(Boolean)

/** What two have made of a list that was `was`: one `mine`, the other `theirs`. Both additions and both removals hold. */
export function merged(was: readonly string[], mine: readonly string[], theirs: readonly string[]): string[] {
  if (was.join() === theirs.join()) return [...new Set(mine)]
  const [before, now] = [new Set(was), new Set(mine)]
  const kept = theirs.filter((entry) => now.has(entry) || !before.has(entry))
  return [...new Set([...kept, ...mine.filter((entry) => !before.has(entry))])]
}
type List = string | null | undefined
export const mergedLists = (was: List, mine: List, theirs: List) => merged(commaList(was), commaList(mine), commaList(theirs)).join()
