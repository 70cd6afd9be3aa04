import type { Fields, RecordKind, RecordOf, Stored } from '../model/fields'
import type { Answers, Kinds, ListRequest, RequestOf } from '../model/kinds'
import type { OperationName, Operations } from '../model/operations'
import { GONE, Refusal } from '../model/refusal'
import { forgetEvents, forgetEventsOfAll } from './calendar/events'
import { type Call, type FileReply, type Reading, isGiven, readId } from './call'
import { BOUND, type Head, bounded, cut, forList, inPieces, roomFor, sizeOf } from './longList'
import { type Row, type Sql, type Store, join, name, sql, within } from './store'
import { takingTurns } from './turns'

/*
 * Handles the rows of a user for every kind of record: list, read, save, sort and delete. It only ever touches rows of the
 * account that the token belongs to. A simple kind just needs its declaration and `ownedKind(kind)`. If a kind does something
 * differently, its rules say so.
 */

type Values = Record<string, unknown>

/** The record has changed since the form that is being saved was filled in. The reply contains the current record. */
export class Conflict extends Refusal {
  constructor(
    readonly kind: string,
    readonly id: number,
  ) {
    super('这条记录刚在别处改过', 409)
  }
}

type Filter = (value: string, call: Reading) => Sql

interface Rules<R extends { id: number }> {
  /** The order of its lists. By default the newest rows come first. */
  order?: Sql
  /** The user can sort the rows. New ones are added at the end. */
  sorted?: boolean
  /**
   * Every list can be filtered by the value of any field. These are additional parameters, or fields that are filtered in another
   * way.
   */
  filters?: Record<string, Filter>
  /** Everybody can read the rows of account 0. */
  shared?: boolean
  /** A deleted row is only hidden, so that old records still show its name. */
  hidden?: boolean
  /** An account has at most one row for each value of these fields. Creating another one changes the existing row. */
  unique?: (keyof R & string)[]
  /** Further indexes. Each one starts with the account. There is always one for the record that a row belongs to. */
  indexes?: (keyof R & string)[][]
  /** Fields that are used to find rows of any account. Each gets an index. */
  lookups?: (keyof R & string)[]
  /** The first id for rows of accounts. Lower ones are for the server's own rows. */
  firstId?: number
  /**
   * `appUpdate` always creates a record, even if the request has an id. If a request is corrected and sent again, its record
   * replaces the first one.
   */
  alwaysNew?: true
  /**
   * Creating a record also creates others, such as a first payment. If the request is corrected and sent again before anybody has
   * changed the record, it is created again.
   */
  entersMore?: true
  /** Refuses a record that doesn't make sense as a whole. It gets the row as it would be saved. */
  check?: (row: R, call: Call) => void
  /** Adds calculated fields to the rows for a reply. Long lists are passed in pieces. */
  view?: (rows: R[], call: Reading) => object[] | Promise<object[]>
  /** Returns a record for its editor, if that needs more than `view`. */
  detail?: (call: Reading, kind: Kind<R>) => object | Promise<object>
  /**
   * Selects the ids of the user's records that are done on that day, so that the open app doesn't remind of them. With `times`, only
   * the first `count` of these reminders are settled.
   */
  doneOn?: (day: string, user: number) => Sql
  /** Called after a row was deleted or hidden. */
  removed?: (id: number, call: Call) => void
  /** Further operations, or replacements for the usual ones, by the end of their path. */
  handlers?: Record<string, (call: Call, kind: Kind<R>) => unknown>
}

const SHARED = 0
const WHOLE = sql`LIMIT ${BOUND}`
const SHOWN_AT_ONCE = 500

/** Without a page in the request, a list is complete. */
export function pageOf({ input }: Reading): Sql {
  const size = Math.min(readId(input.pageSize), 200)
  return size > 0 ? sql`LIMIT ${size} OFFSET ${(Math.max(readId(input.pageNum), 1) - 1) * size}` : WHOLE
}

export class Kind<R extends { id: number } = { id: number }> {
  readonly kind: string
  readonly handlers: Record<string, (call: Call) => unknown>
  private readonly table: Sql
  readonly fields: Fields
  private readonly names: string[]
  private readonly sealed: string[]
  private readonly parents: string[]
  private readonly order: Sql
  /** An SQL expression for the size of a row's texts, and the columns that a list reads. */
  readonly size: Sql
  private readonly listed: Sql

  constructor(
    readonly record: RecordKind,
    readonly rules: Rules<R> = {},
  ) {
    this.kind = record.kind
    this.fields = record.fields
    this.names = Object.keys(record.fields)
    this.sealed = this.names.filter((field) => record.fields[field]!.sealed)
    this.parents = this.names.filter((field) => record.fields[field]!.belongs)
    this.table = name(record.kind)
    this.order = rules.order ?? (rules.sorted ? sql`"place", "id"` : sql`"id" DESC`)
    const texts = this.names.filter((field) => record.fields[field]!.column === 'TEXT')
    this.size = sizeOf(texts.map(name))
    // A `view` may look at the texts, so it gets them whole.
    const columns = this.names.map((field) => (record.fields[field]!.long && !rules.view ? forList(record.kind, field) : name(field)))
    this.listed = join([...['id', 'userId', 'createTime', 'updateTime', 'revision'].map(name), ...columns])
    this.handlers = {
      appList: (call) => this.list(call, this.filtered(call), this.order, pageOf(call)),
      appDetail: (call) => this.detail(call),
      detail: (call) => this.detail(call),
      appUpdate: (call) => this.save(call, call.input),
      appDelete: (call) => this.remove(call, call.id),
      ...(rules.sorted && { appSort: (call) => this.sort(call, call.list) }),
    }
    for (const [end, handler] of Object.entries(rules.handlers ?? {})) this.handlers[end] = (call) => handler(call, this)
  }

  /** Returns the names of the columns. */
  createTable(store: Store): string[] {
    const literal = (value: Stored) =>
      value === null ? 'NULL' : typeof value === 'number' ? String(value) : `'${value.replaceAll("'", "''")}'`
    const columns: Record<string, string> = {
      id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
      userId: 'INTEGER NOT NULL DEFAULT 0',
      createTime: "TEXT NOT NULL DEFAULT ''",
      updateTime: "TEXT NOT NULL DEFAULT ''",
      revision: 'INTEGER NOT NULL DEFAULT 1',
    }
    for (const [field, { column, empty }] of Object.entries(this.fields)) columns[field] = `${column} DEFAULT ${literal(empty)}`
    if (this.rules.sorted) columns.place = 'INTEGER'
    if (this.rules.hidden) columns.hidden = 'INTEGER NOT NULL DEFAULT 0'
    const { unique, indexes = [], lookups = [] } = this.rules
    const byParent = this.parents.filter((field) => ![...indexes, unique].some((fields) => fields?.[0] === field)).map((field) => [field])
    const indexed = [['userId'], ...[...byParent, ...indexes].map((fields) => ['userId', ...fields]), ...lookups.map((field) => [field])]
    store.table(this.kind, columns, indexed, unique ? [['userId', ...unique]] : [])
    if (this.rules.firstId) store.startIdsAt(this.kind, this.rules.firstId)
    return Object.keys(columns)
  }

  /** The database counts the changes of each row, whoever makes them. So a form can tell that it is out of date. */
  countChanges(store: Store) {
    const fields = join(this.names.filter((field) => field !== 'revision').map(name)).text
    const table = this.table.text
    if (!fields) return
    store.trigger(
      `${this.kind}_revision`,
      `AFTER UPDATE OF ${fields} ON ${table} WHEN NEW."revision" IS OLD."revision"
        BEGIN UPDATE ${table} SET "revision" = OLD."revision" + 1 WHERE "id" = NEW."id"; END`,
    )
  }

  /**
   * Fills in the versions of rows from a time when these weren't stored. Such a row gets one version, which applies from its
   * first day.
   */
  fillVersions(store: Store) {
    const { stamp } = this.fields.versions!
    for (const row of store.all(sql`SELECT * FROM ${this.table} WHERE coalesce("versions", '') IN ('', '[]')`)) {
      const versions = stamp!({ now: new Date(), moment: row.createTime as string }, row)
      store.run(sql`UPDATE ${this.table} SET "versions" = ${versions} WHERE "id" = ${row.id!}`)
    }
  }

  /** Creates or updates the server's own rows. */
  seed(store: Store, rows: readonly (Values & { id: number })[]) {
    for (const { id, ...values } of rows) {
      const row = Object.entries({ userId: SHARED, ...values }) as [string, Stored][]
      // Only writes if something has changed, so that the server can start with a full disk.
      const standing = join([sql`"id" = ${id}`, ...row.map(([field, value]) => sql`${name(field)} IS ${value}`)], ' AND ')
      if (store.one(sql`SELECT 1 FROM ${this.table} WHERE ${standing}`)) continue
      const columns = join(row.map(([field]) => name(field)))
      store.run(sql`INSERT INTO ${this.table} ("id", ${columns}) VALUES (${id}, ${join(row.map(([, value]) => sql`${value}`))})
        ON CONFLICT ("id") DO UPDATE SET ${join(row.map(([field, value]) => sql`${name(field)} = ${value}`))}`)
    }
  }

  /** The same for rows that the operator may have changed since. Existing ones are left alone. */
  seedOnce(store: Store, rows: readonly (Values & { id: number })[]) {
    this.seed(
      store,
      rows.filter(({ id }) => !store.one(sql`SELECT 1 FROM ${this.table} WHERE "id" = ${id}`)),
    )
  }

  /**
   * The rows of the account (and the shared ones) that meet the condition, in the kind's order. An operation that only reads has
   * to wait for them, because there may be very many.
   */
  rows(call: Call, where?: Sql, order?: Sql, page?: Sql): R[]
  rows(call: Reading, where?: Sql, order?: Sql, page?: Sql): Promise<R[]>
  rows(call: Reading, where?: Sql, order?: Sql, page?: Sql): R[] | Promise<R[]> {
    if (!call.writes) return this.gathered(call, bounded(this.heads(call, where, order, page)))
    return bounded(call.store.all(this.query(call, sql`*`, where, order, page))).map((row) => this.fromRow(row, call))
  }

  private async gathered(call: Reading, heads: readonly Head[]): Promise<R[]> {
    await roomFor(heads, call)
    const all: R[] = []
    for await (const rows of this.pieces(call, sql`*`, heads)) {
      call.signal.throwIfAborted()
      for (const row of rows) all.push(row)
    }
    return all
  }

  /** The first of these rows. */
  find(call: Reading, where?: Sql, order?: Sql): R | undefined {
    const row = call.store.one(this.query(call, sql`*`, where, order, sql`LIMIT 1`))
    return row && this.fromRow(row, call)
  }

  /**
   * The same rows for a reply, which reads them while it is sent. Without a `view`, a very long text is still a `Buffer` here,
   * which tells the reply where to find it.
   */
  async *list(call: Reading, where?: Sql, order?: Sql, page?: Sql): AsyncGenerator<R[]> {
    const heads = bounded(this.heads(call, where, order, page))
    for await (const rows of this.pieces(call, this.listed, heads)) yield (await this.answer(call, rows)) as R[]
  }

  private pieces(call: Reading, columns: Sql, heads: readonly Head[]): AsyncGenerator<R[]> {
    return inPieces(heads, (ids) =>
      call.store.all(this.query(call, columns, within(sql`"id"`, ids), sql`NULL`)).map((row) => this.fromRow(row, call)),
    )
  }

  private heads(call: Reading, where?: Sql, order?: Sql, page?: Sql) {
    return call.store.all<Head>(this.query(call, sql`"id", ${this.size} AS "size"`, where, order, page))
  }

  private query(call: Reading, what: Sql, where: Sql = sql`1`, order = this.order, page = WHOLE): Sql {
    return sql`SELECT ${what} FROM ${this.table} WHERE ${this.readable(call)} AND ${this.visible} AND (${where}) ORDER BY ${order} ${page}`
  }

  /** A row that the account may read. It may be hidden. */
  read(call: Reading, id: number): R {
    return this.fromRow(this.rowOf(call, id, this.readable(call)), call)
  }

  /**
   * The names of the account's rows by their ids. Deleted ones are included, because records still show the name of their
   * category.
   */
  rowNames(call: Reading): Map<number, string> {
    const rows = call.store.all<{ id: number; name: string }>(sql`SELECT "id", "name" FROM ${this.table} WHERE ${this.readable(call)}`)
    return new Map(rows.map(({ id, name }) => [id, name]))
  }

  /** The revision of the row. Undefined if it doesn't exist any more. */
  revisionOf = (store: Pick<Store, 'one'>, id: number) =>
    store.one<{ revision: number }>(sql`SELECT "revision" FROM ${this.table} WHERE "id" = ${id}`)?.revision

  /** Whether neither the record nor its parts have changed since it was created with this revision. */
  isAsMade(call: Reading, id: number, revision?: number): boolean {
    const { store } = call
    if (this.revisionOf(store, id) !== revision) return false
    const made = sql`SELECT "createTime" FROM ${this.table} WHERE "id" = ${id}`
    return !this.parts(call).some(([kind, field]) =>
      store.one(sql`SELECT 1 FROM ${kind.table} WHERE ${name(field)} = ${id} AND "createTime" > (${made})`),
    )
  }

  /** The kinds whose rows are parts of this kind's rows, each with the field that refers to them. */
  private parts({ house }: Reading) {
    return house.kinds.flatMap((kind) =>
      kind.parents.filter((field) => kind.fields[field]!.ref === this.kind).map((field) => [kind, field] as const),
    )
  }

  /** Whether the account may read the row. */
  has(call: Reading, id: number): boolean {
    return !!call.store.one(sql`SELECT 1 FROM ${this.table} WHERE "id" = ${id} AND ${this.readable(call)}`)
  }

  /** A row that the account may change. */
  own(call: Reading, id: number): R {
    return this.fromRow(this.rowOf(call, id, this.writable(call)), call)
  }

  /** Prepares rows for a reply. */
  async answer<Shown extends object = object>(call: Reading, rows: R[]): Promise<NoInfer<Shown>[]> {
    const { view } = this.rules
    if (!view) return rows as object[] as Shown[]
    const turn = takingTurns()
    const shown: object[] = []
    for (let from = 0; from < rows.length; from += SHOWN_AT_ONCE) {
      await turn()
      for (const row of await view(rows.slice(from, from + SHOWN_AT_ONCE), call)) shown.push(row)
    }
    return shown as Shown[]
  }

  /** The requested record, as its editor needs it. */
  async detail(call: Reading): Promise<object> {
    if (this.rules.detail) return this.rules.detail(call, this)
    const shown = sql`${this.readable(call)} AND ${this.visible}`
    return (await this.answer(call, [this.fromRow(this.rowOf(call, call.id, shown), call)]))[0]!
  }

  /**
   * Creates a record if there is no `id`, and otherwise changes the given fields. With a `revision`, it only changes the record
   * if it still has that revision. The revision 0 means that there must not be one yet. Returns the id.
   */
  save(call: Call, values: Values): number {
    const id = readId(values.id) || this.idOfKeys(call, values)
    return id ? this.change(call, id, values) : this.insert(call, values)
  }

  /** Finds the existing row for these values, if the kind is `unique`. */
  private idOfKeys(call: Call, values: Values): number | undefined {
    const keys = this.rules.unique?.map((field) => sql`${name(field)} = ${this.fields[field]!.read(values[field])}`)
    const own = sql`SELECT "id" FROM ${this.table} WHERE "userId" = ${call.user}`
    return keys && call.store.one<{ id: number }>(join([own, ...keys], ' AND '))?.id
  }

  insert(call: Call, values: Values): number {
    const row: Row = {}
    for (const [field, rule] of Object.entries(this.fields))
      row[field] = field in values || rule.required ? rule.read(values[field]) : rule.empty
    this.checkReferences(call, row)
    this.stamp(call, row)
    const made = { userId: call.user, createTime: call.moment, updateTime: call.moment }
    this.rules.check?.(this.fromPlain({ id: 0, ...made, ...row }), call)
    const full: Row = { ...made, ...this.seal(call, row) }
    const { id } = call.store.run(
      sql`INSERT INTO ${this.table} (${join(Object.keys(full).map(name))}) VALUES (${join(Object.values(full).map((value) => sql`${value}`))})`,
    )
    // Ids only grow, so a new row's own id is the last place.
    if (this.rules.sorted) call.store.run(sql`UPDATE ${this.table} SET "place" = "id" WHERE "id" = ${id}`)
    return id
  }

  change(call: Call, id: number, values: Values): number {
    const stored = this.rowOf(call, id, this.writable(call))
    if (isGiven(values.revision) && Number(values.revision) !== stored.revision) throw new Conflict(this.kind, id)
    const row: Row = {}
    for (const [field, rule] of Object.entries(this.fields))
      if (values[field] !== undefined && !rule.stamp) row[field] = rule.read(values[field])
    this.checkReferences(call, row, stored)
    this.stamp(call, row, stored)
    this.rules.check?.(this.fromPlain({ ...this.open(call, stored), ...row }), call)
    const changes = Object.entries({ ...this.seal(call, row, stored), updateTime: call.moment })
    call.store.run(
      sql`UPDATE ${this.table} SET ${join(changes.map(([field, value]) => sql`${name(field)} = ${value}`))} WHERE "id" = ${id}`,
    )
    return id
  }

  /** The record's entries have changed, and so has what follows from them. This counts as a change of the record. */
  touch(call: Call, id: number) {
    call.store.run(sql`UPDATE ${this.table} SET "revision" = "revision" + 1 WHERE "id" = ${id}`)
  }

  remove(call: Call, id: number): number {
    this.rowOf(call, id, this.writable(call))
    for (const [kind, belongs] of this.belongings(call, sql`"id" = ${id}`)) kind.removeAll(call, belongs)
    call.store.run(
      this.rules.hidden ? sql`UPDATE ${this.table} SET "hidden" = 1 WHERE "id" = ${id}` : sql`DELETE FROM ${this.table} WHERE "id" = ${id}`,
    )
    forgetEvents(call, this.kind, id)
    this.rules.removed?.(id, call)
    return id
  }

  /**
   * Deletes everything that belongs to the rows, a little at a time, since it may be very much. The rows themselves are deleted
   * afterwards.
   */
  async clear(call: Call, where: Sql): Promise<void> {
    for (const [kind, belongs] of this.belongings(call, where)) {
      const heads = kind.heads(call, belongs, sql`NULL`, sql``)
      if (heads.length) await kind.clear(call, belongs)
      for await (const ids of cut(heads)) call.store.transaction(() => kind.removeAll(call, within(sql`"id"`, ids)))
    }
  }

  /**
   * Deletes the account's rows that meet the condition, with everything that belongs to them. They are deleted together, unless
   * each one needs special treatment.
   */
  removeAll(call: Call, where: Sql) {
    const rows = call.store.all<{ id: number }>(sql`SELECT "id" FROM ${this.table} WHERE ${this.writable(call)} AND (${where})`)
    const ids = rows.map(({ id }) => id)
    if (!ids.length) return
    if (this.rules.hidden || this.rules.removed) return ids.forEach((id) => this.remove(call, id))
    for (const [kind, belongs] of this.belongings(call, within(sql`"id"`, ids))) kind.removeAll(call, belongs)
    const all = sql`FROM ${this.table} WHERE ${within(sql`"id"`, ids)}`
    forgetEventsOfAll(call, this.kind, sql`SELECT "id" ${all}`)
    call.store.run(sql`DELETE ${all}`)
  }

  /** The kinds whose rows belong to these rows, with a condition that selects them. */
  private *belongings(call: Call, where: Sql) {
    for (const [kind, field] of this.parts(call))
      yield [kind, sql`${name(field)} IN (SELECT "id" FROM ${this.table} WHERE ${this.writable(call)} AND (${where}))`] as const
  }

  /**
   * The sorted rows share the places that they had before, and all other rows keep theirs. Some of the sorted rows may have been
   * deleted in the meantime.
   */
  sort(call: Call, list: readonly Values[]) {
    const ids = list.map((row) => readId(row.id))
    if (new Set(ids).size !== ids.length) throw new Refusal('排序数据有误')
    const standing = call.store.all<{ id: number; place: number }>(
      sql`SELECT "id", "place" FROM ${this.table} WHERE "userId" = ${call.user} AND ${within(sql`"id"`, ids)} ORDER BY "place"`,
    )
    if (ids.length && !standing.length) throw new Refusal(GONE)
    const own = new Set(standing.map(({ id }) => id))
    const places = ids.filter((id) => own.has(id)).map((id, i) => [id, standing[i]!.place])
    // This is a single statement, because lists may be very long.
    call.store.run(
      sql`UPDATE ${this.table} SET "place" = "value" ->> 1 FROM json_each(${JSON.stringify(places)}) WHERE ${this.table}."id" = "value" ->> 0`,
    )
  }

  /** The conditions that a list request asks for. */
  filtered(call: Reading): Sql {
    const { filters = {} } = this.rules
    const conditions = [...new Set([...this.names, ...Object.keys(filters)])]
      .filter((parameter) => isGiven(call.input[parameter]))
      .map((parameter) => {
        const value = String(call.input[parameter])
        return filters[parameter] ? filters[parameter](value, call) : this.withValue(call, parameter, value)
      })
    return join([sql`1`, ...conditions], ' AND ')
  }
  private withValue(call: Reading, field: string, value: string): Sql {
    const { ref, belongs, read } = this.fields[field]!
    // If a phone still shows a deleted record, it must learn that. An empty list would be misleading.
    if (belongs && readId(value)) call.house.kind(ref as keyof Kinds).own(call, readId(value))
    return sql`${name(field)} = ${read(value)}`
  }

  private readable(call: Reading): Sql {
    return this.rules.shared ? sql`"userId" IN (${call.user}, ${SHARED})` : sql`"userId" = ${call.user}`
  }

  /** Deleted rows can only be read. */
  private writable(call: Reading): Sql {
    return sql`"userId" = ${call.user} AND ${this.visible}`
  }
  private get visible(): Sql {
    return this.rules.hidden ? sql`"hidden" = 0` : sql`1`
  }

  private rowOf(call: Reading, id: number, mayUse: Sql): Row {
    const row = id > 0 && call.store.one(sql`SELECT * FROM ${this.table} WHERE "id" = ${id} AND ${mayUse}`)
    if (!row) throw new Refusal(GONE)
    return row
  }

  /**
   * Checks the ids in a record. The account must be able to read the records that they refer to, unless the id was there before.
   * The record that this one belongs to must exist. A mere `choice`, such as a category, may have been deleted since it was made.
   * An existing record then keeps its old value, and a new one has none.
   */
  private checkReferences(call: Call, row: Row, stored?: Row) {
    for (const [field, value] of Object.entries(row)) {
      const { ref, belongs, label, required, empty } = this.fields[field]!
      if (!ref || !value || value === stored?.[field]) continue
      const named = call.house.kind(ref as keyof Kinds)
      if (named.has(call, value as number)) continue
      if (belongs) throw new Refusal(GONE)
      if (stored && !this.record.together?.some((group) => group.includes(field))) delete row[field]
      else if (required) throw new Refusal(`${label}已被删除，请重新选择`)
      else row[field] = empty
    }
  }

  private stamp(call: Call, row: Row, stored?: Row) {
    for (const field of this.names) {
      const rule = this.fields[field]!
      if (rule.stamp) row[field] = rule.stamp(call, { ...stored, ...row }, stored && rule.show(stored[field]!))
    }
  }

  private seal({ house: { seal } }: Call, row: Row, stored: Row = {}): Row {
    const sealed = { ...row }
    for (const field of Object.keys(row).filter((field) => this.fields[field]!.sealed)) {
      const [place, old] = [`${this.kind}.${field}`, stored[field] as string]
      // A value that can't be decrypted is shown as empty. If an editor sends that back, the stored value must stay.
      sealed[field] = !row[field] && seal.read(old, place) === undefined ? old : seal.close(row[field] as string, place)
    }
    return sealed
  }
  private open(call: Reading, row: Row): Row {
    if (!this.sealed.length) return row
    const plain = { ...row }
    for (const field of this.sealed) plain[field] = call.house.seal.read((row[field] as string) ?? '', `${this.kind}.${field}`) ?? ''
    return plain
  }
  private fromRow(row: Row, call: Reading): R {
    return this.fromPlain(this.open(call, row))
  }
  private fromPlain(row: Row): R {
    const record: Values = {
      id: row.id,
      userId: row.userId,
      createTime: row.createTime,
      updateTime: row.updateTime,
      revision: row.revision,
    }
    for (const field of this.names) record[field] = this.fields[field]!.show(row[field] ?? this.fields[field]!.empty)
    return record as unknown as R
  }
}

/** What the handler must return, if the model declares it. */
type Served<N> = N extends keyof Answers ? (Answers[N] extends Blob ? FileReply : Answers[N]) : unknown
/** A handler that only reads may also return lists piece by piece. */
type Long<A> = A extends (infer R)[]
  ? R[] | AsyncIterable<R[]>
  : A extends Record<string, (infer R)[]>
    ? A | Record<string, Iterable<R | undefined>>
    : A
/** Anything except a promise. */
type AtOnce<A> = unknown extends A ? void | null | string | number | boolean | (object & { then?: never }) : A

/** The operations of a kind by the ends of their paths. */
type Ends<K> = { [N in OperationName as Operations[N]['kind'] extends K ? Operations[N]['end'] : never]: N }
type OperationAt<K, E> = Ends<K> extends Record<E & string, infer N> ? N & OperationName : never
/** The table of operations says whether an operation writes. That decides what its handler may do. */
type HandlerOf<N extends OperationName, R extends { id: number }> = {
  read: (call: Reading, kind: Kind<R>) => Long<Served<N>> | Promise<Long<Served<N>>>
  write: (call: Call, kind: Kind<R>) => AtOnce<Served<N>>
  steps: (call: Call, kind: Kind<R>) => Promise<Served<N>>
}[Operations[N]['writes'] extends true ? 'write' : Operations[N]['writes'] extends false ? 'read' : 'steps']

/** The rules of a kind. Its handlers must match the table of operations and the declared replies. */
type RulesOf<K, R extends { id: number }> = Omit<Rules<R>, 'handlers'> & {
  handlers?: { [E in keyof Ends<K>]?: HandlerOf<OperationAt<K, E>, R> }
} & Listing<K>

type ParametersOf<N> = N extends OperationName ? keyof RequestOf<N> : never
/** The parameters of a list that aren't fields of the kind. */
type FurtherParameter<K> = K extends keyof Kinds ? Exclude<ParametersOf<OperationAt<K, 'appList'>>, keyof ListRequest<K>> : never
/** Each of them needs a filter, unless the kind has its own handler for the list. */
type Listing<K> = [FurtherParameter<K>] extends [never]
  ? unknown
  : { filters: Record<FurtherParameter<K>, Filter> } | { handlers: { appList: unknown } }
type RowOf<K extends string, F extends Fields> = RecordOf<RecordKind<K, F>> & { id: number }

export const ownedKind = <K extends string, F extends Fields>(
  record: RecordKind<K, F>,
  ...[rules]: unknown extends Listing<K> ? [rules?: NoInfer<RulesOf<K, RowOf<K, F>>>] : [rules: NoInfer<RulesOf<K, RowOf<K, F>>>]
) => new Kind(record, rules as Rules<RowOf<K, F>>)

/** Rows that belong to the server. Everybody can read them, and no request can change them. */
export const sharedKind = <K extends string, F extends Fields>(record: RecordKind<K, F>, rules?: NoInfer<RulesOf<K, RowOf<K, F>>>) => {
  const refuse = () => {
    throw new Refusal(GONE)
  }
  const { handlers, ...rest } = (rules ?? {}) as Rules<RowOf<K, F>>
  return new Kind(record, { order: sql`"id"`, ...rest, shared: true, handlers: { appUpdate: refuse, appDelete: refuse, ...handlers } })
}
