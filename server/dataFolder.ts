import { chmodSync, closeSync, existsSync, mkdirSync, openSync } from 'node:fs'
import { join } from 'node:path'
import type { Settings } from './settings'
import { SetupFault } from './setupFault'
import { DATABASE } from './store'

/**
 * Creates whatever is missing, and makes sure that other users of the machine can't read the diaries and photos. Only the server
 * itself calls this.
 */
export function openDataFolder({ dataDir }: Settings) {
  const database = join(dataDir, DATABASE)
  try {
    for (const folder of ['upload', 'unfinished']) mkdirSync(join(dataDir, 'profile', folder), { recursive: true, mode: 0o700 })
    closeSync(openSync(database, 'a', 0o600))
    chmodSync(join(dataDir, 'profile'), 0o700)
    // SQLite creates its two additional files with the permissions of the database.
    for (const file of [database, `${database}-wal`, `${database}-shm`]) if (existsSync(file)) chmodSync(file, 0o600)
  } catch (error) {
    const fault = `DATA_DIR: ${dataDir} can't be written (${(error as NodeJS.ErrnoException).code}).`
    if (!existsSync(database)) throw new SetupFault(fault)
    console.error(fault)
  }
}

/** Commands call this. They only work on the server's records, and never on a new, empty database. */
export function findDataFolder(settings: Settings): Settings {
  if (existsSync(join(settings.dataDir, DATABASE))) return settings
  throw new SetupFault(`There are no records in ${settings.dataDir}. Set DATA_DIR to the data folder of the running server.`)
}
