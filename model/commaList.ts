/** The entries of a stored list that is joined by ",": pictures' paths, ids, weekdays. Blank ones are none. */
export const commaList = (list: string | null | undefined) =>
  (list ?? '')
    .split(',')
    .map((entry) => entry.trim())
    .filter(Boolean)
