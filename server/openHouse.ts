import { createHash } from 'node:crypto'
import { join } from 'node:path'
import { operationPath, operations } from '../model/operations'
import type { Book } from './book'
import * as recordBooks from './books'
import common from './common'
import { featureRows } from './common/tiles'
import { createLeavingTable, removeLeaving } from './account/leaving'
import { openMailer } from './account/mailer'
import { openProviders } from './account/provider'
import { bringTables } from './earlierColumns'
import { createDayTable } from './houseDay'
import type { House } from './house'
import { openSeal } from './sealKey'
import type { Settings } from './settings'
import { SetupFault } from './setupFault'
import { createRequestTable, createSignInTables } from './account/signIn'
import { DATABASE, Store, sql } from './store'
import { createUploadTable, removeAbandonedFiles } from './uploads'

const books: readonly Book[] = Object.values(recordBooks)
/** `common` contains everything that doesn't belong to a record book, in the same form as a book. */
const allBooks: readonly Book[] = [common, ...books]
const kinds = allBooks.flatMap((book) => book.kinds ?? [])

const byName = new Map(kinds.map((kind) => [kind.kind, kind]))
/**
 * Finds mistakes that types can't see: a kind that its book doesn't list, an operation without a handler, an id of an unknown
 * kind, a `choice` that should perhaps be `belongsTo`, and two tiles with the same number.
 */
function checkBooks() {
  for (const operation of Object.values(operations))
    if (!(operation.end in (byName.get(operation.kind)?.handlers ?? {})))
      throw new Error(
        `${operationPath(operation)} has no handler. Check the \`kinds\` of its book in server/books, and the \`handlers\` of the kind.`,
      )
  for (const { kind, fields } of kinds)
    for (const [field, { ref, belongs, mayBeGone }] of Object.entries(fields)) {
      if (!ref) continue
      const named = byName.get(ref)
      if (!named) throw new Error(`${kind}.${field} is the id of a record kind "${ref}", which doesn't exist.`)
      if (!belongs && !mayBeGone && !named.rules.hidden && !named.rules.shared)
        throw new Error(
          `${kind}.${field} is a \`choice\`, but nothing is left of a deleted ${ref}. Use belongsTo('${ref}') if the ${kind} is a part of it and has to be deleted, too. Otherwise use mayBeGone(choice('${ref}')), or let the ${ref} be \`hidden\`.`,
        )
    }
  const numbers = featureRows().map(({ id }) => id)
  const twice = numbers.find((id, i) => numbers.indexOf(id) !== i)
  if (twice) throw new Error(`Two tiles of model/tiles.ts have the number ${twice}.`)
}

/** What has to be done once to the rows of earlier versions. The names are remembered in the database. */
const migrations = [
  ...kinds
    .filter(({ fields }) => fields.versions)
    .map((kind) => [`${kind.kind}.since`, (store: Store) => kind.fillVersions(store)] as const),
  ...allBooks.flatMap((book) => Object.entries(book.migrations ?? {})),
]
const columns = kinds.flatMap(({ kind, fields }) =>
  Object.entries(fields).map(([name, { column, sealed }]) => `${kind}.${name} ${column} ${sealed ? 'sealed' : ''}`),
)
/** Identifies the schema of this version: the columns of its tables, and the migrations that have run. */
const SCHEMA = createHash('sha256')
  .update([...columns, ...migrations.map(([name]) => name)].sort().join())
  .digest()
  .readInt32BE()

function bringUpToDate(store: Store) {
  const isNew = !store.one(sql`SELECT 1 FROM "sqlite_master"`)
  createDayTable(store)
  createSignInTables(store)
  createLeavingTable(store)
  createRequestTable(store)
  createUploadTable(store)
  bringTables(store, kinds)

  // The migrations that have already run. Every database has them under this name, so it can't be changed.
  store.table('upgrade', { name: 'TEXT PRIMARY KEY' })
  const done = new Set(store.all<{ name: string }>(sql`SELECT "name" FROM "upgrade"`).map(({ name }) => name))
  const waiting = migrations.filter(([name]) => !done.has(name))
  if (waiting.length && !isNew) console.log('Upgrading the records …')
  for (const [name, migrate] of waiting) {
    migrate(store)
    store.run(sql`INSERT INTO "upgrade" ("name") VALUES (${name})`)
  }
  for (const kind of kinds) kind.countChanges(store)
}

/** Opens the database of the running server for a command. It doesn't upgrade records from another version. */
export function openForCommand(settings: Settings): Store {
  process.env.TZ = settings.timeZone
  const store = new Store(join(settings.dataDir, DATABASE))
  if (store.schema === SCHEMA) return store
  throw new SetupFault('The records belong to another version. Restart the server, so that it runs this version, and try again.')
}

/** Opens the database, with all tables and the server's own rows. Tests can replace some `parts`. */
export function openHouse(settings: Settings, parts: Partial<House> = {}): House {
  // The time zone of the server itself. Each request has the time of its user.
  process.env.TZ = settings.timeZone
  checkBooks()
  const store = new Store(join(settings.dataDir, DATABASE))
  const prepare = () => {
    store.transaction(() => bringUpToDate(store))
    const seal = openSeal(store, settings, kinds)
    if (store.schema !== SCHEMA) store.schema = SCHEMA
    return seal
  }
  // If an earlier version is still running on these records, it would go on writing in its own schema.
  const seal = store.schema === SCHEMA ? prepare() : store.alone(prepare)
  const house: House = {
    store,
    settings,
    seal,
    clock: () => new Date(),
    mailer: openMailer(settings),
    providers: openProviders(settings),
    books,
    kinds,
    kind(name) {
      const found = byName.get(name)
      if (!found) throw new Error(`no record kind ${name}`)
      return found
    },
    ...parts,
  }
  store.transaction(() => allBooks.forEach((book) => book.seed?.(house)))
  void removeAbandonedFiles(house)
  removeLeaving(house).catch((error) => console.error("The rest of a deleted account couldn't be removed:", error))
  return house
}
