import { afterAll, beforeAll, expect, test } from 'vitest'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

test.each([
  ['updateClothes', 'listClothes', 'wardclass'],
  ['updateClothesMatch', 'listClothesMatch', 'matchclass'],
] as const)('%s: found by category and name, and always in one of the tabs', async (update, list, category) => {
  const { token } = t.account()
  const names = async (filter: object) => (await t.call(list, filter, { token })).data.map(({ name }: { name: string }) => name)
  const { data: type } = await t.call('updateTypeCommon', { name: '上衣', category }, { token })
  await t.call(update, { name: '100%棉', type, num: '' }, { token })
  await t.call(update, { name: 'Polo', type: 0 }, { token })
  expect([await names({ type }), await names({ type: 0 }), await names({ name: '%' }), await names({ name: 'pol' })]).toEqual([
    ['100%棉'],
    ['Polo'],
    ['100%棉'],
    ['Polo'],
  ])
  await t.call('deleteTypeCommon', {}, { token, id: type })
  expect(await names({ type: 0 })).toEqual(['Polo', '100%棉'])
  expect((await t.call(update, { name: '' }, { token })).msg).toBe('请输入名称')
})

test('a day has one record: creating it again adds pictures, and a change replaces them', async () => {
  const { token } = t.account()
  const save = async (values: object) => (await t.call('updateClothesRecord', { time: '2024-02-29', ...values }, { token })).data
  const february = async () => (await t.call('listClothesRecord', { queryTime: '2024-02' }, { token })).data
  const id = await save({ imgs: 'a,b' })
  await save({ time: '2024-03-01', imgs: 'x' })
  expect(await save({ imgs: 'a' })).toBe(id)
  expect(await february()).toMatchObject([{ id, imgs: 'a,b,a' }])
  await save({ id, imgs: '' })
  await save({ imgs: 'c' })
  expect(await february()).toMatchObject([{ id, imgs: 'c' }])
})
