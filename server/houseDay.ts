import { dayOf } from '../model/day'
import { type Store, sql } from './store'

const known = new WeakMap<Store, { day: string; count: number }>()

export const createDayTable = (store: Store) => store.table('houseDay', { day: 'TEXT PRIMARY KEY' })

/**
 * The number of days on which this server has been in use. Anything that ends after some days uses this instead of the clock. So
 * even if the clock is wrong by years for a moment, only one day is added.
 */
export function houseDay(store: Store, now: Date): number {
  const day = dayOf(now)
  const last = known.get(store)
  if (last?.day === day) return last.count
  store.writeIfRoom(sql`INSERT OR IGNORE INTO "houseDay" ("day") VALUES (${day})`)
  const { count } = store.one<{ count: number }>(sql`SELECT count(*) AS "count" FROM "houseDay"`)!
  known.set(store, { day, count })
  return count
}
