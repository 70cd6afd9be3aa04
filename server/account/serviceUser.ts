import { isPin, serviceUser } from '../../model/account'
import { Refusal } from '../../model/refusal'
import { deleteAccount, signInOf, signedIn } from './account'
import type { AsyncHandler, Call } from '../call'
import { collect, grant, showCode } from './desktopSignIn'
import { bindMail, takeCode, forgetPasswordMail, getMailCode, loginMail, registerUser } from './mailAccount'
import { ownedKind } from '../ownedKind'
import { bindWith, checkIdentity, loginWith } from './providerAccount'
import { endToken } from './signIn'
import { name, sql } from '../store'

/** The ways in, by what the app calls them: where each one's id and what belongs to it are kept, and how its owner shows that he is it. */
const ways = {
  1: { id: 'mail', also: 'password', check: takeCode },
  2: { id: 'openId', also: 'unionId', check: checkIdentity.bind(null, 'wx') },
  3: { id: 'qqOpenId', also: 'qqUnionId', check: checkIdentity.bind(null, 'qq') },
} as const

/**
 * Ways in are bound and unbound by whoever shows, by one that stands, that the account is his: a token alone must not be
 * enough to take it over.
 */
async function expectOwner(call: Call, by: unknown, code: unknown) {
  const way = ways[Number(by) as keyof typeof ways]
  const bound = way && signInOf(call, call.user)[way.id]
  if (!bound) throw new Refusal('请先用已绑定的登录方式验证')
  await way.check(call, bound, code)
}
const prove: AsyncHandler = (call) => expectOwner(call, call.input.by, call.input.proof)

/** An account keeps at least one way in. */
const unbind: AsyncHandler = async (call) => {
  const { type, by, proof } = call.input
  const way = ways[Number(type) as keyof typeof ways]
  if (!way) throw new Refusal('绑定类型不正确')
  const isBound = () => {
    const signIn = signInOf(call, call.user)
    if (signIn[way.id] && Object.values(ways).filter(({ id }) => signIn[id]).length < 2) throw new Refusal('至少需要保留一种登录方式')
    return !!signIn[way.id]
  }
  if (!isBound()) return
  await expectOwner(call, by, proof)
  // Another way may have gone meanwhile.
  call.store.transaction(() => {
    if (isBound()) call.store.run(sql`UPDATE "signIn" SET ${name(way.id)} = NULL, ${name(way.also)} = NULL WHERE "userId" = ${call.user}`)
  })
}

export default ownedKind(serviceUser, {
  view: (rows, call) =>
    rows.map(({ lockPassword: _, ...profile }) => {
      const { mail, unionId, qqUnionId } = signInOf(call, profile.id)
      return { ...profile, mail, unionId, qqUnionId }
    }),
  // No phone could type another one.
  check({ lockPassword }) {
    if (lockPassword && !isPin(lockPassword)) throw new Refusal('请输入4-6位数字')
  },
  handlers: {
    // An account comes into being by a registration alone.
    appUpdate: (call, kind) => kind.change(call, call.id || call.user, call.input),
    signOut: ({ store, token }) => void endToken(store, token),
    // A phone asks for the account that set its lock.
    appExists: ({ store, id }) => !!store.one(sql`SELECT 1 FROM "signIn" WHERE "userId" = ${id}`),
    appQrCode: showCode,
    appQrCodeLogin: grant,
    appQrCodeResult(call) {
      const user = collect(call)
      return user ? signedIn(call, user) : null
    },
    loginMail,
    getMailCode,
    registerUser,
    forgetPasswordMail,
    bindMail: bindMail(prove),
    qqLogin: loginWith('qq'),
    wxLogin: loginWith('wx'),
    bindQq: bindWith('qq', prove),
    bindWx: bindWith('wx', prove),
    appUnBindAccount: unbind,
    appDelete: deleteAccount,
  },
})
