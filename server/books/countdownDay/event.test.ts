import { afterAll, beforeAll, expect, test } from 'vitest'
import type { OperationName } from '../../../model/operations'
import { sql } from '../../store'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

function signIn() {
  const { token } = t.account()
  return (name: OperationName, data: object, id?: number) => t.call(name, data, { token, id })
}

test('the nearest day comes first and past days come last, and archived days have their own list', async () => {
  const call = signIn()
  const add = async (eventName: string, time: string, more = {}) =>
    (await call('updateEvent', { eventName, time, countdown: '', ...more })).data
  await add('昨天', '2026-03-13')
  await add('中秋', '1958-08-15', { type: 1, remark: 3 })
  await add('今天', '2026-03-14')
  const id = await add('明天', '2026-03-15')
  await call('updateEvent', { id, status: 1 })
  expect((await call('listEvent', { status: 0 })).data).toMatchObject([
    { eventName: '今天', days: 0, nextTime: '2026-03-14' },
    { eventName: '中秋', days: 195, nextTime: '2026-08-15', solarTime: '2026-09-25' },
    { eventName: '昨天', days: 1, nextTime: null },
  ])
  for (const asked of [{ status: 1 }, { id }]) expect((await call('listEvent', asked)).data).toMatchObject([{ id, days: 1 }])
})

test('only a date that exists can be saved', async () => {
  const call = signIn()
  const { data: id } = await call('updateEvent', { eventName: '生日', time: '2023-02-30', type: 1 })
  for (const change of [
    { type: 0 },
    { countdown: 1 },
    { time: '2023-13-01' },
    { time: '2023-02-00' },
    { time: '0001-01-01' },
    { time: '明天' },
  ])
    expect((await call('updateEvent', { id, ...change })).msg).toBe('日期不存在')
})

test('entries are listed newest first, and are deleted with the day, like its marks', async () => {
  const call = signIn()
  const { data: eventId } = await call('updateEvent', { eventName: '相识', time: '2026-03-14' })
  for (const time of ['2024-05-20', '2025-05-20', '2023-05-20']) await call('updateEventRecord', { eventId, time, content: time })
  t.house.store.run(
    sql`INSERT INTO "dayView" ("userId", "type", "viewItemId") SELECT "userId", 'event', "id" FROM "event" WHERE "id" = ${eventId}`,
  )
  const years = async () => (await call('listEventRecord', { eventId })).data.map(({ time }: { time: string }) => time.slice(0, 4))
  expect(await years()).toEqual(['2025', '2024', '2023'])
  await call('deleteEvent', {}, eventId)
  expect((await call('listEventRecord', {})).data).toEqual([])
  expect(t.house.store.all(sql`SELECT 1 FROM "dayView"`)).toEqual([])
})
