/** Groups rows by a key. The groups and their rows stay in the order in which they came. */
export function groupBy<R, K>(rows: Iterable<R>, keyOf: (row: R) => K): Map<K, R[]> {
  const groups = new Map<K, R[]>()
  for (const row of rows) {
    const key = keyOf(row)
    const group = groups.get(key)
    if (group) group.push(row)
    else groups.set(key, [row])
  }
  return groups
}

/** A record whose `time` is a day or a moment. */
export interface Dated {
  time?: string | null
}

/** Groups records by the day of their `time`. Those without a time are under "". `v-for="[day, records] in groupByDay(list)"` */
export const groupByDay = <R extends Dated>(rows: Iterable<R>) => groupBy(rows, ({ time }) => time?.slice(0, 10) ?? '')
