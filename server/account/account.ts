import type { SignedInUser } from '../../model/account'
import { momentOf } from '../../model/day'
import { GONE, Refusal } from '../../model/refusal'
import { type Call, type Reading, type AsyncHandler, SIGNED_OUT } from '../call'
import { removeLeaving } from './leaving'
import { issueToken } from './signIn'
import { name, sql } from '../store'
import { abandonFiles, removeAbandonedFiles } from '../uploads'

/** How an account signs in. What it doesn't have is null. */
export interface SignIn {
  userId: number
  mail: string | null
  password: string | null
  openId: string | null
  unionId: string | null
  qqOpenId: string | null
  qqUnionId: string | null
}

export function signInOf({ store }: Pick<Reading, 'store'>, userId: number): SignIn {
  const row = store.one<SignIn>(sql`SELECT * FROM "signIn" WHERE "userId" = ${userId}`)
  // The account was deleted while one of its requests was waiting for something.
  if (!row) throw SIGNED_OUT
  return row
}

/** Creates an account. The `userId` of its profile is its own id. */
export function createAccount(call: Pick<Call, 'house' | 'store' | 'user' | 'now'>, nickname: string): number {
  const id = call.house.kind('serviceUser').insert({ moment: momentOf(call.now), ...call } as Call, { name: nickname })
  call.store.run(sql`UPDATE "serviceUser" SET "userId" = "id" WHERE "id" = ${id}`)
  call.store.run(sql`INSERT INTO "signIn" ("userId") VALUES (${id})`)
  return id
}

/** The reply to every sign-in. No other reply contains a token or the PIN of the app lock. */
export function signedIn(call: Call, userId: number): SignedInUser {
  const profile = call.house.kind('serviceUser').own({ ...call, user: userId }, userId)
  const { mail, unionId, qqUnionId } = signInOf(call, userId)
  const accessToken = issueToken(call.store, userId, call.now)
  const { avatar, info, birth, sex, job, lockStatus, lockPassword } = profile
  return { id: userId, accessToken, name: profile.name, mail, avatar, unionId, qqUnionId, info, birth, sex, job, lockStatus, lockPassword }
}

/** Deletes everything that belongs to the account: its rows in all tables, its files and its tokens. */
export const deleteAccount: AsyncHandler = async (call) => {
  const { house, store, user } = call
  if (call.id !== user) throw new Refusal(GONE)
  store.transaction(() => {
    abandonFiles(store, user)
    for (const book of house.books) book.release?.(call)
    // From here on, nobody can sign in to it.
    for (const table of ['token', 'signIn']) store.run(sql`DELETE FROM ${name(table)} WHERE "userId" = ${user}`)
    store.run(sql`INSERT INTO "leaving" ("userId") VALUES (${user})`)
  })
  await removeLeaving(house)
  await removeAbandonedFiles(house)
  store.emptyLog()
}
