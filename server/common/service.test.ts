import { execFileSync } from 'node:child_process'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type TestHouse, openTestHouse } from '../testHouse'
import { sql } from '../store'

let t: TestHouse
beforeEach(async () => void (t = await openTestHouse()))
afterEach(() => t.close())

test('a notice is unread until the user opens it', async () => {
  const [a, b] = [t.account(), t.account()]
  expect((await t.call('getAppUnReadNotice', {}, a)).data).toBe(1)
  const [notice] = (await t.call('listNotice', {}, a)).data
  expect(notice).toMatchObject({ readUser: null, createTime: '2026-03-14 09:30:00' })
  // Honolulu is eighteen hours behind.
  const there = await t.call('listNotice', {}, { ...a, headers: { moment: '2026-03-13 15:30:00' } })
  expect(there.data[0].createTime).toBe('2026-03-13 15:30:00')
  expect((await t.call('detailNotice', {}, { token: a.token, id: notice.id })).data.info).toContain('Tessaly')
  await t.call('detailNotice', {}, { token: a.token, id: notice.id })
  expect((await t.call('getAppUnReadNotice', {}, a)).data).toBe(0)
  expect((await t.call('listNotice', {}, a)).data[0].readUser).toBe(a.id)
  expect((await t.call('getAppUnReadNotice', {}, b)).data).toBe(1)
})

test('feedback is loaded page by page, and only operators can answer it', async () => {
  const { token } = t.account('小明')
  for (let i = 1; i <= 11; i++) await t.call('updateUserSuggest', { issue: `第${i}条`, status: 3, reply: '我自己说的' }, { token })
  expect(await t.call('updateUserSuggest', { issue: ' \n' }, { token })).toMatchObject({ code: 500, msg: '请输入问题描述' })
  expect(await t.call('updateUserSuggest', { issue: 'x', images: '/profile/upload/2026/01/01/other.png' }, { token })).toMatchObject({
    code: 500,
  })
  const page = async (data: object) => (await t.call('listUserSuggest', { pageSize: 10, ...data }, { token })).data
  const first = await page({ pageNum: 1 })
  expect(first).toHaveLength(10)
  expect(first[0]).toMatchObject({ issue: '第11条', status: 0, reply: '', userName: '小明' })
  expect(await page({ pageNum: 2 })).toMatchObject([{ issue: '第1条' }])
  expect(await page({ pageNum: 1, status: 3 })).toEqual([])
})

test('a desktop is signed in by the phone that has scanned its code, only once, and only with its secret', async () => {
  const { token, id } = t.account()
  const { data: desktop } = await t.call('appQrCode')
  const collect = (data: object) => t.call('appQrCodeResult', data)
  expect(await collect(desktop)).toMatchObject({ code: 200, data: null })
  // Somebody who has photographed the code only knows the uuid.
  expect(await collect({ uuid: desktop.uuid, secret: '00'.repeat(32) })).toMatchObject({ code: 500 })
  expect(await t.call('appQrCodeLogin', { uuid: desktop.uuid }, { token })).toMatchObject({ code: 200 })
  expect(await t.call('appQrCodeLogin', { uuid: desktop.uuid }, { token: t.account().token })).toMatchObject({
    msg: '二维码已失效，请刷新后重试',
  })
  const { data: user } = await collect(desktop)
  expect(user.id).toBe(id)
  expect(await t.call('listLink', {}, { token: user.accessToken })).toMatchObject({ code: 200 })
  expect(await collect(desktop)).toMatchObject({ code: 500 })

  const { data: late } = await t.call('appQrCode')
  t.at('2026-03-14 09:33:01')
  expect(await t.call('appQrCodeLogin', { uuid: late.uuid }, { token })).toMatchObject({ code: 500 })
})

test('a sender who requests too many codes gets no more, but others do', async () => {
  const ask = async (remoteAddress: string) =>
    (await t.app.inject({ method: 'POST', url: '/prod-api/modules/serviceUser/appQrCode', remoteAddress })).json().code
  for (let i = 0; i < 100; i++) await ask('203.0.113.7')
  for (let i = 0; i < 100; i++) await ask(`2001:db8::${i}`)
  const senders = ['203.0.113.7', '203.0.113.8', '2001:db8:0:5::', '2001:db8:0:100::']
  expect(await Promise.all(senders.map(ask))).toEqual([500, 200, 500, 200])
})

test('the operator answers from the command line', async () => {
  const { token } = t.account()
  const { data: id } = await t.call('updateUserSuggest', { issue: '字太小' }, { token })
  const admin = (...args: string[]) =>
    execFileSync(process.execPath, ['scripts/run.mjs', 'server/admin.ts', ...args], {
      env: { ...process.env, DATA_DIR: t.house.settings.dataDir },
      encoding: 'utf8',
    })
  expect(admin('feedback')).toContain('字太小')
  admin('reply', String(id), '3', "下一版会改; DROP TABLE 'x'")
  expect((await t.call('listUserSuggest', {}, { token })).data[0]).toMatchObject({ status: 3, reply: "下一版会改; DROP TABLE 'x'" })
  admin('version', '1.10.0')
  expect((await t.call('listHabitIcon', { type: 11 })).data[0].name).toBe('1.10.0')
  expect(() => admin('reply', '999', '3', 'x')).toThrow()
  expect(t.house.store.one(sql`SELECT COUNT(*) AS "n" FROM "serviceNotice"`)).toEqual({ n: 1 })
})
