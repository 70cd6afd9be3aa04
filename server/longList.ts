import { Refusal } from '../model/refusal'
import type { Reading } from './call'
import { type Sql, type Store, join, name, sql } from './store'
import { takingTurns } from './turns'

/*
 * Rows that are many, or whose texts are long, are read piece by piece: the requests of others come in between, and
 * where they are sent as they come, no more than a piece is in memory. What was written since they were begun may show
 * or not.
 */

/** What a row costs beside its texts, and what is read at once, in bytes: a few hundredths of a second. */
const ROW = 500
export const PIECE = 1_000_000

export interface Head {
  id: number
  /** How many bytes of text will be read for the row. */
  size: number
}

/** What one answer may take of the memory that all accounts share. No phone could show as much. */
const MOST_ROWS = 100_000
const MOST_BYTES = 50 * PIECE
const TOO_MANY = new Refusal('记录太多，无法一次读取')

/** The `LIMIT` of a query whose rows then go through `bounded`. */
export const BOUND = MOST_ROWS + 1
export function bounded<R>(rows: R[]): R[] {
  if (rows.length > MOST_ROWS) throw TOO_MANY
  return rows
}

/** Awaited before all of them are read into memory. Of long lists an account has one there at a time; ordinary ones wait for nothing. */
export async function roomFor(heads: readonly Head[], { alone }: Pick<Reading, 'alone'>) {
  const bytes = heads.reduce((sum, { size }) => sum + ROW + size, 0)
  if (bytes > MOST_BYTES) throw TOO_MANY
  if (bytes > 4 * PIECE) await alone()
}

/** Their ids, a piece's together; one text may be longer than a piece. The others get their turn in between. */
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

/** The rows that `read` finds by their ids. One that is gone by then is left out. */
export async function* inPieces<R extends { id: number }>(heads: readonly Head[], read: (ids: number[]) => R[]): AsyncGenerator<R[]> {
  for await (const ids of cut(heads)) {
    // Sorted here: the database would copy all texts to put them in order.
    const rows = new Map(read(ids).map((row) => [row.id, row]))
    yield ids.flatMap((id) => rows.get(id) ?? [])
  }
}

/** How many bytes the texts have; it doesn't take reading them. */
export const sizeOf = (texts: readonly Sql[]) => join([sql`0`, ...texts.map((text) => sql`ifnull(octet_length(${text}), 0)`)], ' + ')

/** Selects a text for a list. One that is a piece by itself isn't read yet: bytes say where it stands. */
export const forList = (kind: string, field: string) =>
  sql`CASE WHEN octet_length(${name(field)}) > ${PIECE} THEN CAST(json_array(${kind}, ${field}, "id") AS BLOB) ELSE ${name(field)} END AS ${name(field)}`

/** Its JSON, as bytes: strings of this length take ten times as long. */
export function textAt(place: Buffer, store: Pick<Store, 'one'>): Buffer {
  const [kind, field, id] = JSON.parse(String(place)) as [string, string, number]
  const found = store.one<{ text: Buffer }>(
    sql`SELECT CAST(json_quote(${name(field)}) AS BLOB) AS "text" FROM ${name(kind)} WHERE "id" = ${id}`,
  )
  return found?.text ?? Buffer.from('""')
}
