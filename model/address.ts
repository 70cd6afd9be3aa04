/*
 * What may stand in a screen's address and history entry: the values that say which screen it is, known by their
 * names. Everything else that one screen hands to another stays in memory. No sealed field can bear such a name.
 */
const NAMES = new Set([
  'category',
  'contextKey',
  'copystatus',
  'cycle',
  'date',
  'day',
  'id',
  'index',
  'kind',
  'mode',
  'month',
  'nowDate',
  'nowTime',
  'pid',
  'platform',
  'show_check',
  'status',
  'tab',
  'time',
  'type',
  'year',
])

/** One of the names above, or one like `bookId`, `chartType` and `isTopActive`. */
export const isIdentifying = (name: string) => NAMES.has(name) || /^is[A-Z]|(Id|Type)$/.test(name)
