import { Refusal } from '../model/refusal'
import type { House } from './house'
import { type Sql, type Store, name, sql } from './store'
import { takingTurns } from './turns'

/*
 * An account's texts and pictures share one quota. If pictures fill it, the user can still write, because a new text is only
 * refused if the texts alone fill it. The texts are measured now and then. In between, the growth of the database shows how much
 * the account has written.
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

/**
 * After how many written bytes the texts are measured again. If somebody has just deleted something, that happens after a few
 * seconds (in milliseconds).
 */
const MUCH = 16 * 1024 * 1024
const SOON = 10_000

/** The size of a row without its texts, and how many rows are read before other requests get their turn. */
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

/** The size of an account's texts, when they were last measured. */
export const textsOf = ({ store }: Pick<House, 'store'>, user: number): number => textsIn(store).get(user)?.size ?? 0

/** Wait for this before the account writes. */
export async function measureTexts(house: House, user: number) {
  const texts = textsIn(house.store)
  const known = texts.get(user)
  const now = performance.now()
  const isFull = !!known && known.size >= house.settings.uploadQuota
  if (known && known.writtenSince < MUCH && !(isFull && now - known.measuredAt > SOON)) return
  texts.set(user, { size: await sizeOfTexts(house, user), writtenSince: 0, measuredAt: now })
}

/** Runs the write of an account. If its texts alone fill the quota, the write must not add to them. */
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
