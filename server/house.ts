import { createHash } from 'node:crypto'
import { join } from 'node:path'
import type { Kinds } from '../model/kinds'
import { operationPath, operations } from '../model/operations'
import type { Book } from './book'
import * as recordBooks from './books'
import common from './common'
import { featureRows } from './common/tiles'
import { createLeavingTable, removeLeaving } from './account/leaving'
import { type Mailer, openMailer } from './account/mailer'
import { type Provider, openProviders } from './account/provider'
import { bringTables } from './earlierColumns'
import { createDayTable } from './houseDay'
import type { Kind } from './ownedKind'
import type { Seal } from './seal'
import { openSeal } from './sealKey'
import type { Settings } from './settings'
import { SetupFault } from './setupFault'
import { createRequestTable, createSignInTables } from './account/signIn'
import { DATABASE, Store, sql } from './store'
import { createUploadTable, removeAbandonedFiles } from './uploads'

/** What the whole server shares. Tests put their own clock, mailer and providers in. */
export interface House {
  store: Store
  seal: Seal
  settings: Settings
  clock: () => Date
  mailer: Mailer
  providers: { qq: Provider; wx: Provider }
  kind<K extends keyof Kinds>(name: K): Kind<Kinds[K]>
  kinds: readonly Kind[]
  books: readonly Book[]
}

const books: readonly Book[] = Object.values(recordBooks)
/** What belongs to no record book is brought by `common`, as if it were one. */
const allBooks: readonly Book[] = [common, ...books]
const kinds = allBooks.flatMap((book) => book.kinds ?? [])

const byName = new Map(kinds.map((kind) => [kind.kind, kind]))
/** What types can't see: a kind that its book doesn't list, an operation that no handler serves, an id of nothing, a number of two tiles. */
function checkBooks() {
  for (const operation of Object.values(operations))
    if (!(operation.end in (byName.get(operation.kind)?.handlers ?? {})))
      throw new Error(
        `Nothing serves ${operationPath(operation)}: see the \`kinds\` of its book in server/books, and the \`handlers\` of the kind.`,
      )
  for (const { kind, fields } of kinds)
    for (const [field, { ref }] of Object.entries(fields))
      if (ref && !byName.has(ref)) throw new Error(`${kind}.${field} is the id of a record kind "${ref}", which doesn't exist.`)
  const numbers = featureRows().map(({ id }) => id)
  const twice = numbers.find((id, i) => numbers.indexOf(id) !== i)
  if (twice) throw new Error(`Two tiles of model/tiles.ts have the number ${twice}.`)
}

/** What has to be done once to the rows of earlier versions, by the names under which it is remembered. */
const migrations = [
  ...kinds
    .filter(({ fields }) => fields.versions)
    .map((kind) => [`${kind.kind}.since`, (store: Store) => kind.fillVersions(store)] as const),
  ...allBooks.flatMap((book) => Object.entries(book.migrations ?? {})),
]
const columns = kinds.flatMap(({ kind, fields }) =>
  Object.entries(fields).map(([name, { column, sealed }]) => `${kind}.${name} ${column} ${sealed ? 'sealed' : ''}`),
)
/** The schema of this version, as a number: what columns its tables have, and which migrations they have behind them. */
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

  // Every database knows the migrations that it has behind it under this name.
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

/** The database of the server that runs, for a command, which leaves the records of another version as they are. */
export function openForCommand(settings: Settings): Store {
  process.env.TZ = settings.timeZone
  const store = new Store(join(settings.dataDir, DATABASE))
  if (store.schema === SCHEMA) return store
  throw new SetupFault('The records are in the schema of another version. Restart the server, so that it runs this one, then try again.')
}

/** Opens the database with every table and seed in place. `parts` replaces what tests want to hold. */
export function openHouse(settings: Settings, parts: Partial<House> = {}): House {
  // The server's own clock; a request brings the user's.
  process.env.TZ = settings.timeZone
  checkBooks()
  const store = new Store(join(settings.dataDir, DATABASE))
  const prepare = () => {
    store.transaction(() => bringUpToDate(store))
    const seal = openSeal(store, settings, kinds)
    if (store.schema !== SCHEMA) store.schema = SCHEMA
    return seal
  }
  // An earlier version that still serves them would go on writing by its own schema.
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
  removeLeaving(house).catch((error) => console.error('The rest of a deleted account could not be removed:', error))
  return house
}
