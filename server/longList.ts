import { randomUUID } from 'node:crypto'
import { type Sql, join, sql } from './store'
import { isTurnOver, nextTurn } from './turns'

/*
 * A list that is long, or whose texts are, is read and sent piece by piece: the requests of others come in
 * between, and no more than a piece is in memory. What was written since the list was begun may show or not.
 */

/** What a row costs beside its texts, and what is read at once, in bytes: a few hundredths of a second. */
const ROW = 500
const PIECE = 1_000_000

export class LongList<R = unknown> {
  constructor(readonly pieces: readonly (() => R[])[]) {}
}

/**
 * Lists by the day that they belong to, which are worked out as they are sent. They may yield nothing for what has no
 * place on a day: finding that out takes its time, too.
 */
export class LongDays<R = unknown> {
  constructor(readonly days: readonly (readonly [day: string, rows: Iterable<R | undefined>])[]) {}
}

interface Head {
  id: number
  /** How many bytes of text will be read for the row. */
  size: number
}

/** Their ids, a piece's together; one text may be longer than a piece. */
export function cut(heads: readonly Head[]): number[][] {
  const pieces: number[][] = [[]]
  let size = 0
  for (const head of heads) {
    if (size + head.size > PIECE && size) {
      pieces.push([])
      size = 0
    }
    pieces.at(-1)!.push(head.id)
    size += ROW + head.size
  }
  return pieces
}

/** Answers the rows that `read` finds by their ids, at once or in pieces. One that is gone by then is left out. */
export function inPieces<R extends { id: number }>(heads: readonly Head[], read: (ids: number[]) => R[]): R[] | LongList<R> {
  // Sorted here: the database would copy all texts to put them in order.
  const inOrder = (ids: number[]) => {
    const rows = new Map(read(ids).map((row) => [row.id, row]))
    return ids.flatMap((id) => rows.get(id) ?? [])
  }
  const pieces = cut(heads)
  return pieces.length < 2 && !heads.some(({ size }) => size > PIECE)
    ? inOrder(pieces[0]!)
    : new LongList(pieces.map((ids) => () => inOrder(ids)))
}

/** How many bytes the texts have; it doesn't take reading them. */
export const sizeOf = (texts: readonly Sql[]) => join([sql`0`, ...texts.map((text) => sql`ifnull(octet_length(${text}), 0)`)], ' + ')

/** Selects a text for a list. One that is a piece by itself comes as the bytes of its JSON: strings of this length take ten times as long. */
export const forList = (column: Sql) =>
  sql`CASE WHEN octet_length(${column}) > ${PIECE} THEN CAST(json_quote(${column}) AS BLOB) ELSE ${column} END AS ${column}`

/** Stands in a row's JSON for the bytes that follow. */
const MARK = randomUUID()

function jsonOf(rows: object[]): (string | Buffer)[] {
  const bytes: Buffer[] = []
  for (const value of rows.flatMap((row) => Object.values(row)))
    if (Buffer.isBuffer(value)) value.toJSON = () => (bytes.push(value), MARK) as never
  const texts = JSON.stringify(rows).slice(1, -1).split(`"${MARK}"`)
  return texts.flatMap((text, i) => [text, ...bytes.slice(i, i + 1)])
}

/** The list in the place of that in an empty one's reply. */
export async function* replyOf({ pieces }: LongList, empty: string): AsyncGenerator<string | Buffer> {
  const [start, end] = empty.split('[]') as [string, string]
  let before = `${start}[`
  for (const read of pieces) {
    await nextTurn()
    const rows = read() as object[]
    if (!rows.length) continue
    yield before
    yield* jsonOf(rows)
    before = ','
  }
  yield `${before === ',' ? '' : before}]${end}`
}

export async function* replyOfDays({ days }: LongDays, empty: string): AsyncGenerator<string> {
  const [start, end] = empty.split('{}') as [string, string]
  let text = `${start}{`
  for (const [i, [day, rows]] of days.entries()) {
    text += `${i ? ',' : ''}"${day}":[`
    let comma = ''
    for (const row of rows) {
      if (row) {
        text += comma + JSON.stringify(row)
        comma = ','
      }
      if (!isTurnOver()) continue
      if (text) yield text
      text = ''
      await nextTurn()
    }
    text += ']'
  }
  yield `${text}}${end}`
}
