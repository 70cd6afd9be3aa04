import { randomInt } from 'node:crypto'
import type { Invitation } from '../../../model/books/score'
import { Limit } from '../../account/limit'
import type { Call } from '../../call'
import { sql } from '../../store'
import { seats } from './seat'

/** Leaves out characters that look alike. With eight of these there are a trillion codes. */
const LETTERS = '23456789ABCDEFGHJKLMNPQRSTUVWXYZ'
const QUARTER = 15 * 60_000

const withCode = ({ store }: Call, code: string) =>
  store.one<Invitation>(sql`SELECT "id", "userId", "name" FROM "pointsEvents" WHERE "code" = ${code}`)

export function drawCode(call: Call): string {
  const code = Array.from({ length: 8 }, () => LETTERS[randomInt(LETTERS.length)]).join('')
  return withCode(call, code) ? drawCode(call) : code
}

/** A removed member still knows the old code, or has already looked it up. */
export function renewCode(call: Call, eventsId: number) {
  call.house.kind('pointsEvents').change(call, eventsId, { code: drawCode(call) })
  call.store.run(sql`UPDATE "pointsSeat" SET "isInvited" = 0 WHERE "eventsId" = ${eventsId}`)
}

const misses = new Limit([
  { most: 10, of: 'target', within: QUARTER },
  { most: 100, of: 'sender', within: QUARTER },
])

/**
 * If the code exists, the account may join. After too many wrong codes, nothing is looked up any more, so a right one can't be
 * recognised.
 */
export function findByCode(call: Call): Invitation | null {
  const miss = misses.count(call, String(call.user))
  const code = String(call.input.code ?? '').trim()
  const found = code && withCode(call, code.toUpperCase())
  if (!found) return null
  misses.uncount(call, miss)
  seats.save(call, { eventsId: found.id, isInvited: 1 })
  return found
}
