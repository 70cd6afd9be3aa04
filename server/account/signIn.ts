import { createHash, randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { momentOf } from '../../model/day'
import type { House } from '../house'
import { houseDay } from '../houseDay'
import { fairQueue } from '../queues'
import { type Store, sql } from '../store'

const digest = (token: string) => createHash('sha256').update(token).digest('base64')
/** These are days of the server (see `houseDay.ts`), not of the calendar. */
export const TOKEN_DAYS = 180

export function createSignInTables(store: Store) {
  store.table(
    'token',
    // `usedAt` is only there for people who look into the database. The server only reads `usedOn`, which is one of its own days.
    { digest: 'TEXT PRIMARY KEY', userId: 'INTEGER NOT NULL', usedAt: 'INTEGER NOT NULL', usedOn: 'INTEGER NOT NULL DEFAULT 0' },
    [['userId']],
  )
  // How each account signs in. This isn't part of its profile, so that no reply can contain it by mistake.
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
  // Earlier versions stored mailed codes here.
  store.run(sql`DROP TABLE IF EXISTS "mailCode"`)
}

/** Creates a token for a device. Only its digest is stored. */
export function issueToken(store: Store, userId: number, now: Date): string {
  const token = randomBytes(32).toString('base64url')
  store.run(
    sql`INSERT INTO "token" ("digest", "userId", "usedAt", "usedOn") VALUES (${digest(token)}, ${userId}, ${now.getTime()}, ${houseDay(store, now)})`,
  )
  return token
}

/** The account of a valid token, or else 0. A token is valid for half a year after its last use. */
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
/** Signs the account out on all devices except the one with the `spared` token. */
export const endTokens = (store: Store, userId: number, spared = '') =>
  store.run(sql`DELETE FROM "token" WHERE "userId" = ${userId} AND "digest" <> ${digest(spared)}`)

/** How much work a digest takes. Tests reduce it. */
export const digestCost = { N: 2 ** 17 }
/**
 * The digest is calculated in this many parts, one after the other, so it only needs 32 MB. Digests of earlier versions have a
 * single part, and don't contain the number.
 */
const PARTS = 4
/**
 * Password digests take long, so they are queued, and a sender of many only delays their own. Node has four threads, and one of
 * them stays free for files.
 */
export const inDigestQueue = fairQueue(2, 3)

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

/** Stands for the digest of an address without an account. No password matches it. */
export const NO_DIGEST = `::${PARTS}`

export async function matchesPassword(store: Store, password: string, stored: string): Promise<boolean> {
  const [salt = '', digest = ''] = stored.split(':')
  const key = Buffer.from(digest, 'base64')
  const compute = (parts: number) => stretch(password, salt ? Buffer.from(salt, 'base64') : Buffer.alloc(16), parts)
  const computed = await compute(partsOf(stored))
  if (key.length === computed.length && timingSafeEqual(key, computed)) return true
  // Older digests take longer. So as long as any account has one, every refusal takes the time of both. Otherwise the time would
  // tell strangers who has an account.
  if (store.one(sql`SELECT 1 FROM "signIn" WHERE "password" NOT LIKE ${`%:${PARTS}`}`)) await compute(isOlderDigest(stored) ? PARTS : 1)
  return false
}

export const isOlderDigest = (stored: string) => partsOf(stored) !== PARTS

/** The replies to earlier requests, in case a request is sent again. */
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
    [['keptOn'], ['userId']],
    [['userId', 'requestId']],
  )
}
/** The replies are encrypted, because some contain a secret. */
export const REPLY_PLACE = 'request.reply'
/**
 * Identifies a request that is sent again. Both are digests: one of the request's id, and one of the id with the whole content.
 */
export interface Identity {
  requestId: string
  content: string
}
/** A text that was written without a connection may be sent weeks later. */
const KEPT_DAYS = 60
/** How many replies are stored for an account. No user writes this much in a week. Beyond that, the oldest are deleted. */
const MOST_KEPT = 1000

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
  // Earlier versions stored any number of replies, so only a few are deleted at a time.
  store.run(sql`DELETE FROM "request" WHERE "rowid" IN
    (SELECT "rowid" FROM "request" WHERE "userId" = ${userId} ORDER BY "rowid" DESC LIMIT 100 OFFSET ${MOST_KEPT})`)
}
