/*
 * Checks registration, sign-in, uploads and deletion of accounts by sending requests to a server
 * that each test opens for itself. Codes travel as they do for a user: a request sends a mail, the
 * mail lands in `t.mails`, and the test reads the code from there. Replies are judged by the
 * `code` in their body, where 200 means success, 300 a missing or ended sign-in and 500 a refusal.
 * Limits in time are tested by setting the clock with `t.at`, so the order of the steps within a
 * test matters.
 */
import { existsSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { kinds } from './kinds'
import { name, sql } from './store'
import { type TestHouse, openTestHouse } from './testHouse'

/**
 * One test replaces this house halfway, so the helpers read `t` when they are called.
 */
let t: TestHouse
beforeEach(async () => void (t = await openTestHouse()))
afterEach(() => t.close())

const mail = 'li.ming+a@example.cn'
/**
 * Reads the newest mail, so it throws if none has been sent yet.
 */
const lastCode = () => /\d{6}/.exec(t.mails.at(-1)!.text)![0]
async function register(password = 'abc123') {
  await t.call('getMailCode', { mail })
  return t.call('registerUser', { mail, password, code: lastCode() })
}
const PNG = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==', 'base64')
/**
 * The form is written by hand so that it can lie: whatever the bytes are, it claims `image/png`
 * and a file name that climbs out of the folder.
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

test('registers with the mailed code, signs in, and resets the password', async () => {
  expect(await register()).toMatchObject({ code: 200 })
  expect(await t.call('loginMail', { mail, password: 'wrong1' })).toMatchObject({ code: 500, msg: '邮箱或密码错误' })
  // An unknown address gets the same reply as a wrong password, so the reply doesn't tell who has
  // an account.
  expect(await t.call('loginMail', { mail: 'nobody@example.cn', password: 'abc123' })).toMatchObject({ code: 500, msg: '邮箱或密码错误' })
  const { data: user } = await t.call('loginMail', { mail: mail.toUpperCase(), password: 'abc123' })
  expect(user).toMatchObject({ mail, name: 'li.ming+a', lockStatus: 0, lockPassword: '', unionId: null })
  const { data: profile } = await t.call('detailUser', {}, { token: user.accessToken, id: user.id })
  expect(profile).toMatchObject({ name: 'li.ming+a', mail })
  expect(profile).not.toHaveProperty('lockPassword')

  // A second code right after the first would be refused, so time passes first.
  t.at('2026-03-14 10:00:00')
  await t.call('getMailCode', { mail })
  expect(await t.call('forgetPasswordMail', { mail, password: 'new456', code: lastCode() })).toMatchObject({ code: 200 })
  // The reset has ended the sign-in from before it.
  expect(await t.call('listLink', {}, { token: user.accessToken })).toMatchObject({ code: 300 })
  expect(await t.call('loginMail', { mail, password: 'abc123' })).toMatchObject({ code: 500 })
  expect(await t.call('loginMail', { mail, password: 'new456' })).toMatchObject({ code: 200 })
})

test('a code works once, for five minutes and five tries, and hides who has an account', async () => {
  const send = (code: string, password = 'abc123') => t.call('registerUser', { mail, password, code })
  await t.call('getMailCode', { mail })
  const code = lastCode()
  expect(await t.call('getMailCode', { mail })).toMatchObject({ code: 500, msg: '验证码已发送，请稍后再试' })
  // A refused password doesn't use up the code: the next line succeeds with it.
  expect(await send(code, '123456')).toMatchObject({ msg: '密码格式不正确' })
  expect(await send(code)).toMatchObject({ code: 200 })
  expect(await send(code)).toMatchObject({ msg: '验证码错误或已失效' })

  t.at('2026-03-14 09:40:00')
  await t.call('getMailCode', { mail })
  // Only somebody who has the mailed code learns that the address is registered.
  expect(await send(lastCode())).toMatchObject({ msg: '该邮箱已注册' })
  // One second more than five minutes after the request.
  t.at('2026-03-14 09:45:01')
  expect(await send(lastCode())).toMatchObject({ msg: '验证码错误或已失效' })

  await t.call('getMailCode', { mail })
  // Must differ from the mailed code, even if that happens to be 000000.
  const wrong = lastCode() === '000000' ? '111111' : '000000'
  for (let i = 0; i < 5; i++) await send(wrong)
  expect(await send(lastCode())).toMatchObject({ msg: '验证码错误或已失效' })
  // A comma could add a recipient, and a line break a header.
  for (const bad of ['a@b.cn,c@d.cn', 'a@b.cn\nbcc:c@d.cn', 'a b@c.cn'])
    expect(await t.call('getMailCode', { mail: bad })).toMatchObject({ code: 500, msg: '邮箱格式不正确' })
})

test('many wrong passwords lock the door for a while', async () => {
  await register()
  // Sent at once, so that failures have to be counted even if they overlap.
  await Promise.all(Array.from({ length: 10 }, () => t.call('loginMail', { mail, password: 'wrong1' })))
  expect(await t.call('loginMail', { mail, password: 'abc123' })).toMatchObject({ msg: '尝试次数过多，请稍后再试' })
  t.at('2026-03-14 09:46:00')
  expect(await t.call('loginMail', { mail, password: 'abc123' })).toMatchObject({ code: 200 })
})

test('nobody is signed in by an id that the request names', async () => {
  expect(await t.call('wxLogin', { openId: 'known', unionId: 'known' })).toMatchObject({ code: 500, msg: '微信登录未开通' })
  // `afterEach` only closes the house that `t` holds at the end, so the first is closed here.
  await t.close()
  t = await openTestHouse({
    providers: {
      wx: async (proof) => ({ openId: `open-${proof}`, unionId: `union-${proof}` }),
      qq: async () => ({ openId: '', unionId: '' }),
    },
  })
  const { data: first } = await t.call('wxLogin', { code: 'ming', openId: 'open-other', name: '小明', sex: 1, avatar: 'http://a/b.png' })
  expect(first).toMatchObject({ name: '小明', sex: 1, unionId: 'union-ming', mail: null })
  expect((await t.call('wxLogin', { code: 'ming' })).data.id).toBe(first.id)
  // The proof `other` stands for `open-other`. If the server believed the request's `openId`, this
  // would be the first account.
  expect((await t.call('wxLogin', { code: 'other', openId: 'open-ming' })).data.id).not.toBe(first.id)
})

test('only real pictures of signed-in users are kept, under names of the server', async () => {
  const { token } = t.account()
  expect((await upload(PNG, '')).json()).toMatchObject({ code: 300 })
  expect((await upload(Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" width="1" height="1"/>'), token)).json()).toMatchObject({
    msg: '只能上传图片',
  })
  expect((await upload(Buffer.from('<script>alert(1)</script>'), token)).json()).toMatchObject({ msg: '只能上传图片' })
  // Begins like a real picture, so only its size, just over 16 MiB, can be the reason.
  expect((await upload(Buffer.concat([PNG, Buffer.alloc(16 * 1024 * 1024)]), token)).json()).toMatchObject({ code: 500, msg: '内容过大' })
  const { fileName } = (await upload(PNG, token)).json()
  expect(fileName).toMatch(/^\/profile\/upload\/2026\/03\/14\/[\da-f]{32}\.png$/)
  const picture = await t.app.inject(`/prod-api/${fileName}`)
  expect(picture.rawPayload).toEqual(PNG)
  expect(picture.headers).toMatchObject({ 'content-type': 'image/png', 'x-content-type-options': 'nosniff' })
})

test('a deleted account leaves no row, no file and no token', async () => {
  const { token, id } = t.account()
  const other = t.account()
  await t.call('updateLink', { url: 'a.cn' }, { token })
  await t.call('updateTypeCommon', { name: '一', category: '801' }, { token })
  const { fileName } = (await upload(PNG, token)).json()
  expect(await t.call('deleteUser', {}, { token: other.token, id })).toMatchObject({ code: 500 })
  expect(await t.call('deleteUser', {}, { token, id })).toMatchObject({ code: 200 })
  // `kinds` supplies the tables of the user's records; the message names the table if one still
  // has rows.
  for (const table of [...kinds.map(({ kind }) => kind), 'signIn', 'token', 'upload', 'request'])
    expect(t.house.store.all(sql`SELECT * FROM ${name(table)} WHERE "userId" = ${id}`), table).toEqual([])
  expect(existsSync(join(t.house.settings.dataDir, fileName))).toBe(false)
  expect(await t.call('listLink', {}, { token })).toMatchObject({ code: 300 })
  expect(readdirSync(t.house.settings.dataDir)).toContain('tessaly.db')
})
