import { createHash, randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { momentOf } from '../../model/day'
import type { House } from '../house'
import { houseDay } from '../houseDay'
import { fairQueue } from '../queues'
import { type Store, sql } from '../store'

const digest = (token: string) => createHash('sha256').update(token).digest('base64')
/** Days of the house, not of the calendar. */
export const TOKEN_DAYS = 180

export function createSignInTables(store: Store) {
  store.table(
    'token',
    // `usedAt` only tells whoever looks; what counts is `usedOn`, the day of the house.
    { digest: 'TEXT PRIMARY KEY', userId: 'INTEGER NOT NULL', usedAt: 'INTEGER NOT NULL', usedOn: 'INTEGER NOT NULL DEFAULT 0' },
    [['userId']],
  )
  // How each account signs in: kept apart from its profile, so that no reply can carry it along.
  store.table(
    'signIn',
    {
      userId: 'INTEGER PRIMARY KEY',
      mail: 'TEXT',
      password: 'TEXT',
      qqOpenId: 'TEXT',
      qqUnionId: 'TEXT',
      openId: 'TEXT',
      unionId: 'TEXT',
    },
    [],
    [['mail'], ['qqOpenId'], ['openId']],
  )
  // Earlier versions kept mailed codes here.
  store.run(sql`DROP TABLE IF EXISTS "mailCode"`)
}

/** Draws a token for one device; only its digest is kept. */
export function issueToken(store: Store, userId: number, now: Date): string {
  const token = randomBytes(32).toString('base64url')
  store.run(
    sql`INSERT INTO "token" ("digest", "userId", "usedAt", "usedOn") VALUES (${digest(token)}, ${userId}, ${now.getTime()}, ${houseDay(store, now)})`,
  )
  return token
}

/** The account of a living token, else 0. A token lives for half a year from its last use. */
export function accountOf(store: Store, token: unknown, now: Date): number {
  if (typeof token !== 'string' || !token) return 0
  const key = digest(token)
  const row = store.one<{ userId: number; usedOn: number }>(sql`SELECT "userId", "usedOn" FROM "token" WHERE "digest" = ${key}`)
  if (!row) return 0
  const today = houseDay(store, now)
  if (today - row.usedOn > TOKEN_DAYS) {
    store.writeIfRoom(sql`DELETE FROM "token" WHERE "digest" = ${key}`)
    return 0
  }
  if (today !== row.usedOn)
    store.writeIfRoom(sql`UPDATE "token" SET "usedAt" = ${now.getTime()}, "usedOn" = ${today} WHERE "digest" = ${key}`)
  return row.userId
}

export const endToken = (store: Store, token: string) => store.run(sql`DELETE FROM "token" WHERE "digest" = ${digest(token)}`)
/** Signs the account out everywhere, but for the device that asks for it. */
export const endTokens = (store: Store, userId: number, spared = '') =>
  store.run(sql`DELETE FROM "token" WHERE "userId" = ${userId} AND "digest" <> ${digest(spared)}`)

/** The work that one digest takes; tests make it light. */
export const digestCost = { N: 2 ** 17 }
/** Done in so many parts, one after the other, it takes 32 MB. Digests of earlier versions were made in one, and don't say so. */
const PARTS = 4
/** Password digests take long: whoever asks for many keeps only himself waiting. The fourth of Node's threads is left for files. */
export const inDigestQueue = fairQueue<string>(2, 3)

const stretch = (password: string, salt: Buffer, parts: number) =>
  new Promise<Buffer>((done, fail) =>
    scrypt(password, salt, 32, { N: digestCost.N / parts, r: 8, p: parts, maxmem: 256 * 1024 * 1024 }, (error, key) =>
      error ? fail(error) : done(key),
    ),
  )

export async function digestPassword(password: string): Promise<string> {
  const salt = randomBytes(16)
  return `${salt.toString('base64')}:${(await stretch(password, salt, PARTS)).toString('base64')}:${PARTS}`
}

const partsOf = (stored: string) => Number(stored.split(':')[2] ?? 1)

export async function matchesPassword(password: string, stored: string): Promise<boolean> {
  const [salt = '', digest = ''] = stored.split(':')
  const key = Buffer.from(digest, 'base64')
  const computed = await stretch(password, salt ? Buffer.from(salt, 'base64') : Buffer.alloc(16), partsOf(stored))
  return key.length === computed.length && timingSafeEqual(key, computed)
}

/** Those of earlier versions take longer to compare. */
export const isOlderDigest = (stored: string) => partsOf(stored) !== PARTS

/** For an address without an account: no password matches it, and it takes as long as the digest of some account, always the same. */
export function nobodysDigest(store: Store, mail: string): string {
  const somebody = store.one<{ password: string }>(
    sql`SELECT "password" FROM "signIn" WHERE "password" <> '' ORDER BY "password" < ${digest(mail)}, "password" LIMIT 1`,
  )
  return `::${somebody ? partsOf(somebody.password) : PARTS}`
}

/** What was kept for requests that may come twice, and is no longer needed. */
export function createRequestTable(store: Store) {
  store.table(
    'request',
    {
      userId: 'INTEGER NOT NULL',
      requestId: 'TEXT NOT NULL',
      content: "TEXT NOT NULL DEFAULT ''",
      reply: 'TEXT NOT NULL',
      createTime: 'TEXT NOT NULL',
      keptOn: 'INTEGER NOT NULL DEFAULT 0',
    },
    [['keptOn']],
    [['userId', 'requestId']],
  )
}
/** Replies are kept sealed: some hold a secret. */
export const REPLY_PLACE = 'request.reply'
/** By which a request that comes again is known, as digests: its id alone, and that together with all that it asks. */
export interface Identity {
  requestId: string
  content: string
}
/** A text that was written without a connection may wait for weeks. */
const KEPT_DAYS = 60

export function earlierReply({ store, seal }: House, userId: number, { requestId, content }: Identity) {
  const row = store.one<{ reply: string; content: string }>(
    sql`SELECT "reply", "content" FROM "request" WHERE "userId" = ${userId} AND "requestId" = ${requestId}`,
  )
  const reply = row && seal.read(row.reply, REPLY_PLACE)
  return reply ? { reply, isSame: row.content === content } : undefined
}
export function keepReply({ store, seal }: House, userId: number, { requestId, content }: Identity, reply: string, now: Date) {
  const today = houseDay(store, now)
  store.run(sql`DELETE FROM "request" WHERE "keptOn" < ${today - KEPT_DAYS}`)
  store.run(
    sql`INSERT OR REPLACE INTO "request" ("userId", "requestId", "content", "reply", "createTime", "keptOn")
      VALUES (${userId}, ${requestId}, ${content}, ${seal.close(reply, REPLY_PLACE)}, ${momentOf(now)}, ${today})`,
  )
}
