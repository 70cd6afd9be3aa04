import { afterAll, beforeAll, expect, test } from 'vitest'
import type { ExpenseType } from '../../../model/books/billReimbursement'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

async function owner() {
  const { token } = t.account()
  const call = async (name: Parameters<TestHouse['call']>[0], data: object = {}, id?: number) =>
    (await t.call(name, data, { token, id })).data
  return { call, classes: (await call('listExpenseType')) as ExpenseType[] }
}

test('a year is grouped by day and by state, an edit keeps the state, and items keep a deleted category', async () => {
  const { call, classes } = await owner()
  const typeId = classes[0]!.id
  const add = (time: string, amount: string) => call('updateExpense', { type: 0, typeId, time, amount })
  await add('2025-12-31', '9')
  await add('2026-01-01', '0.1')
  await add('2026-01-01', '0.2')
  await add('2026-12-31', '7.25')
  const id = await add('2026-01-01', '5')
  await call('updateExpense', { id, isApply: 1 })
  expect(await call('listExpense', { queryYear: '2026', isApply: 0 })).toMatchObject([
    { time: '2026-12-31', amount: 7.25, list: [{ typeName: '交通' }] },
    { time: '2026-01-01', amount: 0.3, list: [{ amount: 0.2 }, { amount: 0.1 }] },
  ])
  await call('deleteExpenseType', {}, typeId)
  await call('updateExpense', { id, type: 1, typeId, amount: '6' })
  expect(await call('listExpense', { queryYear: '2026', isApply: 1 })).toMatchObject([{ amount: 6, list: [{ id, typeName: '交通' }] }])
})

test('the first categories are only created once, and only another emoji replaces a picture', async () => {
  const { call, classes } = await owner()
  const [first, second] = classes as [ExpenseType, ExpenseType]
  await call('updateExpenseType', { id: first.id, name: '打车', remark: String(first.remark), icon: '/other.png' })
  await call('updateExpenseType', { id: second.id, name: second.name, remark: 0 })
  expect((await call('listExpenseType')).slice(0, 2)).toMatchObject([
    { name: '打车', icon: '/profile/icon/taxi.svg' },
    { remark: 0, icon: '' },
  ])
  for (const { id } of classes) await call('deleteExpenseType', {}, id)
  expect(await call('listExpenseType')).toEqual([])
})
