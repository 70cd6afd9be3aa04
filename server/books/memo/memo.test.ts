import { afterAll, beforeAll, expect, test } from 'vitest'
import { sql } from '../../store'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

test('an editor creates one version in ten minutes, a restore or another phone creates a new one, and no change creates none', async () => {
  const { token } = t.account()
  t.at('2026-03-14 09:00:00')
  const id = (await t.call('updateMemo', { title: '诗', content: '一', requestId: 'a' }, { token })).data as number
  const save = (content: string, requestId?: string) => t.call('updateMemo', { id, title: '诗', content, requestId }, { token })
  const history = async () => (await t.call('hisListMemo', { id }, { token })).data.map((version: { content: string }) => version.content)
  t.at('2026-03-14 09:05:00')
  await save('一二', 'a')
  await save('一二', 'a')
  expect(await history()).toEqual(['一二'])
  t.at('2026-03-14 09:15:00')
  await save('一二三', 'a')
  expect(await history()).toEqual(['一二三', '一二'])
  await save('另一台手机', 'b')
  await save('又是这台', 'a')
  expect(await history()).toEqual(['又是这台', '另一台手机', '一二三', '一二'])
  await save('一二')
  await save('一二三')
  expect(await history()).toEqual(['一二三', '一二', '又是这台', '另一台手机', '一二三', '一二'])
  for (let i = 0; i < 101; i++) await save(`第${i}稿`, `w${i}`)
  expect(await history()).toHaveLength(100)
  await t.call('deleteMemo', {}, { token, id })
  expect(await t.call('hisListMemo', { id }, { token })).toMatchObject({ code: 500, msg: '记录不存在' })
  expect(t.house.store.one(sql`SELECT 1 FROM "memoVersion" WHERE "memoId" = ${id}`)).toBeUndefined()
})

test('deleting a category keeps its memos, and their texts can still be saved', async () => {
  const { token } = t.account()
  const typeId = (await t.call('updateMemoType', { name: '工作', remark: '#A8C8B0' }, { token })).data as number
  const id = (await t.call('updateMemo', { title: '周报', typeId }, { token })).data as number
  await t.call('deleteMemoType', {}, { token, id: typeId })
  for (const data of [{ id }, {}])
    expect(await t.call('updateMemo', { ...data, title: '周报二', typeId }, { token })).toMatchObject({ code: 200 })
  expect((await t.call('listMemo', {}, { token })).data).toMatchObject([{ title: '周报二' }, { title: '周报二', typeId: 0 }])
})

test('a digest contains what lists show, and the next one only what has changed', async () => {
  const { token } = t.account()
  t.at('2026-03-14 08:00:00')
  const old = (await t.call('updateMemo', { title: '旧', content: '<p>甲 乙&amp;丙</p>' }, { token })).data as number
  t.at('2026-03-14 09:00:00')
  // The user is on a journey, where it is still the day before.
  const moment = '2026-03-13 15:00:00'
  const recent = (await t.call('updateMemo', { title: '新' }, { token, headers: { moment } })).data as number
  const ask = async (data: object) => (await t.call('listMemo', { digest: 1, ...data }, { token })).data
  const all = await ask({})
  expect(all).toMatchObject([
    { id: recent, typeId: 0, title: '新', plain: '', createTime: moment, updateTime: moment },
    { id: old, typeId: 0, title: '旧', plain: '甲 乙&丙', createTime: '2026-03-14 08:00:00', updateTime: '2026-03-14 08:00:00' },
  ])
  expect(await ask({ since: all[0].revision })).toMatchObject([
    { id: recent, title: '新' },
    { id: old, typeId: 0 },
  ])
  expect(await ask({ limit: 1 })).toEqual([expect.objectContaining({ id: recent, title: '新' }), [old, 0]])
})
