/** The entries of a stored list that is joined by commas, such as picture paths, ids or weekdays. Blank entries are left out. */
export const commaList = (list: string | null | undefined) =>
  (list ?? '')
    .split(',')
    .map((entry) => entry.trim())
    .filter(Boolean)
