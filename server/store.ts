import { statfsSync } from 'node:fs'
import { dirname } from 'node:path'
import Database from 'better-sqlite3'
import type { Stored } from '../model/fields'
import { Refusal } from '../model/refusal'

/*
 * SQLite behind three calls: `all`, `one` and `run`, each taking a query written with the `sql` tag.
 * Whatever stands in ${…} is bound, never put into the text. The database answers at once, so a request
 * runs to its end before the next one begins: nothing comes between a check and its write.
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

/** A table's or column's name. Takes names from the declarations only. */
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

/** The text of a search, for `LIKE … ESCAPE '\\'`: `%` and `_` mean themselves. */
export function contains(text: string): string {
  if (text.length > LONGEST_SEARCH) throw new Refusal(`搜索内容最多${LONGEST_SEARCH}个字`)
  return `%${text.replace(/[\\%_]/g, '\\$&')}%`
}

export type Row = Record<string, Stored>

/** The database's file in the data folder. */
export const DATABASE = 'tessaly.db'

/** Whether it failed for want of room on the disk, in the database or in a file. */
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
      // A full disk has no room for the index of the log, which connections share. One that has the database for
      // itself needs none, so people can read.
      this.db = connect(this.file, true)
      this.shareAgain()
    }
    // A confirmed save survives a power cut.
    this.db.pragma('synchronous = FULL')
    // What is deleted is overwritten, not only marked as free.
    this.db.pragma('secure_delete = ON')
    this.db.pragma('foreign_keys = ON')
    this.db.pragma('cache_size = -64000')
  }

  /** Once there is room, backups and commands get to the database too. */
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

  /** Does the work while no other program has the database open; fails where one keeps it open. */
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
  /** Runs a write; answers the number of rows changed and the new row's id. */
  run(query: Sql): { changes: number; id: number } {
    for (const look of this.watchers) look(query.values)
    const { changes, lastInsertRowid } = this.prepared(query.text).run(...query.values)
    return { changes, id: Number(lastInsertRowid) }
  }

  /** A write that may be missed, in no transaction with others: on a full disk people still read. */
  writeIfRoom(write: Sql | (() => unknown)) {
    try {
      if (write instanceof Sql) this.run(write)
      else this.transaction(write)
    } catch (error) {
      if (!isFull(error)) throw error
    }
  }

  /** Shows what is written from now on, until the answered function is called. */
  watch(look: (values: readonly Stored[]) => void) {
    this.watchers.add(look)
    return () => void this.watchers.delete(look)
  }

  /** Everything in `work` is written, or, when it throws, nothing. */
  transaction<T>(work: () => T): T {
    return this.db.transaction(work)()
  }

  /** Rows written since the store was opened. */
  get written(): number {
    return this.one<{ n: number }>(sql`SELECT total_changes() AS n`)!.n
  }

  /** Bytes in use. */
  get size(): number {
    return this.one<{ size: number }>(
      sql`SELECT ("page_count" - "freelist_count") * "page_size" AS "size" FROM pragma_page_count, pragma_freelist_count, pragma_page_size`,
    )!.size
  }

  /** Creates the table, or adds the columns that it lacks. */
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

  /** Puts the trigger in place as it is said here; one that stands so already needs no room on a full disk. */
  trigger(trigger: string, does: string) {
    const text = `CREATE TRIGGER ${name(trigger).text} ${does}`
    const standing = this.one<{ sql: string }>(sql`SELECT "sql" FROM "sqlite_master" WHERE "type" = 'trigger' AND "name" = ${trigger}`)
    if (standing?.sql === text) return
    this.db.exec(`DROP TRIGGER IF EXISTS ${name(trigger).text}; ${text}`)
  }

  /** The schema's number, which stands in the file's head and is 0 at first. */
  get schema(): number {
    return this.db.pragma('user_version', { simple: true }) as number
  }
  set schema(number: number) {
    this.db.pragma(`user_version = ${number}`)
  }

  /** Every table that has the column. */
  tablesWith(column: string): string[] {
    const tables = sql`SELECT "tables"."name" FROM "sqlite_master" "tables", pragma_table_info("tables"."name") "columns"
      WHERE "tables"."type" = 'table' AND "columns"."name" = ${column}`
    return this.all<{ name: string }>(tables).map(({ name }) => name)
  }

  /** The next new row of the table gets at least this id. */
  startIdsAt(table: string, id: number) {
    const { seq } = this.one<{ seq: number }>(sql`SELECT "seq" FROM "sqlite_sequence" WHERE "name" = ${table}`) ?? {}
    if (seq === undefined) this.run(sql`INSERT INTO "sqlite_sequence" ("name", "seq") VALUES (${table}, ${id - 1})`)
    else if (seq < id - 1) this.run(sql`UPDATE "sqlite_sequence" SET "seq" = ${id - 1} WHERE "name" = ${table}`)
  }

  /** The log holds earlier versions of rows until it is emptied. While a backup reads, that is put off: nobody waits for it. */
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
