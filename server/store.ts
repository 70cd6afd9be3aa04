import { statfsSync } from 'node:fs'
import { dirname } from 'node:path'
import Database from 'better-sqlite3'
import type { Stored } from '../model/fields'
import { Refusal } from '../model/refusal'
import { wordsOf } from '../model/search'

/*
 * SQLite with three functions: `all`, `one` and `run`. Each takes a query that is written with the `sql` tag. The values in ${…}
 * are passed to the database separately, and are never put into the text. A transaction runs to its end before anything else does,
 * so nothing can happen between a check and its write. Without one, other requests may be handled in between.
 */

export class Sql {
  constructor(
    readonly text: string,
    readonly values: readonly Stored[],
  ) {}
}

export function sql(texts: TemplateStringsArray, ...parts: (Stored | Sql)[]): Sql {
  let text = texts[0]!
  const values: Stored[] = []
  parts.forEach((part, i) => {
    if (part instanceof Sql) {
      text += part.text
      values.push(...part.values)
    } else {
      text += '?'
      values.push(part)
    }
    text += texts[i + 1]!
  })
  return new Sql(text, values)
}

/** The name of a table or a column. Only use this for names from the declarations. */
export function name(identifier: string): Sql {
  if (!/^\w+$/.test(identifier)) throw new Error(`not a name: ${identifier}`)
  return new Sql(`"${identifier}"`, [])
}

export function join(parts: readonly Sql[], separator = ', '): Sql {
  return new Sql(
    parts.map((part) => part.text).join(separator),
    parts.flatMap((part) => part.values),
  )
}

/** `column IN (…)` for any number of values. */
export const within = (column: Sql, values: readonly Stored[]): Sql =>
  sql`${column} IN (SELECT value FROM json_each(${JSON.stringify(values)}))`

const LONGEST_SEARCH = 200

/** A filter for the rows that have all words of a search in these columns. `%` and `_` are treated as normal characters. */
export const wordsIn =
  (...columns: string[]) =>
  (search: string): Sql => {
    if (search.length > LONGEST_SEARCH) throw new Refusal(`搜索内容最多${LONGEST_SEARCH}个字`)
    const has = (word: string) => columns.map((column) => sql`${name(column)} LIKE ${`%${word.replace(/[\\%_]/g, '\\$&')}%`} ESCAPE '\\'`)
    return join([sql`1`, ...wordsOf(search).map((word) => sql`(${join(has(word), ' OR ')})`)], ' AND ')
  }

export type Row = Record<string, Stored>

/** The name of the database file in the data folder. */
export const DATABASE = 'tessaly.db'

/** Whether the error means that the disk is full. It may come from the database or from a file. */
export const isFull = (error: unknown) => ['SQLITE_FULL', 'ENOSPC', 'EDQUOT'].includes((error as { code?: string } | null)?.code ?? '')

function connect(file: string, alone = false) {
  const db = new Database(file)
  try {
    if (alone) db.pragma('locking_mode = EXCLUSIVE')
    db.pragma('journal_mode = WAL')
    return db
  } catch (error) {
    db.close()
    throw error
  }
}

const RETRY_MS = 60_000

export class Store {
  private db!: Database.Database
  private readonly statements = new Map<string, Database.Statement>()
  private readonly watchers = new Set<(values: readonly Stored[]) => void>()

  constructor(private readonly file: string) {
    this.open()
  }

  private open(alone = false) {
    try {
      this.db = connect(this.file, alone)
    } catch (error) {
      if (!/^SQLITE_(IOERR|CANTOPEN|FULL)/.test((error as { code: string }).code)) throw error
      // Connections share an index for the log, which doesn't fit on a full disk. A connection that has the database to itself
      // doesn't need it, so people can still read.
      this.db = connect(this.file, true)
      this.shareAgain()
    }
    // What was saved survives a power cut.
    this.db.pragma('synchronous = FULL')
    // Deleted data is overwritten, not only marked as free.
    this.db.pragma('secure_delete = ON')
    this.db.pragma('foreign_keys = ON')
    this.db.pragma('cache_size = -64000')
  }

  /** Once there is room again, lets backups and commands open the database, too. */
  private shareAgain() {
    setTimeout(() => {
      if (!this.db.open) return
      const { bavail, bsize } = statfsSync(dirname(this.file))
      if (bavail * bsize < 1024 * 1024) return this.shareAgain()
      this.openAnew()
    }, RETRY_MS).unref()
  }

  private openAnew(alone = false) {
    this.db.close()
    this.statements.clear()
    this.open(alone)
  }

  /** Runs `work` while no other program has the database open. Throws if another one keeps it open. */
  alone<T>(work: () => T): T {
    this.openAnew(true)
    try {
      return work()
    } finally {
      this.openAnew()
    }
  }

  private prepared(text: string) {
    let statement = this.statements.get(text)
    if (!statement) {
      statement = this.db.prepare(text)
      if (this.statements.size > 2000) this.statements.clear()
      this.statements.set(text, statement)
    }
    return statement
  }

  all<R = Row>(query: Sql): R[] {
    return this.prepared(query.text).all(...query.values) as R[]
  }
  one<R = Row>(query: Sql): R | undefined {
    return this.prepared(query.text).get(...query.values) as R | undefined
  }
  /** Runs a write. Returns the number of changed rows and the id of the new row. */
  run(query: Sql): { changes: number; id: number } {
    for (const look of this.watchers) look(query.values)
    const { changes, lastInsertRowid } = this.prepared(query.text).run(...query.values)
    return { changes, id: Number(lastInsertRowid) }
  }

  /**
   * Writes something that isn't essential, in a transaction of its own. If the disk is full, it is skipped, so that people can
   * still read.
   */
  writeIfRoom(write: Sql | (() => unknown)) {
    try {
      if (write instanceof Sql) this.run(write)
      else this.transaction(write)
    } catch (error) {
      if (!isFull(error)) throw error
    }
  }

  /** Calls `look` with all values that are written from now on. Returns a function that stops this. */
  watch(look: (values: readonly Stored[]) => void) {
    this.watchers.add(look)
    return () => void this.watchers.delete(look)
  }

  /** Writes everything in `work`, or nothing if it throws. */
  transaction<T>(work: () => T): T {
    return this.db.transaction(work)()
  }

  /** The number of rows that were written since the database was opened. */
  get written(): number {
    return this.one<{ n: number }>(sql`SELECT total_changes() AS n`)!.n
  }

  /** The number of bytes in use. */
  get size(): number {
    return this.one<{ size: number }>(
      sql`SELECT ("page_count" - "freelist_count") * "page_size" AS "size" FROM pragma_page_count, pragma_freelist_count, pragma_page_size`,
    )!.size
  }

  /** Creates the table, or adds missing columns to it. */
  table(table: string, columns: Record<string, string>, indexes: readonly string[][] = [], unique: readonly string[][] = []) {
    const quoted = name(table).text
    const list = Object.entries(columns).map(([column, type]) => `${name(column).text} ${type}`)
    this.db.exec(`CREATE TABLE IF NOT EXISTS ${quoted} (${list.join(', ')})`)
    const present = new Set((this.db.pragma(`table_info(${quoted})`) as { name: string }[]).map((column) => column.name))
    for (const [column, type] of Object.entries(columns))
      if (!present.has(column)) this.db.exec(`ALTER TABLE ${quoted} ADD COLUMN ${name(column).text} ${type}`)
    for (const [kind, sets] of [
      ['', indexes],
      ['UNIQUE', unique],
    ] as const)
      for (const set of sets) {
        const index = name([table, ...set].join('_')).text
        this.db.exec(`CREATE ${kind} INDEX IF NOT EXISTS ${index} ON ${quoted} (${set.map((column) => name(column).text).join(', ')})`)
      }
  }

  /** Creates or replaces a trigger. If it is already there, nothing is written, so this also works with a full disk. */
  trigger(trigger: string, does: string) {
    const text = `CREATE TRIGGER ${name(trigger).text} ${does}`
    const standing = this.one<{ sql: string }>(sql`SELECT "sql" FROM "sqlite_master" WHERE "type" = 'trigger' AND "name" = ${trigger}`)
    if (standing?.sql === text) return
    this.db.exec(`DROP TRIGGER IF EXISTS ${name(trigger).text}; ${text}`)
  }

  /** The number of the schema. It is stored in the header of the file, and is 0 at first. */
  get schema(): number {
    return this.db.pragma('user_version', { simple: true }) as number
  }
  set schema(number: number) {
    this.db.pragma(`user_version = ${number}`)
  }

  /** All tables with this column. */
  tablesWith(column: string): string[] {
    const tables = sql`SELECT "tables"."name" FROM "sqlite_master" "tables", pragma_table_info("tables"."name") "columns"
      WHERE "tables"."type" = 'table' AND "columns"."name" = ${column}`
    return this.all<{ name: string }>(tables).map(({ name }) => name)
  }

  /** Makes sure that the next new row of the table has at least this id. */
  startIdsAt(table: string, id: number) {
    const { seq } = this.one<{ seq: number }>(sql`SELECT "seq" FROM "sqlite_sequence" WHERE "name" = ${table}`) ?? {}
    if (seq === undefined) this.run(sql`INSERT INTO "sqlite_sequence" ("name", "seq") VALUES (${table}, ${id - 1})`)
    else if (seq < id - 1) this.run(sql`UPDATE "sqlite_sequence" SET "seq" = ${id - 1} WHERE "name" = ${table}`)
  }

  /**
   * Empties the log, which still contains earlier versions of rows. If a backup is reading, this is tried again later, so that
   * nobody has to wait.
   */
  emptyLog() {
    if (!this.db.open) return
    const patience = this.db.pragma('busy_timeout', { simple: true })
    this.db.pragma('busy_timeout = 0')
    const isBusy = this.db.pragma('wal_checkpoint(TRUNCATE)', { simple: true })
    this.db.pragma(`busy_timeout = ${patience}`)
    if (isBusy) setTimeout(() => this.emptyLog(), 1000).unref()
  }

  get isOpen(): boolean {
    return this.db.open
  }

  checkIntegrity(): string {
    return this.db.pragma('integrity_check', { simple: true }) as string
  }

  close() {
    this.db.close()
  }
}
