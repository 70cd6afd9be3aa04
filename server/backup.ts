import { cpSync, existsSync } from 'node:fs'
import { join, resolve } from 'node:path'
import type { Settings } from './settings'
import { DATABASE, Store, sql } from './store'
import { makeWhole } from './wholeFolder'

/** More ids than a server gives out between a backup and the day on which it is restored. */
const IDS_SINCE = 10_000_000

/**
 * Copies the database as it is at one moment, and the pictures that it mentions, into a new folder that can be used as a data
 * folder. The server may go on writing. The key isn't copied.
 */
export function backUp({ dataDir }: Settings, folder: string) {
  const target = resolve(folder)
  if (!existsSync(join(dataDir, DATABASE))) throw new Error(`There is no database in ${dataDir}.`)
  if (existsSync(target)) throw new Error(`${target} already exists.`)
  makeWhole(target, (copyFolder) => {
    withStore(dataDir, (store) => store.run(sql`VACUUM INTO ${join(copyFolder, DATABASE)}`))
    const pictures = withStore(copyFolder, (copy) => {
      giveNoIdAgain(copy)
      return copy.all<{ path: string }>(sql`SELECT "path" FROM "upload"`)
    })
    for (const { path } of pictures)
      // Its account may have been deleted since.
      if (existsSync(join(dataDir, path))) cpSync(join(dataDir, path), join(copyFolder, path))
  })
}

/**
 * Records that are created after the backup are lost once it is restored, but phones may still have them open. If a new record got
 * the same id, it would be changed by such a form.
 */
function giveNoIdAgain(copy: Store) {
  const tables = sql`SELECT "table"."name", coalesce("given"."seq", 0) AS "last" FROM "sqlite_master" "table"
    LEFT JOIN "sqlite_sequence" "given" ON "given"."name" = "table"."name" WHERE "table"."sql" LIKE '%AUTOINCREMENT%'`
  copy.transaction(() => {
    for (const { name, last } of copy.all<{ name: string; last: number }>(tables)) copy.startIdsAt(name, last + IDS_SINCE)
  })
}

function withStore<T>(folder: string, work: (store: Store) => T): T {
  const store = new Store(join(folder, DATABASE))
  try {
    return work(store)
  } finally {
    store.close()
  }
}
