/*
 * The names of the values that may appear in a screen's address and in the history, because they identify the screen. Everything
 * else that one screen passes to another stays in memory. A sealed field can't have such a name.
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

/** Whether the name is in the list above, or is like `bookId`, `chartType` or `isTopActive`. */
export const isIdentifying = (name: string) => NAMES.has(name) || /^is[A-Z]|(Id|Type)$/.test(name)
