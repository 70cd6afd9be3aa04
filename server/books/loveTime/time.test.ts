import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TimeEntry } from '../../../model/books/loveTime/time'
import type { OperationName } from '../../../model/operations'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

const add = (token: string, name: string, startTime: string, endTime: string, more = {}) =>
  t.call('updateTime', { name, itemType: 'time', startTime, endTime, ...more }, { token })

test('a night from Sunday into a new week and month is listed once, and each part is counted in its own period', async () => {
  const { token } = t.account()
  await add(token, '__proto__', '2026-06-01 09:00:30', '2026-06-01 09:45:10', { itemType: 'matter' })
  await add(token, '睡觉', '2026-05-31 22:00:00', '2026-06-01 06:30:00', { time: '2026-06-01' })
  await add(token, '远行', '2026-05-28 12:00:00', '2026-05-31 01:00:00', { itemType: 'timeline' })

  const names = async (asked: object) => (await t.call('listTimeList', asked, { token })).data.map(({ name }: TimeEntry) => name)
  expect(await names({ queryDay: '2026-05-31' })).toEqual(['睡觉'])
  expect(await names({ queryDay: '2026-06-01' })).toEqual(['__proto__'])
  expect(await names({ queryDay: '2026-05-31', untilDay: '2026-06-01' })).toEqual(['远行', '睡觉', '__proto__'])

  for (const [queryDay, queryType, day, minutes] of [
    ['2026-05-31', undefined, { total: 180, time: 120, matter: 0 }, '远行 60,睡觉 120'],
    ['2026-05-31', 1, { total: 180 }, '远行 3660,睡觉 120'],
    ['2026-06-01', 0, { total: 435, time: 390, matter: 45 }, '睡觉 390,__proto__ 45'],
    ['2026-06-20', 2, { total: 0 }, '睡觉 390,__proto__ 45'],
  ] as const) {
    const { data, detail } = (await t.call('listTimeAppCount', { queryDay, queryType }, { token })).data
    expect(data).toMatchObject(day)
    expect(Object.keys(detail).map((name) => `${name} ${detail[name].duration}`)).toEqual(minutes.split(','))
  }
})

test('an end must be after its start, even if only one of them is changed', async () => {
  const { token } = t.account()
  const refused = { code: 500, msg: '结束时间需大于开始时间' }
  expect(await add(token, '读', '2026-03-14 09:00', '2026-03-14 09:00:00')).toMatchObject(refused)
  const { data: id } = await add(token, '读', '2026-03-14 09:00:00', '2026-03-14 10:00:00')
  expect(await t.call('updateTime', { id, startTime: '2026-03-14 10:30:00' }, { token })).toMatchObject(refused)
  expect(await t.call('updateTime', { id, itemType: 'plan' }, { token })).toMatchObject({ code: 500 })
})

test('a renamed activity has its new name in all lists and totals, even after it is deleted', async () => {
  const { token } = t.account()
  const call = (name: OperationName, data: object) => t.call(name, data, { token })
  const { data: itemId } = await call('updateHabit', { name: '看书' })
  await add(token, '看书', '2026-03-14 09:00:00', '2026-03-14 10:00:00', { itemId, itemType: 'habit' })
  await call('updateHabit', { id: itemId, name: '阅读' })
  await add(token, '阅读', '2026-03-13 11:00:00', '2026-03-14 01:00:00', { itemId, itemType: 'habit' })
  const shown = async () => {
    const { data: entries } = await call('listTimeList', { queryDay: '2026-03-14', untilDay: '2026-03-15' })
    const { detail } = (await call('listTimeAppCount', { queryDay: '2026-03-14' })).data
    return [...entries.map(({ name }: TimeEntry) => name), ...Object.keys(detail), detail['阅读']?.duration]
  }
  expect(await shown()).toEqual(['阅读', '阅读', '阅读', 120])
  await t.call('deleteHabit', {}, { token, id: itemId })
  expect(await shown()).toEqual(['阅读', '阅读', '阅读', 120])
})

test('a record keeps the look of its deleted category, and never gets that of another account', async () => {
  const [{ token }, other] = [t.account(), t.account()]
  const { data: itemId } = await t.call('updateTypeTime', { name: '阅读', icon: 26, background: '#8ACE93', category: 'time' }, { token })
  const look = { name: '阅读', iconUrl: '/profile/icon/books.svg', background: '#8ACE93' }
  expect((await t.call('listTypeTimeList', { category: 'time' }, { token })).data).toMatchObject([look])
  await t.call('deleteTypeTime', {}, { token, id: itemId })
  const typeFor = async (token: string) => {
    await add(token, '读', '2026-03-14 09:00:00', '2026-03-14 10:00:00', { itemId })
    return (await t.call('listTimeList', { queryDay: '2026-03-14' }, { token })).data[0].type
  }
  expect(await typeFor(token)).toMatchObject(look)
  expect(await typeFor(other.token)).toBeUndefined()
})
