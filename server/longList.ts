import { Refusal } from '../model/refusal'
import type { Reading } from './call'
import { type Sql, type Store, join, name, sql } from './store'
import { takingTurns } from './turns'

/*
 * Many rows, or rows with long texts, are read in pieces. Other requests are served in between, and if the pieces are sent at
 * once, only one of them is in memory. Rows that are written in the meantime may or may not appear.
 */

/** The size of a row without its texts, and of a piece, in bytes. A piece takes a few hundredths of a second. */
const ROW = 500
export const PIECE = 1_000_000

export interface Head {
  id: number
  /** How many bytes of text will be read for the row. */
  size: number
}

/** The limits for a single reply, because all accounts share the memory. No phone could show that much. */
const MOST_ROWS = 100_000
const MOST_BYTES = 50 * PIECE
const TOO_MANY = new Refusal('记录太多，无法一次读取')

/** The `LIMIT` of a query whose rows are then passed to `bounded`. */
export const BOUND = MOST_ROWS + 1
export function bounded<R>(rows: R[]): R[] {
  if (rows.length > MOST_ROWS) throw TOO_MANY
  return rows
}

/**
 * Wait for this before you read all the rows into memory. An account can only have one long list there at a time. Ordinary lists
 * don't have to wait.
 */
export async function roomFor(heads: readonly Head[], { alone }: Pick<Reading, 'alone'>) {
  const bytes = heads.reduce((sum, { size }) => sum + ROW + size, 0)
  if (bytes > MOST_BYTES) throw TOO_MANY
  if (bytes > 4 * PIECE) await alone()
}

/** Yields the ids of one piece at a time. A single text may be longer than a piece. Other requests are served in between. */
export async function* cut(heads: readonly Head[]): AsyncGenerator<number[]> {
  const turn = takingTurns()
  for (let from = 0, to = 0; from < heads.length; from = to) {
    let size = 0
    do size += ROW + heads[to++]!.size
    while (to < heads.length && size + heads[to]!.size <= PIECE)
    await turn()
    yield heads.slice(from, to).map(({ id }) => id)
  }
}

/** Yields the rows that `read` finds by their ids. Rows that have been deleted in the meantime are left out. */
export async function* inPieces<R extends { id: number }>(heads: readonly Head[], read: (ids: number[]) => R[]): AsyncGenerator<R[]> {
  for await (const ids of cut(heads)) {
    // The rows are sorted here, because the database would copy all texts to sort them.
    const rows = new Map(read(ids).map((row) => [row.id, row]))
    yield ids.flatMap((id) => rows.get(id) ?? [])
  }
}

/** An SQL expression for the size of the texts in bytes. The database doesn't have to read them for this. */
export const sizeOf = (texts: readonly Sql[]) => join([sql`0`, ...texts.map((text) => sql`ifnull(octet_length(${text}), 0)`)], ' + ')

/** Selects a text for a list. If it is longer than a piece, it isn't read yet. Instead, a `Buffer` says where to find it. */
export const forList = (kind: string, field: string) =>
  sql`CASE WHEN octet_length(${name(field)}) > ${PIECE} THEN CAST(json_array(${kind}, ${field}, "id") AS BLOB) ELSE ${name(field)} END AS ${name(field)}`

/** The text as JSON. It stays a `Buffer`, because strings of this length take ten times as long. */
export function textAt(place: Buffer, store: Pick<Store, 'one'>): Buffer {
  const [kind, field, id] = JSON.parse(String(place)) as [string, string, number]
  const found = store.one<{ text: Buffer }>(
    sql`SELECT CAST(json_quote(${name(field)}) AS BLOB) AS "text" FROM ${name(kind)} WHERE "id" = ${id}`,
  )
  return found?.text ?? Buffer.from('""')
}
