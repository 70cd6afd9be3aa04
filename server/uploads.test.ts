import { afterAll, beforeAll, expect, test } from 'vitest'
import { addDays } from '../model/day'
import { sql } from './store'
import { type TestHouse, openTestHouse } from './testHouse'
import { keepPicture, removeUnnamedPictures } from './uploads'

const GIF = Buffer.from('R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7', 'base64')

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

const isThere = async (path: string) => (await t.app.inject({ url: `/prod-api${path}` })).statusCode === 200

test('a picture goes a month after no text of any account names it any more', async () => {
  const { token, id } = t.account()
  const ask = t.asking(token)
  const upload = () => keepPicture(t.house, id, GIF)
  const named = {
    entry: await upload(),
    version: await upload(),
    outfit: await upload(),
    avatar: await upload(),
    copied: await upload(),
    offline: await upload(),
  }
  const image = (path: string) => `<p>看<img src="https://example.cn/prod-api/${path}"></p>`
  await ask('updateDiary', { content: image(named.entry) })
  const memo = await ask('updateMemo', { content: image(named.version), writingId: 'a' })
  await ask('updateMemo', { id: memo, content: '没有图了', writingId: 'b' })
  await ask('updateClothesRecord', { time: '2026-03-14', imgs: `${await upload()},${named.outfit}` })
  await ask('updateUser', { id, avatar: named.avatar })
  const [gone, neverSaved] = [await upload(), await upload()]
  const entry = await ask('updateDiary', { content: image(gone) + image(named.copied) })
  await t.asking(t.account().token)('updateDiary', { content: image(named.copied) })
  await ask('deleteDiary', { id: entry })

  for (let day = 0; day < 31; day++) {
    t.at(`${addDays('2026-03-14', day)} 04:00:00`)
    if (day === 29) await ask('updateDiary', { content: image(named.offline) })
    await removeUnnamedPictures(t.house)
  }
  expect(await isThere(gone)).toBe(true)
  t.at('2026-04-14 04:00:00')
  await removeUnnamedPictures(t.house)
  expect(await Promise.all([gone, neverSaved].map(isThere))).toEqual([false, false])
  expect((await Promise.all(Object.values(named).map(isThere))).every(Boolean), JSON.stringify(named)).toBe(true)
})

test('whoever has filled his space gets room by deleting', async () => {
  const { token, id } = t.account()
  const ask = t.asking(token)
  t.house.settings.uploadQuota = 2 * GIF.length
  const entries = []
  for (let i = 0; i < 2; i++) entries.push(await ask('updateDiary', { content: `<img src="${await keepPicture(t.house, id, GIF)}">` }))
  t.at('2026-04-15 08:00:00')
  await ask('deleteDiary', { id: entries[0] })
  const third = await keepPicture(t.house, id, GIF)
  await ask('updateDiary', { content: `<img src="${third}">` })
  await expect(keepPicture(t.house, id, GIF)).rejects.toThrow('图片空间已用完')
})

test('an upload that a crash cuts short is known from its start', async () => {
  const { id } = t.account()
  const cutShort = keepPicture(t.house, id, GIF)
  expect(t.house.store.all(sql`SELECT "size" FROM "upload" WHERE "userId" = ${id}`)).toEqual([{ size: GIF.length }])
  await cutShort
})
