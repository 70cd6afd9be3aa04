import { randomBytes } from 'node:crypto'
import { chmodSync, existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { REPLY_PLACE } from './account/signIn'
import type { Kind } from './ownedKind'
import { Seal } from './seal'
import type { Settings } from './settings'
import { SetupFault } from './setupFault'
import { type Store, name, sql } from './store'

/** These were encrypted before the database had a list of its encrypted fields. */
const SEALED_FIRST = ['link.remark', 'serviceUser.lockPassword', 'calendarFeed.secret']

const columnOf = (place: string) => place.split('.').map(name) as [ReturnType<typeof name>, ReturnType<typeof name>]

function valuesAt(store: Store, place: string) {
  const [table, column] = columnOf(place)
  return store.all<{ row: number; value: string }>(sql`SELECT rowid AS "row", ${column} AS "value" FROM ${table} WHERE ${column} <> ''`)
}

/**
 * The places with encrypted values, and the place that each one was encrypted for. If the field was renamed, that is its first
 * name.
 */
function sealedPlaces(store: Store): Map<string, string> {
  store.table('sealedField', { place: 'TEXT PRIMARY KEY', bound: 'TEXT' })
  const listed = store.all<{ place: string; bound: string | null }>(sql`SELECT * FROM "sealedField"`)
  return new Map([
    ...SEALED_FIRST.map((place) => [place, place] as const),
    ...listed.map(({ place, bound }) => [place, bound ?? place] as const),
  ])
}

/** Call this before a column is renamed. */
export function renameSealed(store: Store, from: string, to: string) {
  const bound = sealedPlaces(store).get(from)
  if (bound) store.run(sql`INSERT INTO "sealedField" ("place", "bound") VALUES (${to}, ${bound})`)
}

/** If an encrypted field isn't declared as `sealed` any more, users would see the encrypted text. */
export function refuseOpened(store: Store, kinds: readonly Kind[]) {
  const sealed = sealedPlaces(store)
  for (const { kind, fields } of kinds)
    for (const [field, rule] of Object.entries(fields))
      if (!rule.sealed && sealed.has(`${kind}.${field}`))
        throw new SetupFault(
          `The values of "${kind}.${field}" are encrypted, but the field is no longer declared as \`sealed\`. Declare it as \`sealed\` again.`,
        )
}

/**
 * Uses the key from the settings, or the one in a file that only the server can read. A new key is only created as long as
 * nothing is encrypted.
 */
function keyFor(store: Store, { dataDir, sealKey }: Settings, places: string[], bound: ReadonlyMap<string, string>): Seal {
  const file = join(dataDir, 'seal.key')
  const holdsSealed = () => places.some((place) => valuesAt(store, place).length)
  let secret = sealKey || (existsSync(file) ? readFileSync(file, 'utf8') : '')
  if (!secret) {
    if (holdsSealed())
      throw new SetupFault(`The database contains encrypted records, but their key is missing. Restore ${file}, or set SEAL_KEY.`)
    writeFileSync(file, (secret = randomBytes(32).toString('hex')), { mode: 0o600, flush: true })
  }
  if (!sealKey) chmodSync(file, 0o600)
  const seal = new Seal(secret, bound)
  const fits = places.some((place) => valuesAt(store, place).some(({ value }) => seal.read(value, place)))
  if (!fits && holdsSealed())
    throw new SetupFault(`${sealKey ? 'SEAL_KEY' : file} isn't the key with which the records were encrypted. Restore the right one.`)
  return seal
}

/**
 * Opens the encryption of this database. If a field has only now been declared as `sealed`, its stored values are encrypted here.
 */
export function openSeal(store: Store, settings: Settings, kinds: readonly Kind[]): Seal {
  const sealed = sealedPlaces(store)
  const places = kinds.flatMap(({ kind, fields }) =>
    Object.keys(fields).flatMap((field) => (fields[field]!.sealed ? `${kind}.${field}` : [])),
  )
  const standing = places.filter((place) => sealed.has(place))
  const seal = keyFor(store, settings, standing, sealed)

  let werePlain = false
  store.transaction(() => {
    for (const place of [...places, REPLY_PLACE].filter((place) => !sealed.has(place))) {
      store.run(sql`INSERT INTO "sealedField" ("place") VALUES (${place})`)
      const [table, column] = columnOf(place)
      for (const { row, value } of valuesAt(store, place)) {
        store.run(sql`UPDATE ${table} SET ${column} = ${seal.close(value, place)} WHERE rowid = ${row}`)
        werePlain = true
      }
    }
  })
  if (werePlain) {
    // The free space of the file may still have the unencrypted values.
    store.run(sql`VACUUM`)
    store.emptyLog()
  }
  return seal
}
