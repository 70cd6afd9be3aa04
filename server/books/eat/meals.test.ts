import { afterAll, expect, test } from 'vitest'
import type { Meal } from '../../../model/books/eat/meals'
import { openTestHouse } from '../../testHouse'

const t = await openTestHouse()
afterAll(() => t.close())

const names = (list: Meal[]) => list.map(({ canteenName }) => canteenName)

test('list, search, day, month and week match across a leap day and the end of a month', async () => {
  const { token } = t.account()
  for (const [canteenName, time] of [
    ['Cafe 100%', '2028-02-29 23:59:59'],
    ['周日', '2028-02-27 23:59:59'],
    ['周一', '2028-02-28 00:00:00'],
    ['早点', '2028-02-29 07:00:00'],
    ['三月', '2028-03-01 00:00:00'],
    ['下周', '2028-03-06 00:00:00'],
  ])
    await t.call('updateMeals', { canteenName, time }, { token })
  const list = async (question: object) => names((await t.call('listMeals', question, { token })).data)
  expect(await list({ canteenName: '' })).toEqual(['下周', '三月', 'Cafe 100%', '早点', '周一', '周日'])
  expect(await list({ pageSize: 2 })).toEqual(['下周', '三月'])
  for (const canteenName of ['%', 'cafe ', '100% caf']) expect(await list({ canteenName })).toEqual(['Cafe 100%'])
  const { data: counted } = await t.call('countMeals', { canteenName: '周', day: '2028-02-28' }, { token })
  expect([counted.total, ...names(counted.ofDay)]).toEqual([3, '周一'])
  expect(await list({ canteenName: '_' })).toEqual([])
  expect(await list({ time: '2028-02-29 12:00:00' })).toEqual(['早点', 'Cafe 100%'])
  expect(await list({ queryMonth: '2028-02' })).toEqual(['周日', '周一', '早点', 'Cafe 100%'])
  const { data: week } = await t.call('appListByWeekMeals', { time: '2028-03-05 10:00:00' }, { token })
  expect(Object.entries<Meal[]>(week).map(([day, eaten]) => [day, ...names(eaten)])).toEqual([
    ['2028-02-28', '周一'],
    ['2028-02-29', '早点', 'Cafe 100%'],
    ['2028-03-01', '三月'],
  ])
})

test('no field of a meal is required, a meal keeps its day, and impossible values are refused', async () => {
  const { token } = t.account()
  const { data: id } = await t.call('updateMeals', { price: '', heat: '' }, { token })
  const read = async () => (await t.call('detailsMeals', { id }, { token })).data
  expect(await read()).toMatchObject({ type: 0, time: '2026-03-14 09:30:00', price: null, heat: null, score: 0 })
  await t.call('updateMeals', { id, time: '', price: '12.5', heat: '200.3' }, { token })
  for (const wrong of [{ heat: -1 }, { price: '十元' }, { type: 5 }, { score: 6 }])
    expect((await t.call('updateMeals', { id, ...wrong }, { token })).code).toBe(500)
  expect(await read()).toMatchObject({ time: '2026-03-14 09:30:00', price: 12.5, heat: 200.3 })
})
