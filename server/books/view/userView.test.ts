import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { CountedDay } from '../../../model/books/countdownDay/event'
import type { DayHabit } from '../../../model/books/habit'
import type { DaySchedule } from '../../../model/books/tarbar/schedule'
import { type ViewEntry, readEntry } from '../../../model/books/view/entry'
import { weekDays } from '../../../model/day'
import { groupBy } from '../../../model/group'
import type { OperationName } from '../../../model/operations'
import { fillDemo } from '../../demo'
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

const ask = async (name: OperationName, data = {}) => {
  const reply = await t.call(name, data, { token })
  expect(reply.msg).toBe('操作成功')
  return reply.data
}
const view = (type: number, time: string): Promise<Record<string, ViewEntry[]>> => ask('listUserView', { type, time })
const namesOf = async (type: number, time: string) =>
  Object.entries(await view(type, time)).map(([day, entries]) =>
    [day, ...entries.map(({ name, status }) => name + (status ? '✓' : ''))].join(' '),
  )

test('each day has the entries of all books, in the day, the week and the month', async () => {
  // The 20th of the first lunar month was 29 February 2024.
  const event = await ask('updateEvent', { eventName: '生日', time: '1990-01-20', type: 1, remark: 3 })
  await ask('updateEvent', { eventName: '归档', time: '2024-02-27', status: 1 })
  const times = { startTime: '07:00:00', endTime: '07:30:00' }
  const scheduleId = await ask('appAddSchedule', { name: '晨跑', ...times, repeatType: 4, repeatTime: '2', startDate: '2024-02-26' })
  await ask('deleteSchedule', { type: 0, scheduleId, time: '2024-03-03' })
  const matter = await ask('updateMatter', { title: '周报', startTime: '2024-02-01 ', matterRepeat: { type: 2, repeatWeeks: '5,6' } })
  await ask('updateTarget', { name: '读书', num: 10, step: 1, startTime: '2024-02-29', endTime: '2024-03-01' })
  await ask('updateTarget', { name: '归档', num: 10, step: 1, startTime: '2024-02-01', endTime: '2024-03-31', status: 1 })
  const habit = await ask('updateHabit', { name: '喝水', repeatTime: '4,0' })
  await ask('updateHabitLog', { viewItemId: habit, time: '2024-02-27' })
  await ask('appChangeSchedule', { scheduleId, time: '2024-02-26', status: 1 })
  await ask('updateDayView', { type: 'matter', viewItemId: matter, time: '2024-03-01', status: 1 })
  await ask('updateDayView', { type: 'event', viewItemId: event, time: '2024-02-29', status: 1 })

  const week = [
    '2024-02-26 晨跑✓',
    '2024-02-27 喝水✓',
    '2024-02-28',
    '2024-02-29 喝水 读书 周报 晨跑 生日✓',
    '2024-03-01 读书 周报✓',
    '2024-03-02',
    '2024-03-03 喝水',
  ]
  expect(await namesOf(2, '2024-03-03')).toEqual(week)
  expect(await namesOf(1, '2024-02-29')).toEqual([week[3]])
  expect((await namesOf(3, '2024-02-01')).slice(24)).toEqual(['2024-02-25', ...week.slice(0, 4)])
})

test('a tick moves with a memorial day that comes once, but stays on its day if it repeats', async () => {
  const [once, monthly] = [
    await ask('updateEvent', { eventName: '搬家', time: '2023-05-02' }),
    await ask('updateEvent', { eventName: '还款', time: '2023-05-02', remark: 2 }),
  ]
  for (const viewItemId of [once, monthly]) await ask('updateDayView', { type: 'event', viewItemId, time: '2023-05-02', status: 1 })
  for (const id of [once, monthly]) await ask('updateEvent', { id, time: '2023-05-03' })
  expect((await namesOf(2, '2023-05-02')).slice(1, 3)).toEqual(['2023-05-02 还款✓', '2023-05-03 还款 搬家✓'])
  // On a day still to come it isn't done yet. What was done stays on its day.
  await ask('updateEvent', { id: once, time: '2024-02-27' })
  expect([...(await namesOf(1, '2023-05-03')), ...(await namesOf(1, '2024-02-27'))]).toEqual(['2023-05-03 搬家✓ 还款', '2024-02-27 搬家'])
})

test('a habit is done when it reaches its goal, and a target when the day has added something, even after later changes', async () => {
  const time = '2024-02-26'
  const habit = await ask('updateHabit', { name: '喝水', repeatNum: 2 })
  const target = await ask('updateTarget', { name: '读书', num: 10, step: 2, startTime: time, endTime: time })
  const entries = async () => (await view(1, time))[time]!.map(readEntry)
  expect(await entries()).toMatchObject([
    { id: '', status: 0, record: { habitLogs: [] } },
    { id: '', status: 0 },
  ])

  const first = await ask('updateHabitLog', { id: '', viewItemId: habit, time })
  const up = await ask('updateTargetLog', { id: '', viewItemId: target, time, status: 1 })
  expect(await entries()).toMatchObject([
    { id: first, status: 0 },
    { id: up, status: 1 },
  ])

  const second = await ask('updateHabitLog', { id: first, viewItemId: habit, time })
  const down = await ask('updateTargetLog', { id: up, viewItemId: target, time, status: 0 })
  expect(await entries()).toMatchObject([
    { id: second, status: 1, record: { habitLogs: [{ id: second }, { id: first }] } },
    { id: down, status: 0 },
  ])

  await ask('updateTargetLog', { viewItemId: target, time, status: 1, step: 20 })
  await ask('updateTargetLog', { viewItemId: target, time, status: 0, step: 5 })
  await ask('updateTarget', { id: target, startTime: '2024-03-01', endTime: '2024-03-31' })
  expect((await entries())[1]).toMatchObject({ type: 'target', status: 1 })
  // It was reached, so there is nothing left to do on the other days.
  expect(await namesOf(1, '2024-03-01')).toEqual(['2024-03-01 喝水'])

  await ask('updateTarget', { id: target, status: 1 })
  await ask('updateHabitStatus', { id: habit, status: 1 })
  expect(await namesOf(2, time)).toEqual([`${time} 喝水✓ 读书✓`, ...weekDays(time).slice(1)])
  const reviewed = [
    await ask('listHabitWeekAndMonthList', { queryType: 1, reviewTime: time }),
    await ask('listTargetMonthList', { queryMonth: 1, reviewTime: time }),
  ]
  expect(reviewed).toMatchObject([[{ name: '喝水' }], [{ name: '读书' }]])
})

test('on each day of a full month, the entries match the lists of their own books', async () => {
  const account = t.account()
  token = account.token
  await fillDemo(t.house, account.id)
  for (const remark of [0, 1, 2, 3])
    for (const [type, time] of ['2020-02-29', '2023-12-30', '2024-01-12'].entries())
      await ask('updateEvent', { eventName: `${time} ${remark}`, time, type: type ? 1 : 0, remark })

  // The lists leave out what has been archived since, but its days are still in the view.
  const archive: Record<string, { name: string }[]> = await ask('countByTypeHabit', { status: 1 })
  const archived = new Set(Object.values(archive).flatMap((habits) => habits.map(({ name }) => name)))
  const seen = new Set<string>()
  for (const [day, entries] of Object.entries(await view(3, '2024-02-01'))) {
    // The list of memorial days shows how many days are left.
    t.at(`${day} 12:00:00`)
    const books = {
      habit: (await ask('listHabit', { searchValue: day })).map((row: DayHabit) => [row.name, +(row.habitLogs.length >= row.repeatNum)]),
      schedule: (await ask('listSchedule', { time: day })).map((row: DaySchedule) => [row.name, row.scheduleLog?.status ?? 0]),
      event: (await ask('listEvent', { status: 0 })).flatMap((row: CountedDay) => (row.days ? [] : [[row.eventName, 0]])),
    }
    const shown = groupBy(
      entries.filter(({ name }) => !archived.has(name)),
      ({ type }): string => type,
    )
    for (const [type, rows] of Object.entries(books)) {
      expect(
        shown
          .get(type)
          ?.map(({ name, status }) => [name, status])
          .sort() ?? [],
        `${type} ${day}`,
      ).toEqual(rows.sort())
      if (rows.length) seen.add(type)
    }
  }
  expect(seen.size).toBe(3)
})

/** The days of February on which an entry appears. It was created on the 5th, and changed on the given days. */
const daily = { endTime: '2024-02-29', startTime: '2024-02-05', num: 10, step: 1 }
test.each<[string, OperationName, object, Record<string, object>, string]>([
  ['an archived habit', 'updateHabit', { name: '甲' }, { 10: { status: 1 }, 24: { status: 0 } }, '5 6 7 8 9 24 25 26 27 28 29'],
  ['an archived target', 'updateTarget', { name: '甲', ...daily }, { 10: { status: 1 }, 24: { status: 0 } }, '5 6 7 8 9 24 25 26 27 28 29'],
  [
    'a target that is extended',
    'updateTarget',
    { name: '甲', ...daily, endTime: '2024-02-07' },
    { 27: { endTime: '2024-02-28' } },
    '5 6 7 27 28',
  ],
  [
    'an archived memorial day',
    'updateEvent',
    { eventName: '甲', time: '2024-02-05', remark: 1 },
    { 10: { status: 1 }, 24: { status: 0 } },
    '5 26',
  ],
  [
    'a memorial day that now comes every week',
    'updateEvent',
    { eventName: '甲', time: '2023-02-06', remark: 3 },
    { 15: { remark: 1 } },
    '6 19 26',
  ],
  [
    'a memorial day that was moved',
    'updateEvent',
    { eventName: '甲', time: '2024-02-07' },
    { 15: { time: '2024-02-06' }, 16: { eventName: '乙' } },
    '6',
  ],
])("something that was neither due nor there doesn't appear as missed later: %s", async (_title, operation, values, changes, days) => {
  t.at('2024-02-05 08:00:00')
  const id = await ask(operation, values)
  for (const [day, change] of Object.entries(changes)) {
    t.at(`2024-02-${day} 08:00:00`)
    await ask(operation, { id, ...change })
  }
  const month = Object.entries(await view(3, '2024-02-01'))
  expect(month.flatMap(([day, { length }]) => (length ? +day.slice(8) : [])).join(' ')).toBe(days)
})

test('old matters only appear on a day if they repeat or last until then', async () => {
  const startTime = '2014-02-27 '
  await ask('updateMatter', { title: '过去', startTime })
  await ask('updateMatter', { title: '长期', startTime, endTime: '2024-02-27', matterRepeat: { type: 0 } })
  await ask('updateMatter', { title: '每年', startTime, matterRepeat: { type: 4, repeatYear: '02-27' } })
  await ask('updateMatter', { title: '当天', startTime: '2024-02-27 23:59:00' })
  expect(await namesOf(1, '2024-02-27')).toEqual(['2024-02-27 当天 每年 长期'])
  expect(await namesOf(1, '2024-02-28')).toEqual(['2024-02-28'])
})

test('a tick on the board replaces an earlier mark for the day, but a repeating matter keeps its history', async () => {
  const time = '2024-02-26'
  const daily = await ask('updateMatter', { title: '每天', startTime: `${time} `, matterRepeat: { type: 1 } })
  const once = await ask('updateMatter', { title: '一次', startTime: `${time} `, matterRepeat: { type: 0 } })
  const mark = (status: number) =>
    Promise.all([once, daily].map((viewItemId) => ask('updateDayView', { type: 'matter', viewItemId, time, status })))
  const change = (values: object) => Promise.all([once, daily].map((id) => ask('updateMatter', { id, ...values })))

  await mark(0)
  await change({ isComplete: 1, completeTime: `${time} 09:00:00` })
  expect(await namesOf(1, time)).toEqual([`${time} 一次✓ 每天✓`])
  await mark(1)
  await change({ isComplete: 0, completeTime: '' })
  expect(await namesOf(1, time)).toEqual([`${time} 一次 每天✓`])
  await mark(1)
  expect(await namesOf(1, time)).toEqual([`${time} 一次✓ 每天✓`])
  // On the board, only a matter that doesn't repeat is done after its day was ticked.
  expect((await ask('listMatter')).map(({ isComplete }: { isComplete: number }) => isComplete)).toEqual([0, 1])
})
