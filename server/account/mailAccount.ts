import type { SignedInUser } from '../../model/account'
import { randomInt } from 'node:crypto'
import { isOneMailAddress, isPassword } from '../../model/account'
import { Refusal } from '../../model/refusal'
import { type SignIn, createAccount, signInOf, signedIn } from './account'
import type { AsyncHandler, Call } from '../call'
import { Limit } from './limit'
import { mailFaultOf } from './mailer'
import { NO_DIGEST, digestPassword, endTokens, inDigestQueue, isOlderDigest, matchesPassword } from './signIn'
import { inMemory } from '../inMemory'
import { sql } from '../store'

/* Accounts that sign in with a mail address and a password. A code that is mailed to the address proves who owns it. */

const MINUTE = 60_000
const QUARTER = 15 * MINUTE
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

/*
 * A whole school may use one address. The limit for a sender is high enough for a hundred people who sometimes mistype their
 * password.
 */
const passwordTries = new Limit([
  { most: 10, of: 'pair', within: QUARTER },
  { most: 100, of: 'sender', within: QUARTER },
  { most: 100, of: 'target', within: QUARTER },
])
const codeTries = new Limit([
  { most: 10, of: 'pair', within: DAY },
  { most: 200, of: 'sender', within: DAY },
  { most: 50, of: 'target', within: DAY },
])
const TOO_MANY_CODES = '获取次数过多，请稍后再试'
const codesAsked = new Limit([
  // The phone waits for a minute, too, and its clock may be a little ahead.
  { most: 1, of: 'pair', within: MINUTE - 1000, refusal: '验证码已发送，请稍后再试' },
  { most: 10, of: 'pair', within: DAY, refusal: TOO_MANY_CODES },
  { most: 200, of: 'sender', within: HOUR, refusal: TOO_MANY_CODES },
  { most: 50, of: 'target', within: DAY, refusal: TOO_MANY_CODES },
])

const mailOf = (value: unknown) => String(value ?? '').toLowerCase()
const byMail = (call: Call, mail: string) => call.store.one<SignIn>(sql`SELECT * FROM "signIn" WHERE "mail" = ${mail}`)

export const loginMail: AsyncHandler<SignedInUser> = (call) =>
  inDigestQueue(call.address, async () => {
    const mail = mailOf(call.input.mail)
    // This is counted before the password is checked, so that many attempts at once can't slip through.
    passwordTries.count(call, mail)
    const password = String(call.input.password ?? '')
    const found = byMail(call, mail)
    const stored = found?.password || NO_DIGEST
    const matches = await matchesPassword(call.store, password, stored)
    const renewed = matches && isOlderDigest(stored) ? await digestPassword(password) : stored
    // The password may have been reset while it was being compared.
    if (!matches || !found || byMail(call, mail)?.password !== stored) throw new Refusal('邮箱或密码错误')
    passwordTries.clear(call, mail)
    return call.store.transaction(() => {
      if (renewed !== stored) call.store.run(sql`UPDATE "signIn" SET "password" = ${renewed} WHERE "userId" = ${found.userId}`)
      return signedIn(call, found.userId)
    })
  })

const CODE_MS = 5 * MINUTE
/** The last code for each mail address. If the server restarts, users only have to ask for another mail. */
const mailed = inMemory(() => new Map<string, { code: string; at: number }>())
const works = ({ now }: Call, { at }: { at: number }) => Math.abs(now.getTime() - at) <= CODE_MS

export const getMailCode: AsyncHandler = async (call) => {
  const mail = mailOf(call.input.mail)
  if (!isOneMailAddress(mail)) throw new Refusal('邮箱格式不正确')
  const counted = codesAsked.count(call, mail)

  const { house } = call
  const codes = mailed(call)
  for (const [other, sent] of codes) if (!works(call, sent)) codes.delete(other)
  // As long as a code is valid, the same one is mailed again. So nobody can make another person's code invalid.
  const sent = codes.get(mail) ?? { code: String(randomInt(1_000_000)).padStart(6, '0'), at: call.now.getTime() }
  codes.set(mail, sent)
  const text = `你的验证码是 ${sent.code}，5分钟内有效。如非本人操作，请忽略本邮件。`
  const sending = house.mailer({ to: mail, subject: 'Tessaly 验证码', text }).then(
    () => {
      // A slow mail server may only have accepted it now, so its five minutes start here.
      sent.at = house.clock().getTime()
      codes.set(mail, sent)
    },
    (error) => {
      // No mail was sent, so the attempt isn't counted for the address. It is still counted for the sender, because wrong
      // addresses must not reveal who has an account.
      if (error instanceof Refusal) {
        counted.target = ''
        throw error
      }
      codesAsked.uncount(call, counted)
      console.error(mailFaultOf(error))
      throw new Refusal('验证码发送失败，请稍后再试')
    },
  )
  await soon(sending, house.settings.mailTimeout)
}

/** Some mail servers make strangers wait for minutes. The mail is then on its way, and its code will be valid when it arrives. */
async function soon(sending: Promise<void>, ms: number) {
  let timer: ReturnType<typeof setTimeout>
  const late = new Promise<never>((_, fail) => {
    timer = setTimeout(() => fail(new Refusal('邮件服务器响应较慢，验证码可能稍后送达')), ms)
  })
  await Promise.race([sending, late]).finally(() => clearTimeout(timer))
}

/** Only somebody who can read the address's mails knows the code. It works once, unless `check` refuses its use. */
export function takeCode(call: Call, mail: string, code: unknown, check = () => {}) {
  const wrong = new Refusal('验证码错误或已失效')
  const sent = mailed(call).get(mail)
  if (!sent || !works(call, sent)) throw wrong
  codeTries.count(call, mail)
  if (sent.code !== String(code)) throw wrong
  codeTries.clear(call, mail)
  check()
  mailed(call).delete(mail)
}

/**
 * Registering, resetting and binding set a password, and need the code that was mailed to the address. `check` is cheap, so it
 * runs before the expensive digest. It runs again afterwards, because other requests were served in the meantime.
 */
const setsPassword =
  <T>(
    check: (call: Call, mail: string) => T,
    keep: (call: Call, mail: string, digest: string, checked: T) => void,
    prove?: AsyncHandler,
  ): AsyncHandler =>
  async (call) => {
    const mail = mailOf(call.input.mail)
    const password = String(call.input.password ?? '')
    if (!isPassword(password)) throw new Refusal('密码格式不正确')
    takeCode(call, mail, call.input.code, () => void check(call, mail))
    await prove?.(call)
    const digest = await inDigestQueue(call.address, () => digestPassword(password))
    call.store.transaction(() => keep(call, mail, digest, check(call, mail)))
  }

export const registerUser = setsPassword(
  (call, mail) => {
    // Only the owner of the address gets this far, so nobody else finds out.
    if (byMail(call, mail)) throw new Refusal('该邮箱已注册')
  },
  (call, mail, digest) => {
    const id = createAccount(call, mail.split('@')[0]!.slice(0, 12))
    call.store.run(sql`UPDATE "signIn" SET "mail" = ${mail}, "password" = ${digest} WHERE "userId" = ${id}`)
  },
)

export const forgetPasswordMail = setsPassword(
  (call, mail) => {
    const found = byMail(call, mail)
    if (!found) throw new Refusal('该邮箱还没有注册')
    return found
  },
  (call, mail, digest, { userId }) => {
    call.store.run(sql`UPDATE "signIn" SET "password" = ${digest} WHERE "userId" = ${userId}`)
    endTokens(call.store, userId)
    passwordTries.clear(call, mail)
  },
)

/** `prove` checks that the sender owns the account, if it has other ways to sign in. */
export const bindMail = (prove: AsyncHandler) =>
  setsPassword(
    (call, mail) => {
      const owner = byMail(call, mail)
      if (owner && owner.userId !== call.user) throw new Refusal('该邮箱已绑定其他账号')
      if ((signInOf(call, call.user).mail ?? mail) !== mail) throw new Refusal('请先解绑原来的邮箱')
    },
    (call, mail, digest) => {
      call.store.run(sql`UPDATE "signIn" SET "mail" = ${mail}, "password" = ${digest} WHERE "userId" = ${call.user}`)
      endTokens(call.store, call.user, call.token)
    },
    async (call) => {
      if (!signInOf(call, call.user).mail) await prove(call)
    },
  )
