import { writeFileSync } from 'node:fs'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { addDays } from '../model/day'
import { sql } from './store'
import { type TestHouse, keepBytes, openTestHouse } from './testHouse'
import { keepPicture, removeUnnamedPictures, withTemporaryFile } from './uploads'

const MB = 1024 * 1024
const GIF = Buffer.from('R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7', 'base64')

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

const isThere = async (path: string) => (await t.app.inject({ url: `/prod-api${path}` })).statusCode === 200

test('a picture is deleted half a year after the last text that used it', async () => {
  const { token, id } = t.account()
  const ask = t.asking(token)
  const upload = () => keepBytes(t, id, GIF)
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
  const memo = await ask('updateMemo', { content: image(named.version), requestId: 'a' })
  await ask('updateMemo', { id: memo, content: '没有图了', requestId: 'b' })
  await ask('updateClothesRecord', { time: '2026-03-14', imgs: `${await upload()},${named.outfit}` })
  await ask('updateUser', { id, avatar: named.avatar })
  const [gone, neverSaved] = [await upload(), await upload()]
  const entry = await ask('updateDiary', { content: image(gone) + image(named.copied) })
  await t.asking(t.account().token)('updateDiary', { content: image(named.copied) })
  await ask('deleteDiary', { id: entry })

  for (let day = 0; day < 181; day++) {
    t.at(`${addDays('2026-03-14', day)} 04:00:00`)
    if (day === 179) await ask('updateDiary', { content: image(named.offline) })
    await removeUnnamedPictures(t.house)
  }
  expect(await isThere(gone)).toBe(true)
  // The picture that was never saved may have been in an open editor for a day.
  for (const day of ['2026-09-11', '2026-09-12', '2026-09-13']) {
    t.at(`${day} 04:00:00`)
    await removeUnnamedPictures(t.house)
  }
  expect(await Promise.all([gone, neverSaved].map(isThere))).toEqual([false, false])
  expect((await Promise.all(Object.values(named).map(isThere))).every(Boolean), JSON.stringify(named)).toBe(true)
})

test('a user whose space is full gets room by deleting something', async () => {
  const { token, id } = t.account()
  const ask = t.asking(token)
  const picture = Buffer.concat([GIF, Buffer.alloc(MB)])
  t.house.settings.uploadQuota = 2.5 * MB
  const entries = []
  for (let i = 0; i < 2; i++) entries.push(await ask('updateDiary', { content: `<img src="${await keepBytes(t, id, picture)}">` }))
  await ask('deleteDiary', { id: entries[0] })
  const third = await keepBytes(t, id, picture)
  await ask('updateDiary', { content: `<img src="${third}">` })
  await expect(keepBytes(t, id, picture)).rejects.toThrow('空间已用完')
})

test('texts use the same space', async () => {
  const { token, id } = t.account()
  t.house.settings.uploadQuota = 5 * MB
  // The text is stored twice, with and without pictures.
  const save = () => t.call('updateDiary', { content: 'a'.repeat(MB) }, { token })
  const first = await save()
  expect(await save()).toMatchObject({ code: 200 })
  expect(await save()).toMatchObject({ msg: '空间已用完，请先删除一些记录', data: null })
  await expect(keepBytes(t, id, Buffer.concat([GIF, Buffer.alloc(MB)]))).rejects.toThrow('空间已用完')
  expect(await t.call('deleteDiary', { id: first.data }, { token })).toMatchObject({ code: 200 })
  expect(await save()).toMatchObject({ code: 200 })
})

test('an upload that is interrupted by a crash is known and cleaned up', async () => {
  const { id } = t.account()
  await withTemporaryFile(t.house.settings, (file) => {
    writeFileSync(file, GIF)
    const cutShort = keepPicture(t.house, id, file)
    expect(t.house.store.all(sql`SELECT "size" FROM "upload" WHERE "userId" = ${id}`)).toEqual([{ size: GIF.length }])
    return cutShort
  })
})
