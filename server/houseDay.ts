import { dayOf } from '../model/day'
import { type Store, sql } from './store'

const known = new WeakMap<Store, { day: string; count: number }>()

export const createDayTable = (store: Store) => store.table('houseDay', { day: 'TEXT PRIMARY KEY' })

/**
 * How many days this house has been in use. What ends after some days goes by this count, not by the clock:
 * one that is wrong for a moment, by however much, adds a single day.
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
