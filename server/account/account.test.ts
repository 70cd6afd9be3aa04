/*
 * Tests accounts over HTTP with a focus on timing and on who is asking: limits on codes and
 * passwords, parallel requests, linked ways to sign in, quotas and complete deletion. Each test
 * gets its own house, whose clock, mails, settings and store it may change or read directly.
 * `t.call` sends ordinary requests, while `fromElsewhere` serves the same house through a second
 * app, so that a test can choose the sender's address. Some tests replace functions or values of
 * `signIn` to count digests or to hold a sign-in at a chosen moment.
 */
import { scryptSync } from 'node:crypto'
import { existsSync, readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { addDays } from '../../model/day'
import { buildApp } from '../app'
import { type Operation, type OperationName, operationPath, operations } from '../../model/operations'
import { openHouse } from '../openHouse'
import * as signIn from './signIn'
import { name, sql } from '../store'
import { type TestHouse, openTestHouse } from '../testHouse'

let t: TestHouse
beforeEach(async () => void (t = await openTestHouse()))
afterEach(() => t.close())

const mail = 'li.ming+a@example.cn'
const lastCode = () => /\d{6}/.exec(t.mails.at(-1)!.text)![0]
async function register(password = 'abc123') {
  await t.call('getMailCode', { mail })
  return t.call('registerUser', { mail, password, code: lastCode() })
}
/** Calls the same server from other network addresses. */
async function fromElsewhere() {
  // Both apps work on one store and one clock; only the copied settings differ, so that
  // `x-forwarded-for` decides the address.
  const app = await buildApp({ ...t.house, settings: { ...t.house.settings, trustProxy: true } })
  return async (addresses: string, name: OperationName, data: object) => {
    const operation: Operation = operations[name]
    const [url, headers] = [`/prod-api/${operationPath(operation)}`, { 'x-forwarded-for': addresses }]
    const sent = operation.verb === 'GET' ? { query: data as Record<string, string> } : { payload: data }
    return (await app.inject({ method: operation.verb, url, headers, ...sent })).json().msg as string
  }
}
const PNG = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==', 'base64')
/**
 * The declared type and the file name are always the same, whatever `bytes` holds, so the server
 * can't rely on them. The doubled slash in the default path has to work too.
 */
function upload(bytes: Buffer, token: string, url = '/prod-api//common/upload/') {
  const payload = Buffer.concat([
    Buffer.from('--x\r\ncontent-disposition: form-data; name="apiType"\r\n\r\nthis,ali\r\n'),
    Buffer.from('--x\r\ncontent-disposition: form-data; name="file"; filename="../../evil.html"\r\ncontent-type: image/png\r\n\r\n'),
    bytes,
    Buffer.from('\r\n--x--\r\n'),
  ])
  return t.app.inject({ method: 'POST', url, payload, headers: { 'content-type': 'multipart/form-data; boundary=x', token } })
}

test('a user registers with the mailed code, signs in and resets the password', async () => {
  expect(await register()).toMatchObject({ code: 200 })
  expect(await t.call('loginMail', { mail, password: 'wrong1' })).toMatchObject({ code: 500, msg: '邮箱或密码错误' })
  expect(await t.call('loginMail', { mail: 'nobody@example.cn', password: 'abc123' })).toMatchObject({ code: 500, msg: '邮箱或密码错误' })
  const { data: user } = await t.call('loginMail', { mail: mail.toUpperCase(), password: 'abc123' })
  expect(user).toMatchObject({ mail, name: 'li.ming+a', lockStatus: 0, lockPassword: '', unionId: null })
  const { data: profile } = await t.call('detailUser', {}, { token: user.accessToken, id: user.id })
  expect(profile).toMatchObject({ name: 'li.ming+a', mail })
  expect(profile).not.toHaveProperty('lockPassword')

  // Only a sign-in returns the PIN of the app lock.
  for (const lockPassword of ['123', 'abcd'])
    expect(await t.call('updateUser', { lockPassword }, { token: user.accessToken })).toMatchObject({ code: 500 })
  await t.call('updateUser', { lockStatus: 1, lockPassword: '2468' }, { token: user.accessToken })
  expect((await t.call('loginMail', { mail, password: 'abc123' })).data).toMatchObject({ lockStatus: 1, lockPassword: '2468' })

  t.at('2026-03-14 10:00:00')
  await t.call('getMailCode', { mail })
  expect(await t.call('forgetPasswordMail', { mail, password: 'new456', code: lastCode() })).toMatchObject({ code: 200 })
  expect(await t.call('listLink', {}, { token: user.accessToken })).toMatchObject({ code: 300 })
  expect(await t.call('loginMail', { mail, password: 'abc123' })).toMatchObject({ code: 500 })
  expect(await t.call('loginMail', { mail, password: 'new456' })).toMatchObject({ code: 200 })
})

test("a code works once, for five minutes and a few attempts, and doesn't reveal who has an account", async () => {
  const send = (code: string, password = 'abc123') => t.call('registerUser', { mail, password, code })
  await t.call('getMailCode', { mail })
  const code = lastCode()
  expect(await t.call('getMailCode', { mail })).toMatchObject({ code: 500, msg: '验证码已发送，请稍后再试' })
  expect(await send(code, '123456')).toMatchObject({ msg: '密码格式不正确' })
  const reset = (code: string) => t.call('forgetPasswordMail', { mail, password: 'abc123', code })
  expect(await reset('')).toMatchObject({ msg: '验证码错误或已失效' })
  // Only the right code reveals that the address has no account. This refusal doesn't use up the
  // code either, as the next line registers with it.
  expect(await reset(code)).toMatchObject({ msg: '该邮箱还没有注册' })
  expect(await send(code)).toMatchObject({ code: 200 })
  expect(await send(code)).toMatchObject({ msg: '验证码错误或已失效' })

  t.at('2026-03-14 09:40:00')
  await t.call('getMailCode', { mail })
  expect(await send(lastCode())).toMatchObject({ msg: '该邮箱已注册' })
  t.at('2026-03-14 09:45:01')
  expect(await send(lastCode())).toMatchObject({ msg: '验证码错误或已失效' })

  await t.call('getMailCode', { mail })
  const wrong = lastCode() === '000000' ? '111111' : '000000'
  // Each of the ten failures gets the usual reply. The eleventh attempt is refused even with the
  // right code.
  for (let i = 0; i < 10; i++) expect(await send(wrong)).toMatchObject({ msg: '验证码错误或已失效' })
  expect(await send(lastCode())).toMatchObject({ msg: '尝试次数过多，请稍后再试' })
  for (const bad of ['a@b.cn,c@d.cn', 'a@b.cn\nbcc:c@d.cn', 'a b@c.cn'])
    expect(await t.call('getMailCode', { mail: bad })).toMatchObject({ code: 500, msg: '邮箱格式不正确' })
})

test('after many wrong passwords, the sign-in is blocked for a while', async () => {
  await register()
  for (let i = 0; i < 10; i++) await t.call('loginMail', { mail, password: 'wrong1' })
  expect(await t.call('loginMail', { mail, password: 'abc123' })).toMatchObject({ msg: '尝试次数过多，请稍后再试' })
  t.at('2026-03-14 09:46:00')
  expect(await t.call('loginMail', { mail, password: 'abc123' })).toMatchObject({ code: 200 })
})

test("a stranger who knows the mail address can't lock out its owner", async () => {
  const send = await fromElsewhere()
  const [home, stranger] = ['203.0.113.7', '198.51.100.9']
  expect(await send(stranger, 'getMailCode', { mail })).toBe('操作成功')
  // The pause between two codes is kept per sender: the owner gets one although the stranger has
  // just asked for the same address.
  expect(await send(home, 'getMailCode', { mail })).toBe('操作成功')
  const code = lastCode()
  const wrong = code === '000000' ? '111111' : '000000'
  // Twelve are more than the ten that a sender has, so these use up the stranger's attempts but
  // not the owner's.
  for (let i = 0; i < 12; i++) await send(stranger, 'registerUser', { mail, password: 'abc123', code: wrong })
  // New codes for the stranger must not replace the owner's, which is still used at 09:33.
  for (let minute = 31; minute < 34; minute++) {
    t.at(`2026-03-14 09:${minute}:00`)
    expect(await send(stranger, 'getMailCode', { mail })).toBe('操作成功')
  }
  expect(await send(home, 'registerUser', { mail, password: 'abc123', code })).toBe('操作成功')

  for (let i = 0; i < 12; i++) await send(stranger, 'loginMail', { mail, password: 'wrong1' })
  expect(await send(stranger, 'loginMail', { mail, password: 'abc123' })).toBe('尝试次数过多，请稍后再试')
  expect(await send(home, 'loginMail', { mail, password: 'abc123' })).toBe('操作成功')
  // Many strangers together can't guess forever either.
  for (let i = 0; i < 100; i++) await send(`198.51.${i}.1`, 'loginMail', { mail, password: 'wrong1' })
  // The loop fails once from each of a hundred senders, whose third number runs from 0 to 99. This
  // sender is new, so it is refused for the failures that the account has gathered from all of
  // them.
  expect(await send('198.51.100.2', 'loginMail', { mail, password: 'wrong1' })).toBe('尝试次数过多，请稍后再试')
})

test('a code only allows one expensive digest, and none if the request fails for another reason', async () => {
  const digest = vi.spyOn(signIn, 'digestPassword')
  const { token } = t.account()
  await t.call('getMailCode', { mail })
  const send = (name: 'bindMail' | 'registerUser') => t.call(name, { mail, password: 'abc123', code: lastCode() }, { token })
  // `t.account()` already has a mail address, so this fails before any digest and leaves the code
  // usable.
  expect(await send('bindMail')).toMatchObject({ msg: '请先解绑原来的邮箱' })
  expect(digest).not.toHaveBeenCalled()
  // All three carry the same code. The two that lose must be refused before they compute a digest,
  // so the code has to be claimed before that slow step.
  const replies = await Promise.all([1, 2, 3].map(() => send('registerUser')))
  expect(replies.filter(({ code }) => code === 200)).toHaveLength(1)
  expect(digest).toHaveBeenCalledTimes(1)
})

test('a password with an older digest still works, and every refusal takes the same amount of work', async () => {
  await register()
  const salt = Buffer.alloc(16, 7)
  const key = scryptSync('older1', salt, 32, { ...signIn.digestCost, r: 8, p: 1 })
  const older = [salt, key].map((part) => part.toString('base64')).join(':')
  const { id } = t.account()
  t.house.store.run(sql`UPDATE "signIn" SET "password" = ${older}, "mail" = 'older@example.cn' WHERE "userId" = ${id}`)

  let count = 0
  // Read before the getter exists, which would otherwise call itself.
  const { N } = signIn.digestCost
  // Each scrypt run is expected to read `N` once, so the reads count the runs. `configurable` lets
  // the hook below put the plain value back, which later tests in this process need.
  Object.defineProperty(signIn.digestCost, 'N', { get: () => (count++, N), configurable: true })
  onTestFinished(() => void Object.defineProperty(signIn.digestCost, 'N', { value: N, writable: true }))
  async function digests(mail: string, password: string, code: number) {
    count = 0
    expect((await t.call('loginMail', { mail, password })).code).toBe(code)
    return count
  }
  // One after the other, since the three share `count`.
  const refusals = async () => [
    await digests(mail, 'x', 500),
    await digests('older@example.cn', 'x', 500),
    await digests('nobody@a.cn', 'x', 500),
  ]
  // While an older digest is stored, a refusal costs two runs for the current digest, the older
  // one and the unknown address alike. Otherwise the time would tell them apart.
  expect(await refusals()).toEqual([2, 2, 2])
  // The first success renews the older digest and costs two runs, the second only one. With no
  // older digest left, refusals drop to one run as well.
  expect([await digests('older@example.cn', 'older1', 200), await digests('older@example.cn', 'older1', 200)]).toEqual([2, 1])
  expect(await refusals()).toEqual([1, 1, 1])
})

test('many sign-ins at once only delay their own sender', async () => {
  await register()
  const send = await fromElsewhere()
  const login = (from: string) => send(from, 'loginMail', { mail, password: 'abc123' })
  // No password is compared to its end before the other sender's turn has come.
  const finish: (() => void)[] = []
  // Each comparison hangs until its entry in `finish` is called. The entries are in the order in
  // which the comparisons began.
  const matches = vi.spyOn(signIn, 'matchesPassword').mockImplementation(() => new Promise((done) => finish.push(() => done(true))))
  onTestFinished(() => matches.mockRestore())
  const many = Array.from({ length: 9 }, () => login('198.51.100.9'))
  const begun = (count: number) => expect.poll(() => finish.length, { timeout: 60_000 }).toBe(count)
  // Of the nine sign-ins from one sender, two are compared at once and seven wait.
  await begun(2)
  const other = login('203.0.113.7')
  await begun(3)
  // Index 2 is the other sender's, which started ahead of the seven. The first two stay
  // unfinished, so its reply can't have waited for them.
  finish[2]!()
  expect(await other).toBe('操作成功')
  // Waiting comparisons only add their entry once an earlier one ends, so a single pass wouldn't
  // reach them. Ending one twice does nothing, as a promise settles once.
  const rest = setInterval(() => finish.forEach((end) => end()))
  expect(await Promise.all(many)).toEqual(Array(9).fill('操作成功'))
  clearInterval(rest)
})

test("only failures count against an address, and a sender behind a proxy can't fake one", async () => {
  await register()
  const send = await fromElsewhere()
  const tryFrom = (addresses: string, mail: string) => send(addresses, 'loginMail', { mail, password: 'abc123' })
  for (let i = 0; i < 100; i++) {
    // Ten successes are mixed in and must neither count as failures nor clear the count. Each
    // guess names another mail address, so the limit per account stays out of it.
    if (i % 10 === 0) expect(await tryFrom('203.0.113.7', mail)).toBe('操作成功')
    // A proxy appends the address it sees, so the last entry counts and the first, which the
    // sender can invent, changes nothing.
    expect(await tryFrom(`10.0.0.${i}, 203.0.113.7`, `guess${i}@example.cn`)).toBe('邮箱或密码错误')
  }
  expect(await tryFrom('10.0.1.1, 203.0.113.7', mail)).toBe('尝试次数过多，请稍后再试')
  expect(await tryFrom('203.0.113.8', mail)).toBe('操作成功')
  // IPv6 doesn't help an attacker, although each internet connection has a whole network of addresses.
  for (let i = 0; i < 100; i++) await tryFrom(`2001:db8:0:1${(i % 90) + 10}::${i}`, `guess${i}@example.cn`)
  // The loop's fourth group runs from 110 to 199. In this address, `::` stands for one group of
  // zeros, so its fourth group is 100. It shares the first 56 bits with the loop's addresses and
  // is blocked with them. The next one has 200 there and isn't.
  expect(await tryFrom('2001:db8::100:0:0:0:1', mail)).toBe('尝试次数过多，请稍后再试')
  expect(await tryFrom('2001:db8:0:200::1', mail)).toBe('操作成功')
})

test('a reset also ends sign-ins that are still running', async () => {
  await register()
  const { accessToken: token } = (await t.call('loginMail', { mail, password: 'abc123' })).data
  const { data: code } = await t.call('appQrCode')
  // The code is approved here, but its result is only fetched after the reset.
  expect(await t.call('appQrCodeLogin', { uuid: code.uuid }, { token })).toMatchObject({ code: 200 })
  t.at('2026-03-14 09:31:00')
  await t.call('getMailCode', { mail })
  // Resets the password in the middle of the sign-in's comparison and then reports a match, as if
  // the old password had been compared just before.
  vi.spyOn(signIn, 'matchesPassword').mockImplementationOnce(async () => {
    expect(await t.call('forgetPasswordMail', { mail, password: 'new456', code: lastCode() })).toMatchObject({ code: 200 })
    return true
  })
  // The match came from the old password, so the sign-in has to look again after the comparison
  // and before it issues a token.
  expect(await t.call('loginMail', { mail, password: 'abc123' })).toMatchObject({ msg: '邮箱或密码错误' })
  expect(await t.call('appQrCodeResult', code)).toMatchObject({ msg: '二维码已失效，请刷新后重试' })
})

/** Each proof belongs to a different person. */
const vouch = async (proof: string) => ({ openId: `open-${proof}`, unionId: `union-${proof}` })
/**
 * Replaces the house, so accounts and tokens from before the call are gone. Both providers share
 * `vouch`, so `ming` gives `union-ming` with either.
 */
async function withProviders() {
  await t.close()
  t = await openTestHouse({ providers: { wx: vouch, qq: vouch } })
}

test('an id in the request never signs anybody in', async () => {
  expect(await t.call('wxLogin', { openId: 'known', unionId: 'known' })).toMatchObject({ code: 500, msg: '微信登录未开通' })
  await withProviders()
  const { data: first } = await t.call('wxLogin', { code: 'ming', openId: 'open-other', name: '小明', sex: 1, avatar: 'http://a/b.png' })
  expect(first).toMatchObject({ name: '小明', sex: 1, unionId: 'union-ming', mail: null })
  expect((await t.call('wxLogin', { code: 'ming' })).data.id).toBe(first.id)
  // `open-ming` belongs to the first account, but the proof says `open-other`, and only the proof
  // counts.
  expect((await t.call('wxLogin', { code: 'other', openId: 'open-ming' })).data.id).not.toBe(first.id)
})

test('a mail address can only be added with the code that was sent to it, and only to one account', async () => {
  await withProviders()
  const { data: user } = await t.call('wxLogin', { code: 'ming', name: '小明' })
  // By default, `by: 2` with the proof `ming` confirms the wx sign-in that the account already
  // has; `data` replaces single values.
  const bind = (data: object, token = user.accessToken) =>
    t.call('bindMail', { mail, password: 'abc123', by: 2, proof: 'ming', ...data }, { token })
  expect(await bind({})).toMatchObject({ code: 500, msg: '验证码错误或已失效' })
  await t.call('getMailCode', { mail })
  // The code is tied to the address it was sent to. This attempt and the next don't use it up, as
  // it links the address afterwards.
  expect(await bind({ code: lastCode(), mail: 'another@example.cn' })).toMatchObject({ code: 500, msg: '验证码错误或已失效' })
  expect(await bind({ code: lastCode(), password: '123456' })).toMatchObject({ code: 500, msg: '密码格式不正确' })
  const tablet = signIn.issueToken(t.house.store, user.id, t.house.clock())
  expect(await bind({ code: lastCode() })).toMatchObject({ code: 200 })
  expect((await t.call('loginMail', { mail, password: 'abc123' })).data.id).toBe(user.id)
  // A new password ends all other sign-ins, since they may be based on the old one.
  expect(await t.call('listLink', {}, { token: tablet })).toMatchObject({ code: 300 })

  t.at('2026-03-14 10:00:00')
  await t.call('getMailCode', { mail })
  expect(await bind({ code: lastCode() }, t.account().token)).toMatchObject({ code: 500, msg: '该邮箱已绑定其他账号' })
  await t.call('getMailCode', { mail: 'new@example.cn' })
  expect(await bind({ code: lastCode(), mail: 'new@example.cn' })).toMatchObject({ code: 500, msg: '请先解绑原来的邮箱' })
})

test("only the owner can add or remove ways to sign in, and the last one can't be removed", async () => {
  await withProviders()
  const { token, id } = t.account()
  const detail = async () => (await t.call('detailUser', {}, { token, id })).data
  const bind = (name: 'bindWx' | 'bindQq', code: string, by?: number, proof?: string) => t.call(name, { code, by, proof }, { token })
  // `type` is the way to remove and `by` the one that proves the owner: 1 is mail, 2 wx and 3 qq.
  // Without `by`, a way vouches for its own removal.
  const unbind = (type: number, by = type, proof = '') => t.call('appUnBindAccount', { type, by, proof }, { token })
  // `minute` needs two digits to give a valid time. The calls use 10 and 12, far enough apart for
  // a second code.
  const mailed = async (minute: number) => {
    t.at(`2026-03-14 10:${minute}:00`)
    await t.call('getMailCode', { mail: `user${id}@example.cn` })
    return lastCode()
  }
  const { data: other } = await t.call('wxLogin', { code: 'other' })
  expect(await unbind(1)).toMatchObject({ code: 500, msg: '至少需要保留一种登录方式' })

  // Somebody who only has the token can't add a way to sign in …
  expect(await bind('bindWx', 'thief')).toMatchObject({ msg: '请先用已绑定的登录方式验证' })
  expect(await bind('bindWx', 'thief', 2, 'thief')).toMatchObject({ msg: '请先用已绑定的登录方式验证' })
  expect(await bind('bindWx', 'thief', 1, 'thief')).toMatchObject({ msg: '验证码错误或已失效' })
  expect(await bind('bindWx', 'other', 1, await mailed(10))).toMatchObject({ code: 500, msg: '该微信已绑定其他账号' })
  expect(await bind('bindWx', 'ming', 1, await mailed(12))).toMatchObject({ code: 200 })
  expect(await bind('bindWx', 'third', 2, 'ming')).toMatchObject({ code: 500, msg: '请先解绑原来的微信' })
  expect(await bind('bindQq', 'thief', 2, 'thief')).toMatchObject({ msg: '请使用已绑定的微信确认' })
  expect(await bind('bindQq', 'ming', 2, 'ming')).toMatchObject({ code: 200 })
  expect(await detail()).toMatchObject({ unionId: 'union-ming', qqUnionId: 'union-ming', mail: expect.any(String) })
  expect((await t.call('qqLogin', { code: 'ming' })).data.id).toBe(id)

  // … or remove one.
  expect(await unbind(1)).toMatchObject({ msg: '验证码错误或已失效' })
  expect(await unbind(1, 2, 'other')).toMatchObject({ msg: '请使用已绑定的微信确认' })
  // Both removals may succeed because qq remains. Each brings its own proof: qq for the mail
  // address, wx for itself.
  const both = await Promise.all([unbind(1, 3, 'ming'), unbind(2, 2, 'ming')])
  expect(both).toMatchObject([{ code: 200 }, { code: 200 }])
  expect(await unbind(3, 3, 'ming')).toMatchObject({ msg: '至少需要保留一种登录方式' })
  expect(await detail()).toMatchObject({ unionId: null, qqUnionId: 'union-ming', mail: null })
  expect((await t.call('wxLogin', { code: 'ming' })).data.id).not.toBe(id)
  expect((await t.call('wxLogin', { code: 'other' })).data.id).toBe(other.id)
})

test('a sign-out only ends the sign-in of that device', async () => {
  const { token, id } = t.account()
  const tablet = signIn.issueToken(t.house.store, id, t.house.clock())
  expect(await t.call('signOut', {}, { token })).toMatchObject({ code: 200 })
  expect(await t.call('listLink', {}, { token })).toMatchObject({ code: 300 })
  expect(await t.call('listLink', {}, { token: tablet })).toMatchObject({ code: 200 })
})

test('a sign-in expires after half a year without use', async () => {
  const { token, id } = t.account()
  const idle = signIn.issueToken(t.house.store, id, t.house.clock())
  const isSignedIn = async (token: string) => (await t.call('listLink', {}, { token })).code === 200
  // Daily use has to extend the sign-in: after 181 days, this one still works and the idle one
  // doesn't.
  for (let day = 1; day <= 181; day++) {
    t.at(`${addDays('2026-03-14', day)} 09:30:00`)
    expect(await isSignedIn(token)).toBe(true)
  }
  expect(await isSignedIn(idle)).toBe(false)
})

// The clock jumps ahead by two days or by more than the half year that a sign-in lasts, or back by
// about 55 years. Whatever is written in that moment carries the wrong time.
test.each([2, 200, 400, -20_000])('a clock that is wrong by %i days for a moment causes no lasting damage', async (days) => {
  const { token } = t.account()
  const save = () => t.call('updateLink', { url: 'a.cn' }, { token, headers: { requestid: 'once' } })
  const { data: id } = await save()
  t.at(`${addDays('2026-03-14', days)} 09:30:00`)
  // The token still works although 200 or 400 days seem to have passed, and the repeated
  // `requestid` returns the first id instead of saving twice.
  expect(await save()).toMatchObject({ data: id })
  await t.call('updateLink', { url: 'b.cn' }, { token, headers: { requestid: 'then' } })
  await t.call('getMailCode', { mail })
  const code = lastCode()
  // Ten failures would block further attempts if they were still counted after the clock is right
  // again.
  for (let i = 0; i < 10; i++) await t.call('loginMail', { mail: 'user1@example.cn', password: 'wrong1' })

  t.at('2026-03-14 09:31:00')
  expect(await save()).toMatchObject({ data: id })
  expect(await t.call('loginMail', { mail: 'user1@example.cn', password: 'wrong1' })).toMatchObject({ msg: '邮箱或密码错误' })
  expect(await t.call('registerUser', { mail, password: 'abc123', code })).toMatchObject({ msg: '验证码错误或已失效' })
  // The request with the wrong time must not hold back a new code, though its own code is void.
  expect(await t.call('getMailCode', { mail })).toMatchObject({ code: 200 })
})

test('only real pictures from signed-in users are stored, under names that the server chooses', async () => {
  const { token } = t.account()
  expect((await upload(PNG, '')).json()).toMatchObject({ code: 300 })
  expect((await upload(Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" width="1" height="1"/>'), token)).json()).toMatchObject({
    msg: '只能上传图片',
  })
  expect((await upload(Buffer.from('<script>alert(1)</script>'), token)).json()).toMatchObject({ msg: '只能上传图片' })
  expect((await upload(Buffer.concat([PNG, Buffer.alloc(16 * 1024 * 1024)]), token)).json()).toMatchObject({ code: 500, msg: '内容过大' })
  const { fileName } = (await upload(PNG, token)).json()
  expect(fileName).toMatch(/^\/profile\/upload\/2026\/03\/14\/[\da-f]{32}\.png$/)
  const picture = await t.app.inject(`/prod-api/${fileName}`)
  expect(picture.rawPayload).toEqual(PNG)
  expect(picture.headers).toMatchObject({ 'content-type': 'image/png', 'x-content-type-options': 'nosniff' })
})

test("pictures that are sent at the same time can't exceed the quota together", async () => {
  const { token } = t.account()
  const picture = Buffer.concat([PNG, Buffer.alloc(100_000)])
  // Two pictures of a little over 100,000 bytes fit, a third would need more than 300,000.
  t.house.settings.uploadQuota = 250_000
  const replies = await Promise.all(Array.from({ length: 8 }, () => upload(picture, token)))
  expect(replies.filter((reply) => reply.json().code === 200)).toHaveLength(2)
  expect(readdirSync(join(t.house.settings.dataDir, 'profile/upload/2026/03/14'))).toHaveLength(2)
})

test('a deleted account leaves no rows, codes, files or tokens behind', async () => {
  const MARK = '只有甲知道'
  const [owner, other] = [t.account('甲'), t.account('乙')]
  const { store, settings } = t.house
  t.fill(owner.id, MARK)
  const address = `user${owner.id}@example.cn`
  await t.call('getMailCode', { mail: address })
  const { fileName } = (await upload(PNG, owner.token)).json()
  expect(await t.call('deleteUser', {}, { token: other.token, id: owner.id })).toMatchObject({ code: 500 })
  expect(await t.call('deleteUser', {}, { token: owner.token, id: owner.id })).toMatchObject({ code: 200 })

  // The database lists its own tables, so one that is added later is checked too.
  const tables = store.all<{ name: string }>(sql`SELECT "name" FROM "sqlite_master" WHERE "type" = 'table'`)
  const left = JSON.stringify(tables.map((table) => store.all(sql`SELECT * FROM ${name(table.name)}`)))
  // The comma after the id keeps user 1 from matching user 12.
  for (const trace of [MARK, address, `"userId":${owner.id},`, fileName]) expect(left).not.toContain(trace)
  // Shows that the search does find rows, and that the other account still has some.
  expect(left).toContain(`"userId":${other.id},`)
  expect(existsSync(join(settings.dataDir, fileName))).toBe(false)
  // SQLite can keep deleted text in free pages or in its log, so the raw bytes are searched.
  for (const file of ['tessaly.db', 'tessaly.db-wal'])
    for (const trace of [MARK, address])
      expect(readFileSync(join(settings.dataDir, file)).includes(trace), `${trace} in ${file}`).toBe(false)
  expect(await t.call('listLink', {}, { token: owner.token })).toMatchObject({ code: 300 })

  // If a crash interrupts the deletion, it continues at the next start.
  t.fill(other.id, MARK)
  // A row here is what an interrupted deletion leaves behind: the user is still to be removed.
  store.run(sql`INSERT INTO "leaving" ("userId") VALUES (${other.id})`)
  const again = openHouse(settings)
  // The new house finishes the deletion on its own after opening, so the test waits for it.
  await expect.poll(() => store.one(sql`SELECT 1 FROM "leaving"`)).toBeUndefined()
  expect(store.one(sql`SELECT 1 FROM "serviceUser" WHERE "id" = ${other.id}`)).toBeUndefined()
  again.store.close()
})
