import { afterAll, beforeAll, expect, test } from 'vitest'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

test('the totals of days are exact, and a day without a drink has one, too', async () => {
  const { token } = t.account()
  const drink = (time: string, capacity: unknown) => t.call('updateDrinkLog', { time, capacity }, { token })
  const count = async (asked = {}) => (await t.call('AppCountDrink', asked, { token })).data
  await drink('2024-02-29', '0.1')
  await drink('2024-02-29', 0.2)
  const { data: id } = await drink('2024-03-01', '250')
  for (const capacity of [0, -5, '', 'x', 1e6]) expect((await drink('2024-03-01', capacity)).code).toBe(500)
  expect(await count()).toEqual([
    { time: '2024-03-01', capacity: 250 },
    { time: '2024-02-29', capacity: 0.3 },
  ])
  expect((await t.call('listDrinkLog', { queryMonth: '2024-02' }, { token })).data).toMatchObject([{ capacity: 0.2 }, { capacity: 0.1 }])
  await t.call('deleteDrinkLog', {}, { token, id })
  expect(await count({ time: '2024-03-01' })).toEqual([{ time: '2024-03-01', capacity: 0 }])
})

test('a drink keeps the name and picture of its deleted category', async () => {
  const { token } = t.account()
  const { data: type } = await t.call('updateTypeCommon', { name: '茶', category: 'drink', icon: '/tea.svg' }, { token })
  for (const chosen of [type, null]) await t.call('updateDrinkLog', { type: chosen, capacity: 100, time: '2026-03-14' }, { token })
  await t.call('deleteTypeCommon', {}, { token, id: type })
  expect((await t.call('listDrinkLog', { time: '2026-03-14' }, { token })).data).toMatchObject([
    { typeName: null, typeIcon: null },
    { typeName: '茶', typeIcon: '/tea.svg' },
  ])
})

test('an account has one target', async () => {
  const { token } = t.account()
  expect((await t.call('listDrinkTarget', {}, { token })).data).toEqual({})
  const { data: id } = await t.call('updateDrinkTarget', { capacity: 2000, warnTime: '[]' }, { token })
  await t.call('updateDrinkTarget', { capacity: '2500', warnTime: '[]' }, { token })
  expect((await t.call('listDrinkTarget', {}, { token })).data.target).toMatchObject({ id, capacity: 2500 })
})
