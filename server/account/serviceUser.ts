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

/** The ways to sign in, by the codes of the app. Each has the columns where its data is stored, and a check of the owner. */
const ways = {
  1: { id: 'mail', also: 'password', check: takeCode },
  2: { id: 'openId', also: 'unionId', check: checkIdentity.bind(null, 'wx') },
  3: { id: 'qqOpenId', also: 'qqUnionId', check: checkIdentity.bind(null, 'qq') },
} as const

/**
 * To add or remove a way to sign in, the user has to prove with an existing one who owns the account. Otherwise a stolen token
 * would be enough to take it over.
 */
async function expectOwner(call: Call, by: unknown, code: unknown) {
  const way = ways[Number(by) as keyof typeof ways]
  const bound = way && signInOf(call, call.user)[way.id]
  if (!bound) throw new Refusal('请先用已绑定的登录方式验证')
  await way.check(call, bound, code)
}
const prove: AsyncHandler = (call) => expectOwner(call, call.input.by, call.input.proof)

/** An account keeps at least one way to sign in. */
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
  // Another one may have been removed in the meantime.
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
  // Phones can't type any other PIN.
  check({ lockPassword }) {
    if (lockPassword && !isPin(lockPassword)) throw new Refusal('请输入4-6位数字')
  },
  handlers: {
    // This never creates an account. Only a registration does.
    appUpdate: (call, kind) => kind.change(call, call.id || call.user, call.input),
    signOut: ({ store, token }) => void endToken(store, token),
    // A phone asks whether the account that has set its lock still exists.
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
