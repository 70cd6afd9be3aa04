import type { House } from '../house'
import { cut } from '../longList'
import { type Store, name, sql, within } from '../store'

/** Accounts that were deleted, until the last of their rows has gone. */
export const createLeavingTable = (store: Store) => store.table('leaving', { userId: 'INTEGER PRIMARY KEY' })

/** Years of records go a little at a time; what is cut short goes on at the next start. */
export async function removeLeaving({ store, kinds }: Pick<House, 'store' | 'kinds'>) {
  for (const { userId } of store.all<{ userId: number }>(sql`SELECT "userId" FROM "leaving"`)) {
    const own = sql`"userId" = ${userId}`
    for (const { kind, size } of kinds) {
      const table = name(kind)
      const rows = store.all<{ id: number; size: number }>(sql`SELECT "id", ${size} AS "size" FROM ${table} WHERE ${own}`)
      for await (const ids of cut(rows)) store.run(sql`DELETE FROM ${table} WHERE ${own} AND ${within(sql`"id"`, ids)}`)
    }
    // The mark that it is leaving is the last to go.
    store.transaction(() => {
      for (const table of store.tablesWith('userId')) store.run(sql`DELETE FROM ${name(table)} WHERE ${own}`)
    })
  }
}
