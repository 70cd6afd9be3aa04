import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Member, Weighing } from '../../../model/books/weight'
import type { OperationName } from '../../../model/operations'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse({ clock: () => new Date(2026, 2, 1, 12) })))
afterAll(() => t.close())

async function family() {
  const { token } = t.account()
  const call = (name: OperationName, data: object, id?: number) => t.call(name, data, { token, id })
  const a: number = (await call('updateHeight', { name: '甲', checked: 1 })).data
  const b: number = (await call('updateHeight', { name: '乙', remark: 1 })).data
  const days = async (data: object, name: OperationName = 'listWeight') =>
    ((await call(name, data)).data as Weighing[]).map(({ time, weight, weight1 }) => [time, weight, weight1])
  return { call, a, b, days }
}

test("one member is the current one, and a deleted member's weights are deleted, too", async () => {
  const { call, a, b, days } = await family()
  const current = async () => ((await call('listHeight', {})).data as Member[]).filter(({ checked }) => checked).map(({ id }) => id)
  await call('setHeightDefault', { id: b })
  expect((await call('setHeightDefault', { id: 999_999 })).msg).toBe('记录不存在')
  expect(await current()).toEqual([b])
  const c = (await call('updateHeight', { name: '丙', checked: 1 })).data
  expect(await current()).toEqual([c])

  const id = (await call('updateWeight', { personId: c, time: '2026-03-01', weight: 30 })).data
  await call('deleteHeight', {}, c)
  expect(await current()).toEqual([a])
  expect((await call('deleteWeight', {}, id)).msg).toBe('记录不存在')
  expect(await days({})).toEqual([])
})

test('a value is saved for the member and day in the request, and can be read in any unit', async () => {
  const { call, a, b, days } = await family()
  const time = '2026-03-01'
  const id = (await call('updateWeight', { personId: a, time, weight: '65.5', unit: 'kg' })).data
  await call('updateWeight', { personId: a, time, weight1: '132.3', unit1: 'jin', unit: 'jin' })
  await call('updateWeight', { id, personId: b, time, weight: '100', unit: 'jin' })
  await call('updateWeight', { id, personId: a, time: '2026-02-28', weight: '66', unit: 'kg' })
  expect(await days({ personId: a, unit: 'jin', unit1: 'jin' })).toEqual([
    ['2026-02-28', 132, null],
    [time, 131, 132.3],
  ])
  expect(await days({ personId: b, unit: 'kg', unit1: 'kg' })).toEqual([[time, 50, null]])
  expect(await days({ queryType: 2, reviewTime: '2026-03-20', unit: 'kg' }, 'listWeightList')).toEqual([[time, 65.5, 66.15]])

  for (const [wrong, msg] of [
    [{ unit: 'lb' }, '体重单位不正确'],
    [{ weight: '1000.01' }, '体重不能大于1000'],
    [{ weight: 0, time: '2026-01-01' }, '请输入有效体重'],
    [{ personId: 0 }, '请选择成员'],
  ] as const)
    expect((await call('updateWeight', { personId: a, time, weight: 60, ...wrong })).msg).toBe(msg)
})

test('months, the ranges of the trend, and the weeks of the review', async () => {
  const { call, a, days } = await family()
  for (const time of ['2026-03-02', '2026-03-01', '2026-02-23', '2026-02-22', '2025-08-31', '2025-03-02', '2024-02-29'])
    await call('updateWeight', { personId: a, time, weight: 60 })
  const counts = []
  for (const queryType of [1007, 1030, 2006, 2012, undefined]) counts.push((await days({ personId: a, queryType })).length)
  expect(counts).toEqual([2, 3, 4, 5, 7])
  expect(await days({ personId: a, queryYear: '2024', queryMonth: '02' })).toEqual([['2024-02-29', 60, null]])
  const week = await days({ queryType: 1, reviewTime: '2026-02-25', unit: 'kg' }, 'listWeightList')
  expect(week.map(([time]) => time)).toEqual(['2026-02-23', '2026-03-01'])
})
