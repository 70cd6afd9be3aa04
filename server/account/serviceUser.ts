import { isPin, serviceUser } from '../../model/account'
import { Refusal } from '../../model/refusal'
import { deleteAccount, signInOf, signedIn } from './account'
import type { Call } from '../call'
import { collect, grant, showCode } from './desktopSignIn'
import { bindMail, forgetPasswordMail, getMailCode, loginMail, registerUser } from './mailAccount'
import { ownedKind } from '../ownedKind'
import { bindWith, loginWith } from './providerAccount'
import { endToken } from './signIn'
import { sql } from '../store'

/** An account keeps at least one way in. */
function unbind(call: Call) {
  const type = Number(call.input.type)
  const { mail, openId, qqOpenId } = signInOf(call, call.user)
  const bound = [mail, openId, qqOpenId]
  if (![1, 2, 3].includes(type)) throw new Refusal('绑定类型不正确')
  if (bound[type - 1] && bound.filter(Boolean).length < 2) throw new Refusal('至少需要保留一种登录方式')
  const columns = [
    sql`"mail" = NULL, "password" = NULL`,
    sql`"openId" = NULL, "unionId" = NULL`,
    sql`"qqOpenId" = NULL, "qqUnionId" = NULL`,
  ]
  call.store.run(sql`UPDATE "signIn" SET ${columns[type - 1]!} WHERE "userId" = ${call.user}`)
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
  ends: {
    // An account comes into being by a registration alone.
    appUpdate: (call, kind) => kind.change(call, call.id || call.user, call.input),
    appUnBindAccount: unbind,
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
    bindMail,
    qqLogin: loginWith('qq'),
    wxLogin: loginWith('wx'),
    bindQq: bindWith('qq'),
    bindWx: bindWith('wx'),
    appDelete: deleteAccount,
  },
})
