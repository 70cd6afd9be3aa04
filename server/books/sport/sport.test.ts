import { afterAll, beforeAll, expect, test } from 'vitest'
import { checkinBody, newCheckin } from '../../../model/books/sport/checkin'
import { DONE_ALREADY, actualText, itemDone } from '../../../model/books/sport/logs'
import { plansOn } from '../../../model/books/sport/plans'
import { daysFrom } from '../../../model/day'
import { sql } from '../../store'
import sport from '.'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

async function athlete() {
  const { token } = t.account()
  const send = (name: Parameters<TestHouse['call']>[0], body: object = {}) => t.call(name, body, { token })
  const call = async (...request: Parameters<typeof send>) => (await send(...request)).data
  const sportId = await call('updateSportType', { name: '夜跑', seq: 7 })
  const planId = await call('updateSportPlan', { name: '每天跑', startDate: '2026-03-01' })
  return { send, call, sportId, planId }
}

test("every template can be imported once, in the order that was sent and after the existing types, but unknown ones can't", async () => {
  const { send, call } = await athlete()
  const templates = (await call('listSportTypeTemplate')).reverse()
  expect((await send('importSportTypeTemplate', [{ id: 1 }, { id: 999 }])).msg).toBe('模板不存在')
  await call('importSportTypeTemplate', templates)
  // A phone that is out of date still offers them.
  await call('importSportTypeTemplate', templates.slice(0, 2))
  const copies = templates.map(({ id: _, ...template }: { id: number }, i: number) => ({ ...template, seq: 8 + i }))
  expect(await call('listSportType')).toMatchObject([{ name: '夜跑' }, ...copies])
})

test("an ended plan keeps the day of its end until it continues, and isn't due in between", async () => {
  t.at('2026-03-10 08:00:00')
  const { call, planId: id } = await athlete()
  for (const [today, change, endedDate] of [
    ['2026-03-14', { status: 2, endedDate: '2030-01-01' }, '2026-03-14'],
    ['2026-03-16', { status: 2, name: '改名' }, '2026-03-14'],
    ['2026-03-17', { status: 0 }, ''],
    ['2026-03-18', { status: 2 }, '2026-03-18'],
  ] as const) {
    t.at(`${today} 00:10:00`)
    await call('updateSportPlan', { id, ...change })
    expect(await call('listSportPlanAll')).toMatchObject([{ startDate: '2026-03-01', endedDate }])
  }
  const plans = await call('listSportPlanAll')
  const due = daysFrom('2026-03-01', 31).filter((day) => plansOn(plans, day).length)
  expect(due.map((day) => +day.slice(8))).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 17, 18])
})

test("an expired plan that continues has no days in between, and a later start doesn't affect earlier days", async () => {
  t.at('2026-03-01 08:00:00')
  const { call, planId: id } = await athlete()
  await call('updateSportPlan', { id, endDate: '2026-03-03' })
  for (const [today, change] of [
    ['2026-03-08', { endDate: '' }],
    ['2026-03-10', { startDate: '2026-03-12' }],
    ['2026-03-13', { startDate: '2026-02-27' }],
  ] as const) {
    t.at(`${today} 08:00:00`)
    await call('updateSportPlan', { id, ...change })
  }
  const plans = await call('listSportPlanAll')
  const due = daysFrom('2026-02-26', 18).filter((day) => plansOn(plans, day).length)
  expect(due.map((day) => +day.slice(8)).join()).toBe('27,28,1,2,3,8,9,10,11,12,13,14,15')
})

test('a plan that was paused in an earlier version has its old days again once it continues', async () => {
  t.at('2026-03-01 08:00:00')
  const { call, planId: id } = await athlete()
  t.house.store.run(sql`UPDATE "sportPlan" SET "status" = 1, "updateTime" = '2026-03-08 08:00:00', "versions" = NULL WHERE "id" = ${id}`)
  t.house.kind('sportPlan').fillVersions(t.house.store)
  sport.migrations['sportPlan.versions'](t.house.store)
  t.at('2026-03-14 08:00:00')
  await call('updateSportPlan', { id, status: 0 })
  const plans = await call('listSportPlanAll')
  expect(['05', '08', '09', '13', '14'].map((day) => plansOn(plans, `2026-03-${day}`).length)).toEqual([1, 1, 0, 0, 1])
})

test('check-ins belong to the day of their start, and stay when their plan and their type are deleted', async () => {
  const { call, sportId, planId } = await athlete()
  const planDetailId = await call('updateSportPlanDetail', { planId, sportId })
  for (const [startTime, endTime, configValue, heat] of [
    ['2028-12-31 23:30:00', '2029-01-01 00:30:00', {}, 0.1],
    ['2028-12-31 08:00:00', '2028-12-31 09:00:00', { duration: '45' }, 0.2],
    ['2029-01-01 08:00:00', '', { startDate: '2028-02-29', endDate: '2028-02-29' }, null],
    ['2029-01-01 08:00:00', '2029-01-01 08:30:00', {}, 100],
  ] as const)
    await call('updateSportLog', { planDetailId: heat === 0.1 ? 0 : planDetailId, sportId, startTime, endTime, configValue, heat })
  await call('deleteSportPlan', { id: planId })
  await call('deleteSportType', { id: sportId })

  for (const [queryTime, queryType, totals] of [
    ['2028-12-25', 1, { hours: 1.75, days: 1, heats: 0.3, nums: 2 }],
    ['2028-02-01', 2, { hours: 0, days: 1, heats: 0, nums: 1, dateGroup: { '2028-02-29': [{}] } }],
    ['2029-06-01', 3, { hours: 0.5, nums: 1, typeGroup: { [sportId]: [{ sportType: { name: '夜跑' } }] } }],
  ] as const)
    expect(await call('countSportLog', { queryTime, queryType })).toMatchObject(totals)
  expect(await call('listSportLog', { queryTime: '2028-12-31' })).toMatchObject([{ heat: 0.2, planDetailId: 0 }, { heat: 0.1 }])
  expect([await call('listSportType'), await call('listSportPlanDetail')]).toEqual([[], []])
})

test('an item can be checked in once a day', async () => {
  const { send, call, sportId, planId } = await athlete()
  const itemId = await call('updateSportPlanDetail', { planId, sportId })
  const run = (day: string) => checkinBody({ ...newCheckin(day, '07:00'), itemId, sportId })
  await call('updateSportLog', run('2026-03-13'))
  const other = await call('updateSportLog', run('2026-03-14'))
  expect(await send('updateSportLog', run('2026-03-13'))).toMatchObject({ code: 500, msg: DONE_ALREADY })
  expect(await send('updateSportLog', { ...run('2026-03-13'), id: other })).toMatchObject({ code: 500, msg: DONE_ALREADY })
})

test("values that couldn't be shown or calculated are refused", async () => {
  const { send, sportId, planId } = await athlete()
  const log = { sportId, startTime: '2026-03-14 08:00:00' }
  for (const [name, body, msg] of [
    ['updateSportType', { name: '跑', config: '{"fields":"duration"}' }, '类型设置格式不正确'],
    ['updateSportPlan', { id: planId, endDate: '2026-02-28' }, '结束日期不能早于开始日期'],
    ['updateSportPlanDetail', { planId, sportId, targetValue: 0 }, '请检查项目时间和目标值'],
    ['updateSportLog', { ...log, endTime: '2026-03-14 07:59:00' }, '结束时间不能早于开始时间'],
    ['updateSportLog', { ...log, configValue: '{"duration":"-5"}' }, '运动数据格式不正确'],
  ] as const)
    expect(await send(name, body)).toMatchObject({ code: 500, msg })
})

test('an exercise that is added to a plan is only due from then on, but the first ones are due on all days', async () => {
  t.at('2026-03-10 08:00:00')
  const { call, sportId, planId } = await athlete()
  await call('updateSportPlanDetail', { planId, sportId })
  t.at('2026-03-14 08:00:00')
  await call('updateSportPlanDetail', { planId, sportId })
  const plans = await call('listSportPlanAll')
  expect(['01', '13', '14'].map((day) => plansOn(plans, `2026-03-${day}`)[0]!.planDetailList.length)).toEqual([1, 1, 2])
})

test("changing the sport of an item doesn't affect earlier days", async () => {
  t.at('2026-03-10 08:00:00')
  const { call, sportId, planId } = await athlete()
  const id = await call('updateSportPlanDetail', { planId, sportId, targetValue: 5, targetType: 1 })
  t.at('2026-03-14 08:00:00')
  await call('updateSportLog', checkinBody({ ...newCheckin('2026-03-14', '07:00'), itemId: id, sportId }))
  const swim = await call('updateSportType', { name: '游泳' })
  await call('updateSportPlanDetail', { id, sportId: swim, targetType: 2, targetValue: 20 })
  await call('updateSportPlan', { id: planId, repeatType: 1, repeatTime: '6' })
  const plans = await call('listSportPlanAll')
  const sportsOn = (day: string) => plansOn(plans, day).map(({ planDetailList: [item] }) => item!.sportType.name)
  expect(['2026-03-13', '2026-03-14', '2026-03-15', '2026-03-21'].map(sportsOn)).toEqual([['夜跑'], ['游泳'], [], ['游泳']])

  // The run in the morning has nothing to do with the target for swimming.
  const [log] = await call('listSportLog')
  const done = itemDone(plansOn(plans, '2026-03-14')[0]!.planDetailList[0]!, log)
  expect([done.sportType.name, done.targetValue, actualText(done, log)]).toEqual(['夜跑', null, '30分钟'])
})
