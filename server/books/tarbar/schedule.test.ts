import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { OperationName } from '../../../model/operations'
import type { DaySchedule } from '../../../model/books/tarbar/schedule'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
let token: string
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())
beforeEach(() => void (token = t.account().token))

const call = async (name: OperationName, data: object) => {
  const reply = await t.call(name, data, { token })
  expect(reply.msg).toBe('操作成功')
  return reply.data
}
const add = (values: object): Promise<number> =>
  call('appAddSchedule', { name: '晨跑', startTime: '07:00:00', endTime: '07:30:00', repeatType: 1, startDate: '2026-03-01', ...values })
const day = async (time: string) =>
  ((await call('listSchedule', { time })) as DaySchedule[]).map(({ name, startTime, scheduleLog }) =>
    [startTime.slice(0, 5), name, scheduleLog?.status].filter((part) => part !== undefined).join(' '),
  )

test('a day is planned, ticked, completed, changed and deleted, and the other days stay the same', async () => {
  const run = await add({})
  await add({ name: '早餐', startTime: '06:30:00', repeatType: 0, startDate: '2026-03-14', endDate: '2026-01-01' })
  expect(await day('2026-03-14')).toEqual(['06:30 早餐', '07:00 晨跑'])
  expect(await day('2026-03-15')).toEqual(['07:00 晨跑'])

  // The first tick and the first mark may both assume that the day has no log yet.
  const subInfo = '[{"name":"热身","status":1}]'
  await call('appChangeSchedule', { scheduleId: run, time: '2026-03-14', subInfo, status: 0 })
  await call('appChangeSchedule', { scheduleId: run, time: '2026-03-14', status: 1 })
  const [, item] = (await call('listSchedule', { time: '2026-03-14' })) as DaySchedule[]
  expect(item).toMatchObject({ id: run, iconUrl: '/profile/icon/seedling.svg', scheduleLog: { status: 1, subInfo } })
  expect(await day('2026-03-13')).toEqual(['07:00 晨跑'])

  await call('appUpdateOneSchedule', { id: run, time: '2026-03-16', startTime: '18:00:00', endTime: '18:30:00' })
  await call('appUpdateFutureSchedule', { id: run, time: '2026-03-18', name: '快走', startDate: '2026-03-01' })
  expect(await call('getScheduleAppDetail', { id: run, time: '2026-03-16' })).toMatchObject({ name: '晨跑', startTime: '18:00:00' })
  expect(await call('getScheduleAppDetail', { id: run })).toMatchObject({ name: '快走', startTime: '07:00:00', startDate: '2026-03-01' })
  await call('deleteSchedule', { type: 0, scheduleId: run, time: '2026-03-14', id: item!.scheduleLog!.id })
  await call('deleteSchedule', { type: 1, scheduleId: run, time: '2026-03-20' })
  expect(await Promise.all(['13', '14', '16', '17', '19', '20'].map((date) => day(`2026-03-${date}`)))).toEqual([
    ['07:00 晨跑'],
    ['06:30 早餐'],
    ['18:00 晨跑'],
    ['07:00 晨跑'],
    ['07:00 快走'],
    [],
  ])
  expect(await t.call('appUpdateOneSchedule', { id: run, time: '2026-03-20', name: '乙' }, { token })).toMatchObject({ code: 500 })

  await call('deleteSchedule', { type: 2, scheduleId: run })
  expect(await call('getScheduleAppAll', {})).toHaveLength(1)
  expect(await day('2026-03-17')).toEqual([])
})

test("what was done stays done and visible, and a day that was deleted elsewhere can't be marked", async () => {
  const mark = (scheduleId: number, time: string, status = 1) => t.call('appChangeSchedule', { scheduleId, time, status }, { token })
  const counted = async () => {
    const rows = (await call('appScheduleCount', { type: 0, queryType: 2, queryTime: '2026-03' })) as {
      countMap: Record<string, number | null>
    }[]
    return rows.map(({ countMap }) => Object.keys(countMap).filter((day) => countMap[day]))
  }
  // It repeats on Mondays.
  const yoga = await add({ name: '瑜伽', repeatType: 2, repeatTime: '2' })
  await mark(yoga, '2026-03-02')
  await mark(yoga, '2026-03-09', 0)
  await call('updateSchedule', { id: yoga, time: '2026-03-02', repeatTime: '3', startDate: '2026-03-10' })
  expect(await Promise.all(['02', '03', '09', '10'].map((date) => day(`2026-03-${date}`)))).toEqual([
    ['07:00 瑜伽 1'],
    [],
    [],
    ['07:00 瑜伽'],
  ])
  expect(await counted()).toEqual([['2026-03-02']])
  expect((await call('getScheduleAppDetail', { id: yoga, time: '2026-03-02' })).startDate).toBe('2026-03-10')

  await call('deleteSchedule', { type: 0, scheduleId: yoga, time: '2026-03-17' })
  expect(await mark(yoga, '2026-03-17')).toMatchObject({ msg: '记录不存在' })
  await call('deleteSchedule', { type: 0, scheduleId: yoga, time: '2026-03-02' })
  expect([await day('2026-03-02'), await counted()]).toEqual([[], [[]]])

  // Only the first day is left, and then that is deleted too. What was done stays.
  await mark(yoga, '2026-03-24')
  await call('updateSchedule', { id: yoga, time: '2026-03-31', repeatType: 0, startDate: '2026-03-31' })
  await call('deleteSchedule', { type: 0, scheduleId: yoga, time: '2026-03-31' })
  expect([await day('2026-03-24'), await day('2026-03-31'), await counted()]).toEqual([['07:00 瑜伽 1'], [], [['2026-03-24']]])
  await call('deleteSchedule', { type: 1, scheduleId: yoga, time: '2026-03-24' })
  expect(await call('getScheduleAppAll', {})).toEqual([])

  const once = await add({ name: '体检', repeatType: 0, startDate: '2026-03-20' })
  await mark(once, '2026-03-20')
  const moved = async (from: string, to: string) => {
    await call('updateSchedule', { id: once, time: from, startDate: to })
    return [await day(from), await day(to)]
  }
  expect(await moved('2026-03-20', '2026-03-21')).toEqual([[], ['07:00 体检 1']])
  expect(await moved('2026-03-21', '2026-03-13')).toEqual([[], ['07:00 体检 1']])
  // Today is the 14th. Next time it has to be done again.
  expect(await moved('2026-03-13', '2026-03-22')).toEqual([['07:00 体检 1'], ['07:00 体检']])
})

test('two devices tick the parts of a day, and neither undoes the ticks of the other', async () => {
  const parts = (ticks: string) => JSON.stringify([...ticks].map((char) => ({ name: char.toLowerCase(), status: +(char < 'a') })))
  const scheduleId = await add({ subInfo: parts('abc') })
  const time = '2026-03-14'
  // Both phones show a day without a log.
  const first = (ticks: string) =>
    t.call('appChangeSchedule', { scheduleId, time, status: 0, subInfo: parts(ticks), revision: 0 }, { token })
  const { data: id } = await first('Abc')
  const overtaken = await first('aBc')
  expect(overtaken).toMatchObject({ code: 409, data: { id, subInfo: parts('Abc') } })
  await call('appChangeSchedule', { id, revision: overtaken.data.revision, subInfo: parts('ABc') })
  const [{ scheduleLog }] = (await call('listSchedule', { time })) as [DaySchedule]
  expect(scheduleLog).toMatchObject({ id, status: 0, subInfo: parts('ABc') })
})

test('copying a day includes schedules that only happen once, with their reminders and without their logs', async () => {
  await add({})
  const events = [{ title: '日程', body: '开会', startTime: '2026-03-31 07:00:00' }]
  const once = await add({
    name: '开会',
    repeatType: 0,
    startDate: '2026-03-31',
    eventIds: '17',
    calendarEvents: { kind: 'schedule', events },
  })
  await call('appChangeSchedule', { scheduleId: once, time: '2026-03-31', status: 1 })
  await call('copyScheduleCopy', { fromDay: '2026-03-31', toDay: '2026-04-01' })
  expect(await day('2026-04-01')).toEqual(['07:00 晨跑', '07:00 开会'])
  const copies = ((await call('listSchedule', { time: '2026-04-01' })) as DaySchedule[]).filter(({ name }) => name === '开会')
  expect(copies).toMatchObject([{ eventIds: '', scheduleLog: null, startDate: '2026-04-01' }])
  expect(copies[0]!.id).not.toBe(once)
  const rings = () => call('listDayRings', { day: '2026-04-01' })
  expect(await rings()).toMatchObject([{ text: '开会', time: '07:00:00' }])
  // The copy has reminders of its own.
  await call('deleteSchedule', { type: 2, scheduleId: once })
  expect(await rings()).toHaveLength(1)
})

test('the list of all schedules only shows ticks for those that happen once', async () => {
  const parts = '[{"name":"热身"}]'
  const ids = [await add({ repeatType: 0, subInfo: parts }), await add({ subInfo: parts })]
  for (const scheduleId of ids) await call('appChangeSchedule', { scheduleId, time: '2026-03-01', subInfo: '[{"name":"热身","status":1}]' })
  const all = (await call('getScheduleAppAll', {})) as DaySchedule[]
  expect(ids.map((id) => all.find((row) => row.id === id)!.subInfo)).toEqual(['[{"name":"热身","status":1}]', parts])
})

test('the statistics of a week, a month and a year', async () => {
  const run = await add({ startDate: '2026-03-10' })
  const read = await add({ name: '读书', repeatType: 2, repeatTime: '2,4', color: '' })
  await add({ name: '去年', startDate: '2025-03-01', endDate: '2025-12-31' })
  for (const time of ['2026-03-10', '2026-03-12', '2026-04-01']) await call('appChangeSchedule', { scheduleId: run, time, status: 1 })
  await call('appChangeSchedule', { scheduleId: read, time: '2026-03-11', status: 1 })
  await call('appChangeSchedule', { scheduleId: read, time: '2026-03-09', status: 0 })

  const count = (queryType: number, queryTime: string) =>
    call('appScheduleCount', { type: 0, queryType, queryTime, queryYear: '2026' }) as Promise<
      { name: string; countMap: Record<string, number | null> }[]
    >
  // A Sunday belongs to the week that ends with it.
  const week = await count(1, '2026-03-15')
  expect(week.map(({ name, countMap }) => [name, ...Object.values(countMap)])).toEqual([
    ['晨跑', null, 1, 0, 1, 0, 0, 0],
    ['读书', 0, null, 1, null, null, null, null],
  ])
  expect(Object.keys(week[0]!.countMap)).toEqual([9, 10, 11, 12, 13, 14, 15].map((date) => `2026-03-${String(date).padStart(2, '0')}`))
  const month = (await count(2, '2026-03'))[0]!.countMap
  expect([Object.keys(month).length, month['2026-03-09'], month['2026-03-12'], month['2026-03-31']]).toEqual([31, null, 1, 0])
  // The year is a parameter of its own. The month beside it may be in another year.
  const year = await count(3, '2025-02')
  expect(year.map(({ countMap }) => Object.values(countMap))).toEqual([
    [0, 0, 2, 1, 0, 0, 0, 0, 0, 0, 0, 0],
    [0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0],
  ])
})

test.each([
  [{ name: ' ' }, '名称不为空'],
  [{ startTime: '09:00:00', endTime: '08:00:00' }, '结束时间大于开始'],
  [{ endDate: '2026-02-01' }, '结束时间须大于开始'],
  [{ repeatType: 7 }, '重复方式不正确'],
])('an impossible schedule is refused: %j', async (values, msg) => {
  const record = { name: '甲', startTime: '07:00:00', endTime: '08:00:00', repeatType: 1, startDate: '2026-03-01', ...values }
  expect(await t.call('appAddSchedule', record, { token })).toMatchObject({ code: 500, msg })
  expect(await call('getScheduleAppAll', {})).toEqual([])
})
