import { randomInt } from 'node:crypto'
import { isOneMailAddress, isPassword, serviceUser as record } from '../../model/account'
import type { SignedInUser } from '../../model/account'
import { Refusal } from '../../model/refusal'
import type { AsyncHandler, Call } from '../call'
import { Limit } from '../limit'
import { ownedKind } from '../ownedKind'
import { codeFits, digestPassword, endTokens, issueToken, keepCode, matchesPassword, spendCode } from '../signIn'
import { name, sql } from '../store'
import { filesOf, removeFiles } from '../uploads'

interface SignIn {
  userId: number
  mail: string | null
  password: string | null
  unionId: string | null
  qqUnionId: string | null
}

const QUARTER = 15 * 60_000
const HOUR = 60 * 60_000
const limits = () => ({
  failedAccount: new Limit(10, QUARTER),
  failedAddress: new Limit(30, QUARTER),
  codeMinute: new Limit(1, 60_000 - 1000),
  codeDay: new Limit(10, 24 * HOUR),
  codeSender: new Limit(20, HOUR),
})
/** Each server counts for itself. */
const counters = new WeakMap<object, ReturnType<typeof limits>>()
function limitsOf({ house }: Call) {
  let found = counters.get(house)
  if (!found) counters.set(house, (found = limits()))
  return found
}

const mailOf = (value: unknown) => String(value ?? '').toLowerCase()
const byMail = (call: Call, mail: string) => call.store.one<SignIn>(sql`SELECT * FROM "signIn" WHERE "mail" = ${mail}`)

/** The reply to every sign-in: the only one that carries a token and the lock's PIN. */
function signedIn(call: Call, userId: number): SignedInUser {
  const me = { ...call, user: userId }
  const profile = serviceUser.rows(me)[0]!
  const { mail, unionId, qqUnionId } = call.store.one<SignIn>(sql`SELECT * FROM "signIn" WHERE "userId" = ${userId}`)!
  const accessToken = issueToken(call.store, userId, call.now)
  const { avatar, info, birth, sex, job, lockStatus, lockPassword } = profile
  return { id: userId, accessToken, name: profile.name, mail, avatar, unionId, qqUnionId, info, birth, sex, job, lockStatus, lockPassword }
}

/** A new account; its profile row carries the account's own id. */
export function createAccount(call: Pick<Call, 'house' | 'store' | 'user' | 'now'>, nickname: string): number {
  const id = serviceUser.insert(call as Call, { name: nickname })
  call.store.run(sql`UPDATE "serviceUser" SET "userId" = "id" WHERE "id" = ${id}`)
  call.store.run(sql`INSERT INTO "signIn" ("userId") VALUES (${id})`)
  return id
}

const loginMail: AsyncHandler = async (call) => {
  const mail = mailOf(call.input.mail)
  const { failedAccount, failedAddress } = limitsOf(call)
  if (failedAccount.reached(mail, call.now) || failedAddress.reached(call.address, call.now)) throw new Refusal('尝试次数过多，请稍后再试')
  // Counted before the password is looked at, so that many tries at once don't slip through.
  failedAccount.count(mail, call.now)
  failedAddress.count(call.address, call.now)
  const found = byMail(call, mail)
  if (!(await matchesPassword(String(call.input.password ?? ''), found?.password)) || !found) throw new Refusal('邮箱或密码错误')
  failedAccount.clear(mail)
  return call.store.transaction(() => signedIn(call, found.userId))
}

const getMailCode: AsyncHandler = async (call) => {
  const mail = mailOf(call.input.mail)
  if (!isOneMailAddress(mail)) throw new Refusal('邮箱格式不正确')
  const { codeMinute, codeDay, codeSender } = limitsOf(call)
  if (codeMinute.reached(mail, call.now)) throw new Refusal('验证码已发送，请稍后再试')
  if (codeDay.reached(mail, call.now) || codeSender.reached(call.address, call.now)) throw new Refusal('获取次数过多，请稍后再试')
  for (const [limit, key] of [
    [codeMinute, mail],
    [codeDay, mail],
    [codeSender, call.address],
  ] as const)
    limit.count(key, call.now)
  const code = String(randomInt(1_000_000)).padStart(6, '0')
  try {
    await call.house.mailer({
      to: mail,
      subject: 'Tessaly 验证码',
      text: `您的验证码是 ${code}，5分钟内有效。如非本人操作，请忽略本邮件。`,
    })
  } catch (error) {
    console.error('A mail could not be sent:', (error as { code?: string }).code ?? 'unknown reason')
    codeMinute.clear(mail)
    throw new Refusal('验证码发送失败，请稍后再试')
  }
  keepCode(call.store, mail, code, call.now)
}

/** Mail, code and new password of a registration or a reset, checked in this order. */
function checkedForm(call: Call) {
  const mail = mailOf(call.input.mail)
  const password = String(call.input.password ?? '')
  if (!codeFits(call.store, mail, String(call.input.code ?? ''), call.now)) throw new Refusal('验证码错误或已失效')
  if (!isPassword(password)) throw new Refusal('密码格式不正确')
  return { mail, password }
}

const registerUser: AsyncHandler = async (call) => {
  const { mail, password } = checkedForm(call)
  // Only the owner of the address gets this far, so only he learns it.
  if (byMail(call, mail)) throw new Refusal('该邮箱已注册')
  const digest = await digestPassword(password)
  call.store.transaction(() => {
    if (byMail(call, mail)) throw new Refusal('该邮箱已注册')
    const id = createAccount(call, mail.split('@')[0]!.slice(0, 12))
    call.store.run(sql`UPDATE "signIn" SET "mail" = ${mail}, "password" = ${digest} WHERE "userId" = ${id}`)
    spendCode(call.store, mail)
  })
}

const forgetPasswordMail: AsyncHandler = async (call) => {
  const { mail, password } = checkedForm(call)
  const found = byMail(call, mail)
  if (!found) throw new Refusal('验证码错误或已失效')
  const digest = await digestPassword(password)
  call.store.transaction(() => {
    call.store.run(sql`UPDATE "signIn" SET "password" = ${digest} WHERE "userId" = ${found.userId}`)
    endTokens(call.store, found.userId)
    spendCode(call.store, mail)
  })
  limitsOf(call).failedAccount.clear(mail)
}

/** The ids come from the provider, which is asked with the code or token that it gave the app. */
const loginWith =
  (provider: 'qq' | 'wx'): AsyncHandler =>
  async (call) => {
    const { openId, unionId } = await call.house.providers[provider](String(call.input.code ?? ''))
    const [open, union] = provider === 'qq' ? [sql`"qqOpenId"`, sql`"qqUnionId"`] : [sql`"openId"`, sql`"unionId"`]
    return call.store.transaction(() => {
      const found = call.store.one<SignIn>(sql`SELECT * FROM "signIn" WHERE ${open} = ${openId}`)
      if (found) return signedIn(call, found.userId)
      const id = createAccount(call, String(call.input.name ?? '').slice(0, 50))
      call.store.run(sql`UPDATE "signIn" SET ${open} = ${openId}, ${union} = ${unionId} WHERE "userId" = ${id}`)
      serviceUser.change({ ...call, user: id }, id, { avatar: call.input.avatar, sex: Number(call.input.sex) === 0 ? 0 : 1 })
      return signedIn(call, id)
    })
  }

/** All rows, files and tokens go with the account. */
const deleteAccount: AsyncHandler = async (call) => {
  const { house, store, user } = call
  if (call.id !== user) throw new Refusal('记录不存在')
  const files = filesOf(store, user)
  store.transaction(() => {
    for (const kind of house.kinds) kind.forget(store, user)
    for (const table of ['signIn', 'token', 'request', 'upload']) store.run(sql`DELETE FROM ${name(table)} WHERE "userId" = ${user}`)
  })
  await removeFiles(house.settings, files)
}

const serviceUser = ownedKind(record, {
  view: (rows, { store }) =>
    rows.map(({ lockPassword: _, ...profile }) => {
      const { mail, unionId, qqUnionId } = store.one<SignIn>(sql`SELECT * FROM "signIn" WHERE "userId" = ${profile.id}`)!
      return { ...profile, mail, unionId, qqUnionId }
    }),
  ends: {
    // An account comes into being by a registration alone.
    appUpdate: (call, kind) => kind.change(call, call.id || call.user, call.input),
  },
  awaited: {
    loginMail,
    getMailCode,
    registerUser,
    forgetPasswordMail,
    qqLogin: loginWith('qq'),
    wxLogin: loginWith('wx'),
    appDelete: deleteAccount,
  },
})

export default serviceUser
