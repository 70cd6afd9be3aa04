import { Refusal } from '../model/refusal'
import type { House } from './house'
import { type Sql, type Store, name, sql } from './store'
import { takingTurns } from './turns'

/*
 * An account's texts and pictures share one quota. Pictures that fill it keep nobody from writing: for a text, only texts
 * count. They are measured now and then; in between the database tells by its own growth how much the account has written.
 */

export const NO_SPACE = new Refusal('空间已用完，请先删除一些记录')

/** In bytes. */
interface Texts {
  size: number
  writtenSince: number
  measuredAt: number
}
const byStore = new WeakMap<Store, Map<number, Texts>>()
function textsIn(store: Store): Map<number, Texts> {
  const texts = byStore.get(store) ?? new Map<number, Texts>()
  byStore.set(store, texts)
  return texts
}

/** Bytes written, and milliseconds for whoever has just deleted something, after which the texts are measured again. */
const MUCH = 16 * 1024 * 1024
const SOON = 10_000

/** What a row takes beside its texts, and how many are looked at before others get their turn. */
const ROW = 200
const ROWS_AT_ONCE = 10_000

interface Found {
  last: number | null
  size: number
}

async function sizeOfTexts({ store, kinds }: House, user: number): Promise<number> {
  const turn = takingTurns()
  let sum = 0
  for (const kind of kinds) {
    let last: number | null = 0
    while (last !== null) {
      await turn()
      const rows: Sql = sql`SELECT "id", ${ROW} + ${kind.size} AS "size" FROM ${name(kind.kind)}
        WHERE "userId" = ${user} AND "id" > ${last} ORDER BY "id" LIMIT ${ROWS_AT_ONCE}`
      const found: Found = store.one<Found>(sql`SELECT max("id") AS "last", total("size") AS "size" FROM (${rows})`)!
      sum += found.size
      last = found.last
    }
  }
  return sum
}

/** As far as they are measured. */
export const textsOf = ({ store }: Pick<House, 'store'>, user: number): number => textsIn(store).get(user)?.size ?? 0

/** Awaited before the account writes. */
export async function measureTexts(house: House, user: number) {
  const texts = textsIn(house.store)
  const known = texts.get(user)
  const now = performance.now()
  const isFull = !!known && known.size >= house.settings.uploadQuota
  if (known && known.writtenSince < MUCH && !(isFull && now - known.measuredAt > SOON)) return
  texts.set(user, { size: await sizeOfTexts(house, user), writtenSince: 0, measuredAt: now })
}

/** Does the account's write. Where its texts alone fill the quota, only what makes them no longer is done. */
export function withinQuota<T>({ store, settings }: House, user: number, write: () => T): T {
  const before = store.size
  const result = write()
  const growth = store.size - before
  if (growth > 0 && textsOf({ store }, user) + growth > settings.uploadQuota) throw NO_SPACE
  const texts = textsIn(store).get(user)
  if (texts) {
    texts.size += growth
    texts.writtenSince += growth
  }
  return result
}
