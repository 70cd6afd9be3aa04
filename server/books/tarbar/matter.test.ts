import { afterAll, beforeAll, expect, test } from 'vitest'
import { sql } from '../../store'
import { type TestHouse, openTestHouse } from '../../testHouse'
import { completeByMarks } from './matter'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

const onDay = (day: string) => ({ startTime: `${day} `, matterRepeat: { type: 0, repeatDays: day } })

test('matters are listed oldest first, can be changed in part, and need a title', async () => {
  const { token } = t.account()
  const { data: first } = await t.call('updateMatter', { title: '甲', startTime: '2026-03-14 09:30:00', typeId: '3' }, { token })
  await t.call('updateMatter', { title: '乙', ...onDay('2026-03-14') }, { token })
  expect(await t.call('updateMatter', { title: ' ' }, { token })).toMatchObject({ code: 500, msg: '请输入事项标题' })
  await t.call('updateMatter', { id: first, isComplete: 1, completeTime: '2026-03-15 08:00:00' }, { token })
  await t.call('updateMatter', { id: first, remark: '晚点' }, { token })
  expect((await t.call('listMatter', {}, { token })).data).toMatchObject([
    { title: '甲', startTime: '2026-03-14 09:30:00', typeId: 3, categoryId: 1, isComplete: 1, remark: '晚点' },
    { title: '乙', startTime: '2026-03-14 ', matterRepeat: { type: 0, repeatDays: '2026-03-14' }, isComplete: 0 },
  ])
})

test('two categories are shared by everybody, and the matters of a deleted one move to the first', async () => {
  const { token } = t.account()
  const { data: id } = await t.call('updateMatterType', { name: '家庭' }, { token })
  expect(id).toBeGreaterThanOrEqual(3)
  await t.call('updateMatter', { title: '修灯', categoryId: id, ...onDay('2026-03-14') }, { token })
  expect(await t.call('deleteMatterType', {}, { token, id: 2 })).toMatchObject({ code: 500 })
  expect(await t.call('deleteMatterType', {}, { token, id })).toMatchObject({ code: 200 })
  expect((await t.call('listMatterType', {}, { token })).data.map((row: { id: number }) => row.id)).toEqual([1, 2])
  expect((await t.call('listMatter', {}, { token })).data[0].categoryId).toBe(1)
})

test('the review shows on which days a matter was due, and whether it was done on each of them', async () => {
  const { token, id: userId } = t.account()
  const add = async (title: string, values: object) => (await t.call('updateMatter', { title, ...values }, { token })).data as number
  const mark = (viewItemId: number, time: string, status: number) =>
    t.call('updateDayView', { id: '', viewItemId, time, status, type: 'matter' }, { token })

  const run = await add('晨跑', { startTime: '2026-03-01 07:00:00', matterRepeat: { type: 2, repeatWeeks: '2,4,6' } })
  const trip = await add('出差', { startTime: '2026-03-13 ', endTime: '2026-03-17' })
  await add('下周的事', onDay('2026-03-16'))
  const bills = await add('记账', { startTime: '2026-03-10 ', matterRepeat: { type: 2, repeatWeeks: '3,4,5' } })
  await mark(run, '2026-03-11', 1)
  await mark(run, '2026-03-13', 1)
  await mark(run, '2026-03-13', 0)
  await t.call('updateMatter', { id: trip, isComplete: 1, completeTime: '2026-03-14 10:00:00' }, { token })
  await mark(trip, '2026-03-13', 0)
  // It is completed on a Saturday, and not due after that.
  await t.call('updateMatter', { id: bills, isComplete: 1, completeTime: '2026-03-14 21:00:00' }, { token })

  const review = (data: object) => t.call('listMatterList', data, { token })
  const logs = async (data: object) =>
    (await review(data)).data.map(({ matter, log }: { matter: { title: string }; log: object }) => [matter.title, log])
  expect(await logs({ queryType: 1, reviewTime: '2026-03-15' })).toEqual([
    ['晨跑', { '2026-03-09': 0, '2026-03-11': 1, '2026-03-13': 0 }],
    ['出差', { '2026-03-13': 0, '2026-03-14': 1, '2026-03-15': 1 }],
    ['记账', { '2026-03-10': 0, '2026-03-11': 0, '2026-03-12': 1 }],
  ])
  expect((await logs({ queryType: '2', reviewTime: '2026-03-31' })).map(([title]: [string]) => title)).toEqual([
    '晨跑',
    '出差',
    '下周的事',
    '记账',
  ])

  await t.call('deleteMatter', {}, { token, id: run })
  expect(t.house.store.all(sql`SELECT "viewItemId" FROM "dayView" WHERE "userId" = ${userId}`)).toEqual([{ viewItemId: trip }])
})

test('a migration completes matters that only happen once and were ticked on their day', async () => {
  const ask = t.asking(t.account().token)
  const add = (title: string, more = {}) => ask('updateMatter', { title, startTime: '2026-03-02 ', ...more }) as Promise<number>
  const marked = [await add('一次'), await add('后来打开', { isComplete: 1 }), await add('每天', { matterRepeat: { type: 1 } })]
  for (const [i, id] of marked.entries())
    t.house.store.run(sql`INSERT INTO "dayView" ("userId", "type", "viewItemId", "time", "status", "updateTime")
      SELECT "userId", 'matter', "id", '2026-03-02', ${[1, 0, 1][i]!}, '2026-03-02 20:00:00' FROM "matter" WHERE "id" = ${id}`)
  completeByMarks(t.house.store)
  expect(await ask('listMatter')).toMatchObject([
    { title: '一次', isComplete: 1, completeTime: '2026-03-02 20:00:00' },
    { title: '后来打开', isComplete: 0, completeTime: '' },
    { title: '每天', isComplete: 0 },
  ])
})
