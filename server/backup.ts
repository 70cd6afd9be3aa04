import { cpSync, existsSync } from 'node:fs'
import { join, resolve } from 'node:path'
import type { Settings } from './settings'
import { DATABASE, Store, sql } from './store'
import { makeWhole } from './wholeFolder'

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
    for (const { path } of withStore(copyFolder, (copy) => copy.all<{ path: string }>(sql`SELECT "path" FROM "upload"`)))
      // Its account may have been deleted since.
      if (existsSync(join(dataDir, path))) cpSync(join(dataDir, path), join(copyFolder, path))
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
