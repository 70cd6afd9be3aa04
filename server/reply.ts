import { randomUUID } from 'node:crypto'
import { PIECE, textAt } from './longList'
import type { Store } from './store'
import { takingTurns } from './turns'

/*
 * A long reply is written and sent a little at a time. Instead of a finished list, it may contain rows that are still to be read
 * (`kind.list()`), JSON that the database has already written, or a generator. A generator can yield undefined for something that
 * doesn't belong in the list, so that finding this out doesn't hold up other requests.
 */

type Text = string | Buffer
/** A long text is only read when it is sent. So if the connection is slow, there is just one in memory. */
type Part = Text | { place: Buffer }

/** The placeholder for a long text in the JSON of the rows. */
const MARK = randomUUID()

function rowsJson(rows: readonly unknown[]): Part[] {
  const places: Buffer[] = []
  /** `JSON.stringify` calls this for each long text, in the order of the JSON. */
  function toJSON(this: Buffer) {
    places.push(this)
    return MARK
  }
  for (const row of rows) for (const value of Object.values(row ?? {})) if (Buffer.isBuffer(value)) Object.assign(value, { toJSON })
  const [start, ...others] = JSON.stringify(rows).slice(1, -1).split(`"${MARK}"`)
  return [start!, ...others.flatMap((text, i) => [{ place: places[i]! }, text])]
}

const ROWS_AT_ONCE = 100

async function* piecesOf(list: Iterable<unknown>): AsyncGenerator<unknown[]> {
  const turn = takingTurns()
  let rows: unknown[] = []
  for (const row of list) {
    if (row !== undefined) rows.push(row)
    const others = turn()
    if (!others && rows.length < ROWS_AT_ONCE) continue
    yield rows
    rows = []
    await others
  }
  yield rows
}

async function* jsonOf(data: unknown): AsyncGenerator<Part> {
  if (typeof data !== 'object' || !data) return yield JSON.stringify(data) ?? 'null'
  if (Symbol.asyncIterator in data || Symbol.iterator in data) {
    let before = '['
    for await (const rows of Symbol.asyncIterator in data
      ? (data as AsyncIterable<unknown[] | Buffer>)
      : piecesOf(data as Iterable<unknown>)) {
      if (!rows.length) continue
      yield before
      yield* Buffer.isBuffer(rows) ? [rows] : rowsJson(rows)
      before = ','
    }
    return yield before === '[' ? '[]' : ']'
  }
  let before = '{'
  for (const [name, value] of Object.entries(data)) {
    if (value === undefined) continue
    yield `${before}${JSON.stringify(name)}:`
    yield* jsonOf(value)
    before = ','
  }
  yield before === '{' ? '{}' : '}'
}

async function* joined(parts: AsyncIterable<Part>, store: Pick<Store, 'one'>): AsyncGenerator<Text> {
  let text = ''
  for await (const next of parts) {
    if (typeof next === 'string' && text.length + next.length < PIECE) text += next
    else {
      yield text
      text = typeof next === 'string' ? next : ''
      if (typeof next !== 'string') yield Buffer.isBuffer(next) ? next : textAt(next.place, store)
    }
  }
  yield text
}

async function* withRest(start: Text[], rest: AsyncIterable<Text>) {
  // A piece is dropped once it has been sent.
  while (start.length) yield start.shift()!
  yield* rest
}

/** Returns a single text, or several pieces if the reply is long. */
export async function replyOf(data: object, store: Pick<Store, 'one'>): Promise<string | AsyncIterable<Text>> {
  const texts = joined(jsonOf(data), store)
  const first = await texts.next()
  const second = await texts.next()
  return second.done ? (first.value as string) : withRest([first.value, second.value], texts)
}
