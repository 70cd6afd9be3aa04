import type { Kinds } from '../model/kinds'
import type { Kind } from './ownedKind'
import { refuseOpened, renameSealed } from './sealKey'
import { SetupFault } from './setupFault'
import { Sql, type Store, name, sql } from './store'

/**
 * The earlier names of columns, and the fields that have their values now. The next start renames them. Null means that the
 * values aren't needed any more.
 */
export const earlierColumns: { [K in keyof Kinds]?: Record<string, (keyof Kinds[K] & string) | null> } = {
  address: { writingId: null },
  bankAssetsDetail: { given: null },
  book: { marks: null },
  diary: { writingId: null, textRevision: null },
  expenseType: { writingId: null },
  matter: { writingId: null },
  memberAccount: { ownEndDate: null, firstKept: null },
  memberAccountLog: { movesEnd: null, isFirst: null },
  memberCard: { ownEndDate: null },
  memberCardLog: { movesEnd: null },
  memo: { writingId: null },
  memoVersion: { writingId: null },
  points: { versions: null },
  savePlan: { versions: null },
  space: { writingId: null },
  sportLog: { given: null },
  travel: { totalBudget: null },
  video: { marks: null },
  workHours: { terms: null, given: null },
  workShift: { given: null },
}

const columnsOf = (store: Store, table: string) =>
  store.all<{ name: string; usual: string }>(sql`SELECT "name", coalesce("dflt_value", 'NULL') AS "usual" FROM pragma_table_info(${table})`)

function rename(store: Store, { kind, fields }: Kind, before: string, now: string) {
  const columns = columnsOf(store, kind).map(({ name }) => name)
  if (!columns.includes(before) || columns.includes(now)) return
  renameSealed(store, `${kind}.${before}`, `${kind}.${now}`)
  store.run(sql`ALTER TABLE ${name(kind)} RENAME COLUMN ${name(before)} TO ${name(now)}`)
  if (!fields.versions) return
  for (const { id, versions } of store.all<{ id: number; versions: string }>(sql`SELECT "id", "versions" FROM ${name(kind)}`)) {
    const renamed = (JSON.parse(versions) as object[]).map((version) =>
      Object.fromEntries(Object.entries(version).map(([field, value]) => [field === before ? now : field, value])),
    )
    store.run(sql`UPDATE ${name(kind)} SET "versions" = ${JSON.stringify(renamed)} WHERE "id" = ${id}`)
  }
}

/**
 * Brings the tables of all kinds up to date. Refuses to start if a column has values that no field would show, because the users
 * would lose them.
 */
export function bringTables(store: Store, kinds: readonly Kind[]) {
  for (const kind of kinds) {
    const table = kind.kind
    const earlier: Record<string, string | null> = earlierColumns[table as keyof Kinds] ?? {}
    for (const [before, now] of Object.entries(earlier)) if (now) rename(store, kind, before, now)
    const known = kind.createTable(store)
    for (const { name: column, usual } of columnsOf(store, table)) {
      if (known.includes(column) || earlier[column] === null) continue
      if (!store.one(sql`SELECT 1 FROM ${name(table)} WHERE ${name(column)} IS NOT ${new Sql(usual, [])}`)) continue
      throw new SetupFault(
        `There are values in "${table}.${column}", which this version doesn't know. Start the newer version that has written it. If the field was renamed or removed, add it to server/earlierColumns.ts.`,
      )
    }
  }
  refuseOpened(store, kinds)
}
