import type { Stored } from '../model/fields'
import type { House } from './house'
import { cut, sizeOf } from './longList'
import { type Sql, join, name, sql, within } from './store'
import { nextTurn } from './turns'

/** The name of a picture. It is the same in a path, an address and a rich text, and no other file has it. */
const NAME = /[\da-f]{32}/g
export const pictureName = (path: string) => path.match(NAME)?.[0] ?? ''

/** The names of all pictures that these texts mention. */
export const namesIn = (values: readonly Stored[]): string[] =>
  values.flatMap((value) => (typeof value === 'string' && value.includes('upload') ? (value.match(NAME) ?? []) : []))

const ROWS = 2000

/**
 * All pictures that any text of any account mentions, since accounts copy texts from each other. Years of texts are read a little
 * at a time.
 */
export async function namedPictures({ store, kinds }: Pick<House, 'store' | 'kinds'>): Promise<Set<string>> {
  const names = new Set<string>()
  const look = (values: readonly Stored[]) => {
    for (const name of namesIn(values)) names.add(name)
  }
  // Texts that are saved in the meantime may be in a part that has already been read.
  const stop = store.watch(look)
  try {
    for (const { kind, fields } of kinds) {
      const texts = Object.keys(fields).filter((field) => fields[field]!.column === 'TEXT' && !fields[field]!.sealed)
      if (texts.length) await readTexts(name(kind), texts.map(name))
    }
  } finally {
    stop()
  }
  return names

  async function readTexts(table: Sql, columns: Sql[]) {
    const hasPicture = join(
      columns.map((column) => sql`instr(${column}, 'upload')`),
      ' OR ',
    )
    for (let last = 0, count = ROWS; count === ROWS;) {
      await nextTurn()
      const heads = store.all<{ id: number; size: number }>(
        sql`SELECT "id", ${sizeOf(columns)} AS "size" FROM ${table} WHERE "id" > ${last} ORDER BY "id" LIMIT ${ROWS}`,
      )
      for await (const ids of cut(heads)) {
        const rows = store.all(sql`SELECT ${join(columns)} FROM ${table} WHERE ${within(sql`"id"`, ids)} AND (${hasPicture})`)
        for (const row of rows) look(Object.values(row))
      }
      count = heads.length
      last = heads.at(-1)?.id ?? last
    }
  }
}
