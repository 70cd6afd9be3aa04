import type { SignedInUser } from '../../model/account'
import { Refusal } from '../../model/refusal'
import { type SignIn, createAccount, signInOf, signedIn } from './account'
import type { AsyncHandler, Call } from '../call'
import { name, sql } from '../store'

/*
 * Accounts that sign in with QQ or WeChat. The ids come from the provider, which gets the code or token that it gave to the app.
 * Ids in the request prove nothing.
 */

const ways = {
  qq: { title: 'QQ', openId: 'qqOpenId', unionId: 'qqUnionId' },
  wx: { title: '微信', openId: 'openId', unionId: 'unionId' },
} as const
type Way = keyof typeof ways

const identityOf = (way: Way, call: Call, code: unknown) => call.house.providers[way](String(code ?? ''))
const byOpenId = (way: Way, call: Call, openId: string) =>
  call.store.one<SignIn>(sql`SELECT * FROM "signIn" WHERE ${name(ways[way].openId)} = ${openId}`)

function keep(way: Way, call: Call, userId: number, identity: { openId: string; unionId: string }) {
  const [openId, unionId] = [name(ways[way].openId), name(ways[way].unionId)]
  call.store.run(sql`UPDATE "signIn" SET ${openId} = ${identity.openId}, ${unionId} = ${identity.unionId} WHERE "userId" = ${userId}`)
}

/** The first sign-in creates the account. */
export const loginWith =
  (way: Way): AsyncHandler<SignedInUser> =>
  async (call) => {
    const identity = await identityOf(way, call, call.input.code)
    return call.store.transaction(() => {
      const found = byOpenId(way, call, identity.openId)
      if (found) return signedIn(call, found.userId)
      const id = createAccount(call, String(call.input.name ?? '').slice(0, 50))
      keep(way, call, id, identity)
      const { avatar, sex } = call.input
      call.house.kind('serviceUser').change({ ...call, user: id }, id, { avatar, sex: Number(sex) === 0 ? 0 : 1 })
      return signedIn(call, id)
    })
  }

/** Asks the provider to confirm that this is the same person. */
export async function checkIdentity(way: Way, call: Call, openId: string, code: unknown) {
  const identity = await identityOf(way, call, code)
  if (identity.openId !== openId) throw new Refusal(`请使用已绑定的${ways[way].title}确认`)
}

export const bindWith =
  (way: Way, prove: AsyncHandler): AsyncHandler =>
  async (call) => {
    await prove(call)
    const identity = await identityOf(way, call, call.input.code)
    const { title, openId } = ways[way]
    call.store.transaction(() => {
      const owner = byOpenId(way, call, identity.openId)
      if (owner && owner.userId !== call.user) throw new Refusal(`该${title}已绑定其他账号`)
      if ((signInOf(call, call.user)[openId] ?? identity.openId) !== identity.openId) throw new Refusal(`请先解绑原来的${title}`)
      keep(way, call, call.user, identity)
    })
  }
