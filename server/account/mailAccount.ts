import type { SignedInUser } from '../../model/account'
import { randomInt } from 'node:crypto'
import { isOneMailAddress, isPassword } from '../../model/account'
import { Refusal } from '../../model/refusal'
import { type SignIn, createAccount, signInOf, signedIn } from './account'
import type { AsyncHandler, Call } from '../call'
import { Limit } from './limit'
import { mailFaultOf } from './mailer'
import { codeFits, digestPassword, endTokens, keepCode, matchesPassword, spendCode } from './signIn'
import { sql } from '../store'

/* Accounts that sign in with a mail address and a password. A code mailed to the address proves whose it is. */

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

export const loginMail: AsyncHandler<SignedInUser> = async (call) => {
  const mail = mailOf(call.input.mail)
  const { failedAccount, failedAddress } = limitsOf(call)
  if (failedAccount.reached(mail, call.now) || failedAddress.reached(call.address, call.now)) throw new Refusal('尝试次数过多，请稍后再试')
  // Counted before the password is looked at, so that many tries at once don't slip through.
  failedAccount.count(mail, call.now)
  failedAddress.count(call.address, call.now)
  const found = byMail(call, mail)
  const matches = await matchesPassword(String(call.input.password ?? ''), found?.password)
  // The password may have been reset while it was compared.
  if (!matches || !found || byMail(call, mail)?.password !== found.password) throw new Refusal('邮箱或密码错误')
  failedAccount.clear(mail)
  failedAddress.uncount(call.address, call.now)
  return call.store.transaction(() => signedIn(call, found.userId))
}

export const getMailCode: AsyncHandler = async (call) => {
  const mail = mailOf(call.input.mail)
  if (!isOneMailAddress(mail)) throw new Refusal('邮箱格式不正确')
  const { codeMinute, codeDay, codeSender } = limitsOf(call)
  if (codeMinute.reached(mail, call.now)) throw new Refusal('验证码已发送，请稍后再试')
  if (codeDay.reached(mail, call.now) || codeSender.reached(call.address, call.now)) throw new Refusal('获取次数过多，请稍后再试')
  const counted = [
    [codeMinute, mail],
    [codeDay, mail],
    [codeSender, call.address],
  ] as const
  for (const [limit, key] of counted) limit.count(key, call.now)

  const { house, store } = call
  const code = String(randomInt(1_000_000)).padStart(6, '0')
  const text = `您的验证码是 ${code}，5分钟内有效。如非本人操作，请忽略本邮件。`
  const sending = house.mailer({ to: mail, subject: 'Tessaly 验证码', text }).then(
    () => keepCode(store, mail, code, house.clock()),
    (error) => {
      // No mail went out, so none is counted. Only wrong addresses are: nobody is to find out by them who exists.
      for (const [limit, key] of error instanceof Refusal ? counted.slice(0, 1) : counted) limit.uncount(key, call.now)
      if (error instanceof Refusal) throw error
      console.error(mailFaultOf(error))
      throw new Refusal('验证码发送失败，请稍后再试')
    },
  )
  await soon(sending, house.settings.mailTimeout)
}

/** Some mail servers let strangers wait for minutes. The mail is under way then, and its code works when it comes. */
async function soon(sending: Promise<void>, ms: number) {
  let timer: ReturnType<typeof setTimeout>
  const late = new Promise<never>((_, fail) => {
    timer = setTimeout(() => fail(new Refusal('邮件服务器响应较慢，验证码可能稍后送达')), ms)
  })
  await Promise.race([sending, late]).finally(() => clearTimeout(timer))
}

/** Mail, code and new password of a registration, a reset or a binding, checked in this order. */
function checkedForm(call: Call) {
  const mail = mailOf(call.input.mail)
  const password = String(call.input.password ?? '')
  if (!codeFits(call.store, mail, String(call.input.code ?? ''), call.now)) throw new Refusal('验证码错误或已失效')
  if (!isPassword(password)) throw new Refusal('密码格式不正确')
  return { mail, password }
}

export const registerUser: AsyncHandler = async (call) => {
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

export const forgetPasswordMail: AsyncHandler = async (call) => {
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

export const bindMail: AsyncHandler = async (call) => {
  const { mail, password } = checkedForm(call)
  const digest = await digestPassword(password)
  call.store.transaction(() => {
    const owner = byMail(call, mail)
    if (owner && owner.userId !== call.user) throw new Refusal('该邮箱已绑定其他账号')
    // A token alone must not be enough to take an account over.
    if ((signInOf(call, call.user).mail ?? mail) !== mail) throw new Refusal('请先解绑原来的邮箱')
    call.store.run(sql`UPDATE "signIn" SET "mail" = ${mail}, "password" = ${digest} WHERE "userId" = ${call.user}`)
    endTokens(call.store, call.user, call.token)
    spendCode(call.store, mail)
  })
}
