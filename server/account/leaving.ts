import type { House } from '../house'
import { cut } from '../longList'
import { type Store, name, sql, within } from '../store'

/** The deleted accounts that still have rows. */
export const createLeavingTable = (store: Store) => store.table('leaving', { userId: 'INTEGER PRIMARY KEY' })

/** Deletes years of records a little at a time. If it is interrupted, it continues at the next start. */
export async function removeLeaving({ store, kinds }: Pick<House, 'store' | 'kinds'>) {
  for (const { userId } of store.all<{ userId: number }>(sql`SELECT "userId" FROM "leaving"`)) {
    const own = sql`"userId" = ${userId}`
    for (const { kind, size } of kinds) {
      const table = name(kind)
      const rows = store.all<{ id: number; size: number }>(sql`SELECT "id", ${size} AS "size" FROM ${table} WHERE ${own}`)
      for await (const ids of cut(rows)) store.run(sql`DELETE FROM ${table} WHERE ${own} AND ${within(sql`"id"`, ids)}`)
    }
    // The row that says that the account is leaving is deleted last.
    store.transaction(() => {
      for (const table of store.tablesWith('userId')) store.run(sql`DELETE FROM ${name(table)} WHERE ${own}`)
    })
  }
}
