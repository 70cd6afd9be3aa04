import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { OperationName } from '../../../model/operations'
import { sql } from '../../store'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
let token: string
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())
beforeEach(() => {
  // This is a Monday.
  t.at('2024-02-26 08:00:00')
  token = t.account().token
})

const ask = async (name: OperationName, data = {}, id?: number) => (await t.call(name, data, { token, id })).data
const namesOn = async (searchValue: string) => (await ask('listHabit', { searchValue })).map(({ name }: { name: string }) => name)
async function checkIn(viewItemId: number, counts: Record<string, number>) {
  for (const [time, count] of Object.entries(counts))
    for (let n = 1; n <= count; n++) await ask('updateHabitLog', { viewItemId, time, remark: `第${n}次`, status: 1 })
}

test('a day lists the habits that are due or were checked in, in their order and without archived ones', async () => {
  const weekly = await ask('updateHabit', { name: '周一', repeatTime: '1' })
  const daily = await ask('updateHabit', { name: '每天', repeatNum: 0 })
  await ask('updateHabitStatus', { id: await ask('updateHabit', { name: '归档', type: 3 }), status: 1 })
  await checkIn(weekly, { '2024-02-28': 2 })
  expect(await Promise.all(['2024-02-25', '2024-02-26', '2024-02-27'].map(namesOn))).toEqual([[], ['周一', '每天'], ['每天']])
  await ask('sortHabit', [{ id: daily }, { id: weekly }])
  expect(await ask('listHabit', { searchValue: '2024-02-28' })).toMatchObject([
    { name: '每天', repeatNum: 1, iconUrl: '/profile/icon/seedling.svg', habitLogs: [] },
    { name: '周一', habitLogs: [{ remark: '第2次' }, { remark: '第1次' }] },
  ])
  expect(await ask('countByTypeHabit')).toMatchObject({ 0: [{ id: daily, resultDays: 0 }, { id: weekly }], 1: [], 2: [], 3: [] })
  expect(await ask('countByTypeHabit', { type: 3, status: 1 })).toMatchObject({ 0: [], 3: [{ name: '归档' }] })
})

test('if two devices tick the same day, it is ticked once, but a note is always saved', async () => {
  const viewItemId = await ask('updateHabit', { name: '喝水', repeatNum: 2 })
  const tick = (remark = '') => ask('updateHabitLog', { viewItemId, time: '2024-02-26', status: 1, remark, isTick: true })
  const [first, second, third] = [await tick(), await tick(), await tick()]
  expect([second !== first, third === second]).toEqual([true, true])
  await tick('和妈妈一起')
  expect((await ask('listHabit', { searchValue: '2024-02-26' }))[0].habitLogs).toHaveLength(3)
})

test('an archived habit keeps its reminders, which ring again after it is restored', async () => {
  const event = { body: '要跑步了哦', startTime: '2024-02-26 07:00:00', rrule: 'FREQ=DAILY;INTERVAL=1' }
  const id = await ask('updateHabit', { name: '跑步', warnTime: '07:00', calendarEvents: { kind: 'habit', events: [event] } })
  const rings: number[] = []
  for (const status of [1, 0]) {
    await ask('updateHabitStatus', { id, status })
    rings.push((await ask('listDayRings', { day: '2024-02-27' })).length)
  }
  expect(rings).toEqual([0, 1])
})

test('totals, month, year and review match, and a changed goal applies from its day on', async () => {
  const id = await ask('updateHabit', { name: '喝水', repeatNum: 3, repeatTime: '1,3,4,5' })
  await checkIn(id, { '2023-12-31': 3, '2024-02-28': 2, '2024-02-29': 4, '2024-03-01': 3, '2024-03-02': 1 })
  await checkIn(await ask('updateHabit', { name: '别的' }), { '2024-02-28': 1 })
  expect(await ask('detailHabit', { id })).toMatchObject({ resultDays: 3, resultNums: 13 })

  const february = await ask('listHabitCountByTime', { id, queryTime: '2024-02' })
  expect(Object.keys(february)).toEqual(['2024-02-28', '2024-02-29'])
  expect(february['2024-02-28']).toMatchObject([{ remark: '第1次' }, { remark: '第2次' }])
  expect(await ask('listHabitCountByTime', { id: '', queryTime: '2024-02' })).toEqual({})
  const year = await ask('countByYearHabit', { id, queryTime: 2024 })
  expect([year[2], Object.keys(year[3]), year[12]]).toEqual([february, ['2024-03-01', '2024-03-02'], {}])

  const [{ habitLogs }] = await ask('listHabitWeekAndMonthList', { queryType: 1, reviewTime: '2024-02-29' })
  expect(habitLogs.map(({ dayNum, status }: Record<string, number>) => `${dayNum}:${status}`).join(' ')).toBe('0:0 0:2 2:0 4:1 3:1 1:0 0:2')
  expect(await ask('listHabitWeekAndMonthList', { queryType: 2, reviewTime: '2024-01-15' })).toEqual([])

  // If it is corrected on its first day, the change counts from the start.
  await ask('updateHabit', { id, repeatNum: 2 })
  expect((await ask('countByTypeHabit'))[0][0]).toMatchObject({ resultDays: 4, resultNums: 13 })
  t.at('2024-03-01 08:00:00')
  await ask('updateHabit', { id, repeatNum: 4, versions: [] })
  expect((await ask('countByTypeHabit'))[0][0]).toMatchObject({ resultDays: 3, resultNums: 13 })
  const goalOn = async (searchValue: string) => (await ask('listHabit', { searchValue }))[0].repeatNum
  expect([await goalOn('2024-02-29'), await goalOn('2024-03-01')]).toEqual([2, 4])
})

test("a habit from a version that didn't store changes has had the same rule since its first day", async () => {
  const id = await ask('updateHabit', { name: '喝水', repeatTime: '1' })
  t.house.store.run(sql`UPDATE "habit" SET "versions" = '' WHERE "id" = ${id}`)
  t.house.kind('habit').fillVersions(t.house.store)
  t.at('2024-03-06 08:00:00')
  await ask('updateHabit', { id, repeatTime: '3' })
  const due = await Promise.all(['2024-02-26', '2024-02-28', '2024-03-04', '2024-03-06', '2024-03-11'].map(namesOn))
  expect(due.map(({ length }) => length)).toEqual([1, 0, 1, 1, 0])
})

test('a check-in with the id of an earlier one is added to it, and all are deleted with their habit', async () => {
  const viewItemId = await ask('updateHabit', { name: '喝水' })
  const first = await ask('updateHabitLog', { viewItemId, time: '2024-02-26' })
  const second = await ask('updateHabitLog', { id: first, viewItemId, time: '2024-02-26' })
  await ask('deleteHabitLog', {}, first)
  expect(await ask('listHabit', { searchValue: '2024-02-26' })).toMatchObject([{ habitLogs: [{ id: second }] }])
  await ask('deleteHabit', {}, viewItemId)
  expect(await t.call('deleteHabitLog', {}, { token, id: second })).toMatchObject({ msg: '记录不存在' })
})

test.each([
  ['updateHabit', {}, '名称不为空'],
  ['updateHabit', { name: '甲', repeatTime: '' }, '请选择星期'],
  ['updateHabit', { name: '甲', repeatType: 3, repeatTime: '32' }, '请选择月份日期'],
  ['updateHabit', { name: '甲', warnTime: '08:00,25:00' }, '提醒时间格式不正确'],
  ['updateHabitLog', { time: '2024-02-26' }, '请选择习惯'],
  ['listHabit', { searchValue: '2023-02-29' }, '日期格式不正确'],
] as const)('%s refuses %j', async (name, data, msg) => {
  expect(await t.call(name, data, { token })).toMatchObject({ code: 500, msg })
})
