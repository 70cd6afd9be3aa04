import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { DueTask } from '../../../model/books/studyPlan'
import { daysFrom } from '../../../model/day'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
beforeEach(() => t.at('2028-02-20 09:00:00'))
afterAll(() => t.close())

async function planOf(startTime: string, endTime: string) {
  const { token } = t.account()
  const call = (name: Parameters<TestHouse['call']>[0], body: object, id?: number) => t.call(name, body, { token, id })
  const planId = (await call('updatePlan', { name: '备考', startTime, endTime })).data
  const type = (await call('updateTypeCommon', { name: 'constructor', category: 803, remark: '#F8BCB1' })).data
  const save = (task: object) => call('updatePlanDetail', { planId, type, name: '任务', startTime: '08:00', endTime: '08:30', ...task })
  return {
    call,
    planId,
    type,
    save,
    add: async (task: object): Promise<number> => (await save(task)).data,
    dayOf: async (queryTime: string) => (await call('listPlanLogDetail', { planId, queryTime })).data,
  }
}

test('each repeat rule has its own days, across a leap day and at both ends of the plan', async () => {
  const { add, dayOf } = await planOf('2028-02-15', '2028-03-10')
  const plan = daysFrom('2028-02-15', 25).map((day) => day.slice(5))
  const rules = [
    [0, '2028-03-12', '03-12'],
    [1, '', plan.join(' ')],
    [2, '2,1', '02-20 02-21 02-27 02-28 03-05 03-06'],
    [3, '1,29,31', '02-29 03-01'],
    [4, '5', '02-20 02-25 03-01 03-06'],
    [5, '', '02-20 02-21 02-22 02-24 02-27 03-06'],
    [null, '', plan.join(' ')],
  ] as const
  const due = new Map<number, string[]>()
  for (const [repeatType, repeatTime] of rules) due.set(await add({ repeatType, repeatTime }), [])
  for (const day of daysFrom('2028-02-01', 60)) for (const { id } of (await dayOf(day)).planDetails) due.get(id)!.push(day.slice(5))
  expect([...due.values()].map((days) => days.join(' '))).toEqual(rules.map(([, , days]) => days))
  expect(await dayOf('2028-03-01')).toMatchObject({ total: 24, current: 5 })
})

test('minutes, ticks and progress match, a summary keeps the ticks, and a plan is deleted with its records', async () => {
  const { call, planId, type, add, dayOf } = await planOf('2028-02-28', '2028-03-01')
  const [timed, ticked] = [await add({ repeatType: 1 }), await add({ category: 1, type: 0, startTime: '', endTime: '' })]
  for (const [startTime, endTime, duration] of [
    ['2028-02-28 08:00:00', '2028-02-28 08:40:00', 29],
    ['2028-02-29 08:00:00', '2028-02-29 08:10:00', 10],
    ['2028-02-29 23:30:00', '2028-03-01 00:30:00', 45],
  ] as const)
    await call('updatePlanDetailLog', { planDetailId: timed, startTime, endTime, duration, time: '2000-01-01' })
  const tick = (revision: number) => call('updatePlanLog', { planId, time: '2028-03-01', proLogs: `${ticked}`, revision })
  await call('updatePlanLog', { planId, time: '2028-03-01', timeLogs: `${timed}` })
  // If a screen doesn't show that mark yet, it learns about it before it makes its own.
  const { code, data } = await tick(0)
  expect([code, data.timeLogs]).toEqual([409, `${timed}`])
  await tick(data.revision)
  await call('updatePlanLog', { planId, time: '2028-03-01', achieve: '做完了' })
  await call('deleteTypeCommon', {}, type)

  const last = await dayOf('2028-03-01')
  expect(last.planLog).toMatchObject({ achieve: '做完了', proLogs: `${ticked}` })
  expect(last.planDetails.map(({ isLog, proDays }: DueTask) => `${isLog} ${proDays}`)).toEqual(['1 1', '1 0'])
  expect(Object.entries(last.typeCount)).toEqual([['constructor', 30]])
  expect(Object.entries((await dayOf('2028-02-29')).typeCount)).toEqual([['constructor', 55]])
  expect((await call('listPlan', { status: 0 })).data).toMatchObject([{ detailCount: 2, typeName: 'constructor', process: 50 }])
  for (const [queryDay, queryType, minutes] of [
    ['2028-02-28', 0, [29]],
    ['2028-03-05', 1, [84]],
    ['2028-03-01', 2, []],
  ] as const) {
    const { detail } = (await call('appCountPlan', { id: planId, queryDay, queryType })).data
    expect(Object.values(detail)).toEqual(minutes.map((duration) => ({ duration, typeColour: '#F8BCB1' })))
  }

  // The time log doesn't count pauses either, and divides a night between its days.
  const logged = async (queryDay: string) => (await call('listTimeAppCount', { queryDay })).data.data.plan
  expect([await logged('2028-02-28'), await logged('2028-02-29'), await logged('2028-03-01')]).toEqual([29, 10 + 23, 22])

  await call('deletePlan', {}, planId)
  for (const list of ['listPlanDetail', 'listPlanDetailLog'] as const) expect((await call(list, {})).data).toEqual([])
  expect(await logged('2028-02-28')).toBe(0)
})

test("changing the duration or the days of a task doesn't affect what was done", async () => {
  const { call, add, dayOf } = await planOf('2028-02-20', '2028-02-29')
  const id = await add({ repeatType: 1 })
  for (const day of daysFrom('2028-02-20', 5))
    await call('updatePlanDetailLog', { planDetailId: id, startTime: `${day} 08:00:00`, endTime: `${day} 08:30:00`, duration: 30 })
  const progress = async () => (await call('listPlan', {})).data[0].process
  expect(await progress()).toBe(50)
  t.at('2028-02-25 09:00:00')
  await call('updatePlanDetail', { id, endTime: '08:45' })
  expect(await progress()).toBe(50)
  // Of the ten days, Friday and Tuesday are left. What was studied on a day that isn't due any more stays in its list.
  await call('updatePlanDetailLog', { planDetailId: id, startTime: '2028-02-26 08:00:00', endTime: '2028-02-26 08:10:00', duration: 10 })
  await call('updatePlanDetail', { id, repeatType: 2, repeatTime: '6,3' })
  expect(await progress()).toBe(71)
  const shown = await Promise.all(daysFrom('2028-02-24', 4).map(dayOf))
  expect(shown.map(({ planDetails }) => planDetails.map((task: DueTask) => `${task.endTime} ${task.repeatType}`).join())).toEqual([
    '08:30 1',
    '08:45 2',
    '08:45 2',
    '',
  ])
  // A new task hasn't missed the days before it. Of those, only the ones on which it was done afterwards count.
  const planDetailId = await add({ repeatType: 1 })
  expect(await progress()).toBe(42)
  await call('updatePlanDetailLog', { planDetailId, startTime: '2028-02-22 08:00:00', endTime: '2028-02-22 08:30:00', duration: 30 })
  expect(await progress()).toBe(46)
})

test('a task that is only on one day has the times that it was last given, also after that day', async () => {
  const { call, add, dayOf } = await planOf('2028-02-20', '2028-02-29')
  const id = await add({ repeatType: 0, repeatTime: '2028-02-20', endTime: '09:00' })
  await call('updatePlanDetailLog', { planDetailId: id, startTime: '2028-02-20 08:00:00', endTime: '2028-02-20 08:30:00', duration: 30 })
  t.at('2028-02-21 09:00:00')
  await call('updatePlanDetail', { id, endTime: '08:30' })
  expect((await dayOf('2028-02-20')).planDetails).toMatchObject([{ endTime: '08:30' }])
  expect((await call('listPlan', {})).data).toMatchObject([{ process: 100 }])
  // If the task is moved, what was studied stays on its day.
  await call('updatePlanDetail', { id, repeatTime: '2028-02-22', endTime: '09:30' })
  expect((await dayOf('2028-02-20')).planDetails).toMatchObject([{ repeatTime: '2028-02-20' }])
})

test("values that couldn't be shown or calculated are refused", async () => {
  const { call, planId, save, add } = await planOf('2028-02-28', '2028-03-01')
  const times = { startTime: '2028-02-28 08:00', endTime: '2028-02-28 08:00:00', duration: 0 }
  for (const [reply, msg] of [
    [await call('updatePlan', { id: planId, endTime: '2028-02-28' }), '结束时间不能早于开始时间'],
    [await call('updatePlan', { id: planId, endTime: '9999-01-01' }), '计划周期不能超过20年'],
    [await save({ type: 0 }), '请选择科目'],
    [await save({ startTime: '23:50', endTime: '00:15' }), '结束时间需大于开始时间'],
    [await save({ repeatType: 0, repeatTime: '2028-02-30' }), '请选择执行日期'],
    [await save({ repeatType: 2, repeatTime: '0' }), '请选择每周重复星期'],
    [await save({ repeatType: 3 }), '请选择每月重复日期'],
    [await save({ repeatType: 4, repeatTime: '0' }), '请输入正确的间隔天数'],
    [await call('updatePlanDetailLog', times), '请选择学习任务'],
    [await call('updatePlanDetailLog', { ...times, planDetailId: await add({}) }), '结束时间需大于开始时间'],
  ] as const)
    expect(reply).toMatchObject({ code: 500, msg })
})
