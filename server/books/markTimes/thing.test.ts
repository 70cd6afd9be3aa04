import { afterAll, beforeAll, expect, test } from 'vitest'
import type { OperationName } from '../../../model/operations'
import { sql } from '../../store'
import { type TestHouse, openTestHouse } from '../../testHouse'
import { keepUnits } from './units'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

async function withRecords(times: string[]) {
  const { token } = t.account()
  const call = (name: OperationName, data: object, id?: number) => t.call(name, data, { token, id })
  const { data: thingId } = await call('updateThing', { name: '跑步' })
  for (const time of times) await call('updateThingRecord', { thingId, time })
  return { call, thingId }
}
const TIMES = ['2028-02-29 23:59:59', '2028-03-01 00:00:00', '2028-02-29 00:00:00', '2028-01-31 23:59:59', '2028-02-01 00:00:00']

test('records are listed by day, by month or all, and the type shows its latest one', async () => {
  const { call, thingId } = await withRecords(TIMES)
  const places = async (body: object) =>
    (await call('listThingRecord', { thingId, ...body })).data.map(({ time }: { time: string }) => TIMES.indexOf(time))
  expect(await places({ queryTime: '2028-02-29', startTime: '2028-02-29', endTime: '2028-02-29' })).toEqual([2, 0])
  expect(await places({ queryTime: '2028-02-10' })).toEqual([4, 2, 0])
  expect(await places({})).toEqual([1, 0, 2, 4, 3])
  await call('updateThing', { name: '理发' })
  expect((await call('listThing', { status: 0 })).data).toMatchObject([
    { preTime: TIMES[1], iconUrl: '/profile/icon/pushpin.svg' },
    { preTime: null },
  ])

  await call('deleteThing', {}, thingId)
  expect((await call('listThingRecord', { thingId })).msg).toBe('记录不存在')
})

test('a week and a month count the records of each day, but only for active types', async () => {
  const { call } = await withRecords(TIMES)
  await call('updateThing', { name: '理发' })
  await call('updateThing', { name: '旧的', status: 1 })
  const count = async (queryType: number) => (await call('countThing', { queryType, queryTime: '2028-02-29', status: 0 })).data
  expect(await count(1)).toMatchObject([
    { recordsNum: 3, thingRecords: [null, 2, 1, null, null, null, null] },
    { recordsNum: 0, thingRecords: Array(7).fill(null) },
  ])
  expect((await count(2))[0]).toMatchObject({ recordsNum: 3, thingRecords: [1, ...Array(27).fill(null), 2] })
})

test('values that no screen could read are refused', async () => {
  const { call, thingId } = await withRecords([])
  for (const [name, body, msg] of [
    ['updateThing', { name: '' }, '请输入名称'],
    ['updateThing', { id: thingId, color: 'red' }, '颜色格式不正确'],
    ['updateThing', { id: thingId, config: '{"name":"距离"}' }, '属性配置格式不正确'],
    ['updateThingRecord', { thingId }, '请填写记录时间'],
    ['updateThingRecord', { thingId, time: TIMES[0], content: '[{"距离":{}}]' }, '记录内容格式不正确'],
    ['countThing', { queryType: 1, queryTime: '2027-02-29' }, '日期格式不正确'],
  ] as const)
    expect((await call(name, body)).msg).toBe(msg)
})

test('a quick record keeps its units when its type gets others, and records of earlier versions keep the last ones', async () => {
  const { call, thingId } = await withRecords([])
  const config = (unit: string, name = '距离') => JSON.stringify([{ name, type: 1, unit, default: '5' }])
  await call('updateThing', { id: thingId, config: config('公里') })
  const { data: id } = await call('updateThingRecord', { thingId, time: TIMES[0], content: '[{"距离":"5"}]' })
  await call('updateThing', { id: thingId, config: config('米', '里程') })
  const units = async () => (await call('listThingRecord', { thingId })).data[0].units
  expect(await units()).toBe('{"距离":"公里"}')
  t.house.store.run(sql`UPDATE "thingRecord" SET "units" = '' WHERE "id" = ${id}`)
  keepUnits(t.house.store)
  expect(await units()).toBe('{"距离":"米"}')
})
