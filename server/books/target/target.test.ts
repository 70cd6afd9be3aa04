import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Step, Target } from '../../../model/books/target'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

const RUN = { name: '跑步', num: '1', step: 0.1, startTime: '2026-03-01', endTime: '2026-03-31' }

async function owner() {
  const { token } = t.account()
  const call = (name: Parameters<TestHouse['call']>[0], data: object, id?: number) => t.call(name, data, { token, id })
  const { data: id } = await call('updateTarget', RUN)
  return {
    id,
    call,
    step: async (step: object = {}) => (await call('updateTargetLog', { viewItemId: id, status: 1, ...step })).data as number,
    steps: async () => (await call('listTargetLog', { viewItemId: id })).data as Step[],
    progress: async () => (await call('detailTarget', {}, id)).data.progress,
  }
}

test('ten steps of 0.1 make 1, undoing a step removes only that one, and an edit keeps the progress', async () => {
  const { id, call, step, steps, progress } = await owner()
  let last = 0
  for (let n = 0; n < 10; n++) last = await step()
  expect(await progress()).toBe(1)
  await step({ id: last, status: 0, step: 0.1 })
  expect((await steps()).map(({ result }) => result)).toEqual([0.9, 1, 0.9, 0.8, 0.7, 0.6, 0.5, 0.4, 0.3, 0.2, 0.1])

  await call('updateTarget', { id, step: 5, progress: 99, status: 1 })
  expect((await call('listTarget', { status: 0 })).data).toEqual([])
  expect((await call('listTarget', { status: 1 })).data).toMatchObject([
    { progress: 0.9, iconUrl: '/profile/icon/seedling.svg', startDate: '2026-03-01' },
  ])
  await call('deleteTarget', {}, id)
  expect(await call('updateTargetLogRemark', { id: last, remark: '还在吗' })).toMatchObject({ msg: '记录不存在' })
})

test('if two devices mark the same day, it is marked once, but a step that was entered by hand is always saved', async () => {
  const { step, progress } = await owner()
  const tick = { time: '2026-03-02', isTick: true }
  expect(await step(tick)).toBe(await step(tick))
  expect(await progress()).toBe(0.1)
  await step({ ...tick, step: 0.1 })
  await step({ ...tick, remark: '又跑了一圈' })
  expect(await progress()).toBe(0.3)
})

test('undoing a day subtracts what that day has added, whatever else was logged or changed', async () => {
  const { id, call, step, progress } = await owner()
  const [yesterday, today] = ['2026-03-13', '2026-03-14']
  await step({ time: yesterday })
  await step({ time: today, step: 20 })
  await step({ time: today, step: 5, status: 0 })
  await call('updateTarget', { id, step: 7 })
  await step({ time: today, status: 0 })
  expect(await progress()).toBe(0.1)
  // This request comes from another phone, which still shows the tick.
  await step({ time: today, status: 0 })
  expect(await progress()).toBe(0.1)
  await step({ time: today, step: 5, status: 0 })
  await step({ time: today })
  expect(await progress()).toBe(2.1)
  await step({ time: today, status: 0 })
  expect(await progress()).toBe(-4.9)
})

test('an undone day has no steps left, not even one for this evening, however often it is tapped', async () => {
  const { step, progress, call, id } = await owner()
  await step({ time: '2026-03-14', createTime: '2026-03-14 20:00:00', step: 3 })
  for (let tap = 0; tap < 3; tap++) await step({ time: '2026-03-14', status: 0 })
  expect(await progress()).toBe(0)
  const shown = async () => (await call('listUserView', { type: 1, time: '2026-03-14' })).data['2026-03-14'][0].status
  expect(await shown()).toBe(0)
  await step({ time: '2026-03-14', isTick: true })
  expect([await shown(), (await call('detailTarget', {}, id)).data.progress]).toEqual([1, 0.1])
})

test('a step that is moved to another time also moves in the total, but a changed note moves nothing', async () => {
  const { call, step, steps } = await owner()
  const madeUp = await step({ step: 3, time: '2026-03-10' })
  const down = await step({ step: 1, status: 0 })
  await call('updateTargetLogRemark', { id: madeUp, remark: '补记', createTime: '2026-03-14 11:30:00' })
  await call('updateTargetLogRemark', { id: down, remark: '记多了', createTime: '2026-02-28 23:59:59', step: 7 })
  await call('updateTargetLogRemark', { id: down, remark: '' })
  expect(await steps()).toMatchObject([
    { id: madeUp, remark: '补记', time: '2026-03-10', result: 2 },
    { id: down, remark: '', time: '2026-02-28', createTime: '2026-02-28 23:59:59', result: -1 },
  ])
})

test('invalid amounts, periods and times are refused', async () => {
  const { id, call, progress } = await owner()
  for (const bad of [{ num: '.' }, { num: -1 }, { step: 0 }, { name: ' ' }, { endTime: '2026-02-28' }, { remark: 'url(x)' }])
    expect((await call('updateTarget', { ...RUN, ...bad })).code, JSON.stringify(bad)).toBe(500)
  for (const bad of [{ step: 0 }, { step: 'x' }, { status: 2 }, { createTime: '昨天' }, { time: '2026-02-30' }])
    expect((await call('updateTargetLog', { viewItemId: id, ...bad })).code, JSON.stringify(bad)).toBe(500)
  expect(await progress()).toBe(0)
})

test('a review lists the active targets that run in its week or month, with the progress at its end', async () => {
  const { call, step } = await owner()
  await call('updateTarget', { ...RUN, name: '二月', startTime: '2026-02-01', endTime: '2026-02-23' })
  await call('updateTarget', { ...RUN, name: '已归档', status: 1 })
  const names = async (queryMonth: number, reviewTime: string) =>
    ((await call('listTargetMonthList', { queryMonth, reviewTime })).data as Target[]).map(({ name }) => name)
  expect(await names(1, '2026-02-25')).toEqual(['二月', '跑步'])
  expect(await names(2, '2026-02-25')).toEqual(['二月'])
  expect(await names(1, '2026-04-06')).toEqual([])
  for (const time of ['2026-03-08', '2026-03-09']) await step({ time })
  expect((await call('listTargetMonthList', { queryMonth: 1, reviewTime: '2026-03-02' })).data).toMatchObject([{ progress: 0.1 }])
})
