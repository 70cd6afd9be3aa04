import type { InjectOptions } from 'fastify'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { eventRecord } from '../model/books/countdownDay/event'
import type { OperationName } from '../model/operations'
import type { Reading } from './call'
import { ownedKind } from './ownedKind'
import { type TestHouse, openTestHouse } from './testHouse'
import { sql } from './store'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

const names = (reply: { data: { name: string }[] }) => reply.data.map((row) => row.name)

test('a record is created, partly changed, listed and deleted', async () => {
  const { token } = t.account()
  const { data: id } = await t.call(
    'updateLink',
    { url: 'a.cn?x=1&y=2#z', info: '甲', userId: 99, createTime: '1999-01-01 00:00:00' },
    { token },
  )
  await t.call('updateLink', { url: 'b.cn' }, { token })
  t.at('2026-03-15 10:00:00')
  expect(await t.call('updateLink', { id: String(id), isTop: 1 }, { token })).toMatchObject({ code: 200, data: id })
  const { data } = await t.call('listLink', {}, { token })
  expect(data).toHaveLength(2)
  expect(data[0]).toMatchObject({
    id,
    url: 'a.cn?x=1&y=2#z',
    info: '甲',
    remark: '',
    isTop: 1,
    time: '2026-03-14 09:30:00',
    updateTime: '2026-03-15 10:00:00',
  })
  expect(await t.call('deleteLink', {}, { token, id })).toMatchObject({ code: 200 })
  expect(await t.call('deleteLink', {}, { token, id })).toMatchObject({ code: 500, msg: '记录不存在' })
  expect((await t.call('listLink', {}, { token })).data).toHaveLength(1)
})

test.each([
  ['in Honolulu', '2026-03-13 15:30:00', '2026-03-13 15:30:00'],
  ['on Kiritimati', '2026-03-14 15:30:00', '2026-03-14 15:30:00'],
  ['with a clock that is wrong by days', '2026-03-17 09:30:00', '2026-03-14 09:30:00'],
  ['with an invalid clock', '2026-02-30 25:00:00', '2026-03-14 09:30:00'],
])('what a user %s does is recorded with the right day and time', async (_, moment, done) => {
  t.at('2026-03-14 09:30:00')
  const { token } = t.account()
  await t.call('updateLink', { url: 'a.cn' }, { token, headers: { moment } })
  expect((await t.call('listLink', {}, { token })).data).toMatchObject([{ time: done, createTime: done, updateTime: done }])
  const { data } = await t.call('listUserView', { type: 1 }, { token, headers: { moment } })
  expect(Object.keys(data)).toEqual([done.slice(0, 10)])
})

test('every change of a row increases its revision, whoever makes it', async () => {
  const { token } = t.account()
  const { data: id, revision } = await t.call('updateLink', { url: 'a.cn' }, { token })
  t.house.store.run(sql`UPDATE "link" SET "info" = '改' WHERE "id" = ${id}`)
  expect(await t.call('updateLink', { id, remark: '甲', revision }, { token })).toMatchObject({
    code: 409,
    data: { remark: '', info: '改' },
  })
})

test("an encrypted text can't be read in the database", async () => {
  const { token, id } = t.account()
  await t.call('updateLink', { url: 'a.cn', remark: '密码是 hunter2' }, { token })
  const row = t.house.store.one(sql`SELECT * FROM "link" WHERE "userId" = ${id}`)
  expect(JSON.stringify(row)).not.toContain('hunter2')
  expect((await t.call('listLink', {}, { token })).data[0].remark).toBe('密码是 hunter2')
})

test('a sorted part of a list keeps its places, and so do hidden and new rows', async () => {
  const { token } = t.account()
  const add = async (name: string) => (await t.call('updateTypeCommon', { name, category: '803' }, { token })).data as number
  const [a, b, c, d] = [await add('一'), await add('二'), await add('三'), await add('四')]
  expect(await t.call('appSortType', [{ id: d }, { id: a }], { token })).toMatchObject({ code: 200 })
  await add('五')
  await t.call('deleteTypeCommon', {}, { token, id: b })
  expect(names(await t.call('listTypeCommonList', { category: 803 }, { token }))).toEqual(['四', '三', '一', '五'])
  const other = t.account()
  expect(await t.call('appSortType', [{ id: c }], { token: other.token })).toMatchObject({ code: 500, msg: '记录不存在' })
  // Changing the name keeps the other fields.
  await t.call('updateTypeCommon', { id: c, name: '叁' }, { token })
  expect((await t.call('listTypeCommonList', { category: '803' }, { token })).data[1]).toMatchObject({ name: '叁', category: '803' })
})

test("records still show the name of a deleted category, but it can't be edited any more", async () => {
  const { token } = t.account()
  const { data: id } = await t.call('updateTypeCommon', { name: '旧书', category: '803' }, { token })
  await t.call('deleteTypeCommon', {}, { token, id })
  expect(await t.call('detailTypeCommon', { id }, { token })).toMatchObject({ data: { name: '旧书' } })
  expect(await t.call('detailType', {}, { token, id })).toMatchObject({ code: 500, msg: '记录不存在' })
})

test('sorting still works if another phone has deleted one of the rows', async () => {
  const { token } = t.account()
  const [a, b, c] = await Promise.all(
    ['伞', '灯', '表'].map(async (name) => (await t.call('updateAssets', { name }, { token })).data as number),
  )
  await t.call('deleteAssets', {}, { token, id: b })
  await t.call('appSortAssets', [{ id: c }, { id: b }, { id: a }], { token })
  expect((await t.call('listAssets', {}, { token })).data.list.map(({ name }: { name: string }) => name)).toEqual(['表', '伞'])
})

test('a record can be saved if its category was deleted, but not if its parent was', async () => {
  const { token } = t.account()
  const call = (name: OperationName, data: object, id?: number) => t.call(name, data, { token, id })
  const classes = await Promise.all(['家庭', '工作'].map(async (name) => (await call('updateMatterType', { name })).data as number))
  const matter = { title: '修灯', startTime: '2026-03-14 ' }
  const { data: id } = await call('updateMatter', { ...matter, categoryId: classes[0] })
  await call('deleteMatterType', {}, classes[1])

  // These requests come from editors that were open in the meantime.
  expect(await call('updateMatter', { id, title: '换灯', categoryId: classes[1] })).toMatchObject({ code: 200 })
  expect(await call('updateMatter', { ...matter, categoryId: classes[1] })).toMatchObject({ code: 200 })
  expect((await call('listMatter', {})).data).toMatchObject([
    { title: '换灯', categoryId: classes[0] },
    { title: '修灯', categoryId: 1 },
  ])
  const bill = { amount: 1, time: '2026-03-14' }
  expect(await call('updateBill', { ...bill, itemId: 99_999, account: 99_999 })).toMatchObject({ code: 200 })
  expect(await call('updateBill', { ...bill, bookId: 99_999 })).toMatchObject({ msg: '记录不存在' })
  expect(await call('updateExpense', { typeId: 99_999, time: '2026-03-14', amount: 1 })).toMatchObject({ msg: '分类已被删除，请重新选择' })
})

test('the parts of a record are listed separately, and are deleted with it', async () => {
  const { token } = t.account()
  const call = (name: OperationName, data: object, id?: number) => t.call(name, data, { token, id })
  const [sea, hills] = await Promise.all(['看海', '看山'].map(async (name) => (await call('updateWish', { name })).data as number))
  for (const [pid, name] of [
    [sea, '订票'],
    [hills, '买鞋'],
  ] as const)
    await call('updateWishSub', { pid, name })
  expect((await call('listWishSub', { pid: sea })).data).toMatchObject([{ name: '订票' }])
  await call('deleteWish', {}, sea)
  expect(t.house.store.all(sql`SELECT "name" FROM "wishSub"`)).toEqual([{ name: '买鞋' }])
  expect(await call('listWishSub', { pid: sea })).toMatchObject({ msg: '记录不存在' })
})

test('a view can read texts of any length', async () => {
  const { token, id: user } = t.account()
  const { data: eventId } = await t.call('updateEvent', { eventName: '相识', time: '2026-03-14' }, { token })
  await t.call('updateEventRecord', { eventId, time: '2026-03-14', content: '长'.repeat(600_000) }, { token })
  const entries = ownedKind(eventRecord, { view: (rows) => rows.map(({ content }) => ({ start: content.slice(0, 2) })) })
  const { house } = t
  const shown = []
  for await (const rows of entries.list({ house, store: house.store, user } as unknown as Reading)) shown.push(...rows)
  expect(shown).toEqual([{ start: '长长' }])
})

test('a kind with one row for each account changes that row instead of creating another', async () => {
  const { token } = t.account()
  await t.call('updateUserSet', { theme: 3 }, { token })
  await t.call('updateUserSet', { warnBell: '1' }, { token })
  const { data } = await t.call('listUserSet', {}, { token })
  expect(data).toHaveLength(1)
  expect(data[0]).toMatchObject({ theme: 3, warnBell: 1, notice: 0 })
})

test('a save that is sent twice is done once', async () => {
  const { token } = t.account()
  const headers = { requestid: 'r1' }
  const first = await t.call('updateLink', { url: 'a.cn' }, { token, headers })
  expect(await t.call('updateLink', { url: 'a.cn' }, { token, headers })).toEqual(first)
  expect((await t.call('listLink', {}, { token })).data).toHaveLength(1)
  const other = t.account()
  expect((await t.call('updateLink', { url: 'a.cn' }, { token: other.token, headers })).data).not.toBe(first.data)
})

describe('invalid input gets a short message and changes nothing', () => {
  const long = '长'.repeat(500_000)
  test.each<[string, InjectOptions, string]>([
    [
      'no JSON',
      { url: '/prod-api/modules/link/appUpdate', payload: '{"url":', headers: { 'content-type': 'application/json' } },
      '请求格式有误',
    ],
    ['1 MB for 50 characters', { url: '/prod-api/modules/link/appUpdate', payload: { url: 'a.cn', info: long } }, '网站名称最多50个字'],
    ['a list for a text', { url: '/prod-api/modules/link/appUpdate', payload: { url: ['a.cn'] } }, '网址链接格式不正确'],
    ["a text that isn't a number", { url: '/prod-api/modules/userSet/appUpdate', payload: { theme: 'blau' } }, '主题不是有效的数字'],
    ['an invalid code', { url: '/prod-api/modules/userSet/appUpdate', payload: { theme: 9 } }, '主题不正确'],
    ['an invalid id', { url: '/prod-api/modules/link/appDelete/1%20OR%201=1' }, '记录不存在'],
    ['an unknown operation', { url: '/prod-api/modules/link/appDrop' }, '没有这个操作'],
    [
      'another type of body',
      { url: '/prod-api/modules/link/appUpdate', payload: 'url=x', headers: { 'content-type': 'text/csv' } },
      '请求格式有误',
    ],
  ])('%s', async (_title, request, msg) => {
    const { token } = t.account()
    const reply = await t.app.inject({ method: 'POST', ...request, headers: { ...request.headers, token } })
    expect(reply.statusCode).toBe(200)
    expect(reply.json()).toEqual({ code: 500, msg, data: null })
    expect((await t.call('listLink', {}, { token })).data).toEqual([])
  })
})

test('record books are listed in the order that the user has chosen', async () => {
  const { token, id: userId } = t.account()
  const rows = (await t.call('listFeatureNew', {}, { token })).data as { id: number; name: string }[]
  expect(rows[0]).toMatchObject({ name: '习惯', userFeature: null })
  const order = [rows[4]!, ...rows.filter((_, i) => i !== 4)]
  await t.call(
    'appSortFeature',
    order.map((row) => ({ userId, featureId: row.id })),
    { token },
  )
  await t.call('updateUserFeature', { featureId: rows[0]!.id, status: 1 }, { token })
  const sorted = (await t.call('listFeatureNew', {}, { token })).data
  expect(sorted.map((row: { id: number }) => row.id)).toEqual(order.map((row) => row.id))
  expect(sorted[1].userFeature).toMatchObject({ status: 1, isView: 0 })
  expect(
    names({ data: (await t.call('appView', {}, { token })).data.map((row: { featureName: string }) => ({ name: row.featureName })) }),
  ).toEqual(['习惯', '目标', '四象限', '时间线', '纪念日'])
})
