import { afterAll, beforeAll, expect, test } from 'vitest'
import type { BillDayGroup } from '../../../model/books/bill/bill'
import { budgetIn } from '../../../model/books/bill/billBook'
import type { OperationName } from '../../../model/operations'
import { sql } from '../../store'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

/** Creates an account. Returns a function that calls operations, expects them to succeed, and returns their data. */
function user() {
  const { token } = t.account()
  return async (name: OperationName, data: object = {}, id?: number) => {
    const reply = await t.call(name, data, { token, id })
    expect(reply, name).toMatchObject({ code: 200 })
    return reply.data
  }
}

const day = (list: Record<string, number>, key: string) => [Object.keys(list).indexOf(key), list[key]]

test('the sums of days, months, categories and books match to the cent, even in February of a leap year', async () => {
  const call = user()
  const food = await call('updateBillType', { name: '餐饮', type: 1, remark: '/food.svg' })
  const lunch = await call('updateBillType', { name: '午餐', type: 1, parentId: food, remark: '/lunch.svg' })
  const pay = await call('updateBillType', { name: '工资', type: 0 })
  const book = await call('updateBillBook', { name: '旅行', budget: '1000.5' })
  const add = (time: string, amount: string | number, more: object = {}) =>
    call('updateBill', { bookId: 0, type: 0, time, amount, ...more })
  // These are amounts with binary rounding errors, one with a point at its end, and both ends of the month.
  await add('2024-02-01', '0.1', { itemId: food, subItemId: lunch, remark: '面' })
  await add('2024-02-29', 0.2, { itemId: food })
  await add('2024-02-29', '12.', {})
  await add('2024-02-29', '3000', { itemId: pay, type: 1 })
  await add('2024-01-31', '7')
  await add('2024-03-01', '8')
  await add('2024-02-10', '99', { bookId: book })

  const month = await call('countByTimeBill', { year: 2024, month: 2, bookId: 0 })
  expect(month).toMatchObject({ disburseTotal: 12.3, receivedTotal: 3000 })
  expect(Object.keys(month.disburseList)).toHaveLength(29)
  expect(day(month.disburseList, '2024-02-01')).toEqual([0, 0.1])
  expect(day(month.disburseList, '2024-02-29')).toEqual([28, 12.2])
  expect(day(month.receivedList, '2024-02-28')).toEqual([27, 0])

  const year = await call('countByTimeBill', { year: '2024', bookId: '0' })
  expect(year).toMatchObject({ disburseTotal: 27.3, receivedTotal: 3000 })
  expect(Object.values(year.disburseList)).toEqual([7, 12.3, 8, 0, 0, 0, 0, 0, 0, 0, 0, 0])

  const items = await call('countByItemBill', { year: '2024', month: '02', bookId: 0 })
  expect(items).toEqual({
    disburseList: [
      { itemId: 0, itemName: '未分类', iconUrl: '', amount: 12, type: 0, time: '2024-02-01' },
      { itemId: food, itemName: '餐饮', iconUrl: '/food.svg', amount: 0.3, type: 0, time: '2024-02-01' },
    ],
    incomeList: [{ itemId: pay, itemName: '工资', iconUrl: '', amount: 3000, type: 1, time: '2024-02-01' }],
  })

  const days = await call('listBill', { year: '2024', month: '02', bookId: 0 })
  expect(
    days.map(({ billList, ...sums }: { billList: { amount: number }[] }) => ({ ...sums, bills: billList.map((b) => b.amount) })),
  ).toEqual([
    { time: '2024-02-29', receivedAmount: 3000, sendAmount: 12.2, bills: [3000, 12, 0.2] },
    { time: '2024-02-01', receivedAmount: 0, sendAmount: 0.1, bills: [0.1] },
  ])
  expect(days[1].billList[0]).toMatchObject({
    ...{ itemName: '餐饮', subItemName: '午餐', iconUrl: '/food.svg', subIconUrl: '/lunch.svg', bookName: '默认账本' },
    ...{ year: '2024', month: '02', remark: '面', account: null },
  })
  // If a day is given, the month is ignored. A category may also be "none".
  expect(await call('listBill', { year: '2024', month: '02', time: '2024-01-31', bookId: 0 })).toMatchObject([{ sendAmount: 7 }])
  expect(await call('listBill', { year: '2024', month: '02', itemId: 0, bookId: 0 })).toMatchObject([{ sendAmount: 12 }])
  expect(await call('listBill', { year: '2024', month: '02', itemId: food, bookId: 0 })).toMatchObject([
    { sendAmount: 0.2 },
    { sendAmount: 0.1 },
  ])

  const review = await call('listBillCountForReview', { queryType: 2, reviewTime: '2024-02-14' })
  expect(Object.keys(review.receivedList)).toEqual(Object.keys(month.disburseList))
  expect([review.disburseList['2024-02-10'], review.disburseList['2024-02-29']]).toEqual([99, 12.2])
  const week = await call('listBillCountForReview', { queryType: 1, reviewTime: '2024-03-03' })
  expect(Object.entries(week.disburseList)).toHaveLength(7)
  expect(day(week.disburseList, '2024-03-01')).toEqual([4, 8])
})

test('a day with so many bills that they are read in pieces appears once in the list', async () => {
  const { token, id } = t.account()
  t.house.store.run(sql`WITH RECURSIVE "c" ("n") AS (SELECT 0 UNION ALL SELECT "n" + 1 FROM "c" WHERE "n" < 4999)
    INSERT INTO "bill" ("userId", "amount", "time") SELECT ${id}, 1, CASE WHEN "n" < 4000 THEN '2026-03-02' ELSE '2026-03-01' END FROM "c"`)
  const { data } = await t.call('listBill', { year: 2026, month: 3, bookId: 0 }, { token })
  const days = (data as BillDayGroup[]).map(({ time, sendAmount, billList }) => [time, sendAmount, billList.length])
  expect(days).toEqual([
    ['2026-03-02', 40, 4000],
    ['2026-03-01', 10, 1000],
  ])
})

test("a deleted category keeps its bills, but a deleted book doesn't", async () => {
  const call = user()
  const root = await call('updateBillType', { name: '交通', type: 1 })
  const child = await call('updateBillType', { name: '地铁', type: 1, parentId: root })
  const book = await call('updateBillBook', { name: '家庭' })
  const id = await call('updateBill', { amount: 6, time: '2026-03-14', itemId: root, subItemId: child })
  await call('updateBill', { amount: 5, time: '2026-03-14', bookId: book })
  await call('deleteBillType', {}, child)
  expect(await call('detailBill', {}, id)).toMatchObject({ itemName: '交通', subItemName: '' })
  await call('updateBillType', { name: '公交', type: 1, parentId: root })
  await call('deleteBillType', {}, root)
  expect(await call('listBillType')).toEqual([])
  expect(await call('detailBill', {}, id)).toMatchObject({ itemName: '', amount: 6 })
  // The bill may keep its deleted category when it is corrected later.
  await call('updateBill', { id, itemId: root, amount: '6.5' })
  await call('deleteBillBook', {}, book)
  expect(await call('listBill', { year: 2026, month: 3, bookId: book })).toEqual([])
  expect(await call('countByTimeBill', { year: 2026, bookId: 0 })).toMatchObject({ disburseTotal: 6.5 })
})

test('a bill goes into the current book, and into a complete category, or into none if that was deleted', async () => {
  const call = user()
  const root = await call('updateBillType', { name: '餐饮', type: 1 })
  const [lunch, travel] = [
    await call('updateBillType', { name: '午餐', type: 1, parentId: root }),
    await call('updateBillType', { name: '交通', type: 1 }),
  ]
  const book = await call('updateBillBook', { name: '旅行' })
  await call('setBillBookDefault', { id: book })
  const id = await call('updateBill', { amount: 6, time: '2026-03-14', itemId: root, subItemId: lunch })
  const shown = async () => {
    const { bookName, type, itemName, subItemName } = await call('detailBill', {}, id)
    return [bookName, type, itemName, subItemName]
  }
  expect(await shown()).toEqual(['旅行', 0, '餐饮', '午餐'])
  // The subcategory was deleted on another phone in the meantime.
  await call('updateBill', { id, type: 0, itemId: travel, subItemId: 99_999 })
  expect(await shown()).toEqual(['旅行', 0, '交通', ''])
  await call('updateBill', { id, type: 1, itemId: 99_999, subItemId: null })
  expect(await shown()).toEqual(['旅行', 1, '', ''])
  await call('deleteBillBook', {}, book)
  expect(await call('detailBill', {}, await call('updateBill', { amount: 6, time: '2026-03-14' }))).toMatchObject({ bookName: '默认账本' })
})

test('at most one book is the current one, whatever an editor sends, and it is used if a request names no book', async () => {
  const call = user()
  const [a, b] = [await call('updateBillBook', { name: '甲', checked: 1 }), await call('updateBillBook', { name: '乙' })]
  const current = async () =>
    (await call('listBillBook')).filter((book: { checked: number }) => book.checked).map(({ id }: { id: number }) => id)
  expect(await current()).toEqual([])
  await call('setBillBookDefault', { id: a })
  await call('setBillBookDefault', { id: b })
  await call('updateBillBook', { id: a, name: '甲甲', checked: 1 })
  expect(await current()).toEqual([b])
  await call('updateBill', { amount: 5, time: '2026-03-14' })
  const month = () => call('countByTimeBill', { year: 2026, month: 3 })
  expect(await month()).toMatchObject({ disburseTotal: 5 })
  await call('setBillBookDefault', { id: 0 })
  expect(await current()).toEqual([])
  expect(await month()).toMatchObject({ disburseTotal: 0 })
})

test("a changed budget doesn't affect earlier months", async () => {
  const call = user()
  t.at('2026-01-20 09:30:00')
  const id = await call('updateBillBook', { name: '家', budget: 1000 })
  for (const [day, budget] of Object.entries({ '2026-03-31': 1500, '2026-04-02': 0, '2026-04-30': 2000 })) {
    t.at(`${day} 09:30:00`)
    await call('updateBillBook', { id, budget })
  }
  t.at('2026-03-14 09:30:00')
  const [book] = await call('listBillBook')
  expect(['2025-12', '2026-02', '2026-03', '2026-04', '2026-05'].map((month) => budgetIn(book, month))).toEqual([
    1000, 1000, 1500, 2000, 2000,
  ])
})

test('main categories come first, each level keeps its order, and there are only two levels', async () => {
  const { token } = t.account()
  const save = (data: object) => t.call('updateBillType', { type: 1, ...data }, { token })
  const add = async (name: string, parentId: number | string = '') => (await save({ name, parentId })).data as number
  const a = await add('甲')
  const [a1, a2] = [await add('甲一', a), await add('甲二', a)]
  const b = await add('乙')
  await t.call('appSortBillType', [{ id: b }, { id: a }], { token })
  await t.call('appSortBillType', [{ id: a2 }, { id: a1 }], { token })
  const { data } = await t.call('listBillType', {}, { token })
  expect(data.map(({ name }: { name: string }) => name)).toEqual(['乙', '甲', '甲二', '甲一'])
  for (const parentId of [a1, a]) expect(await save({ id: a, parentId })).toMatchObject({ code: 500, msg: '上级分类不正确' })
})

test("bills don't change the account that pays them", async () => {
  const call = user()
  const account = await call('updateBankAssets', { name: '现金', price: 500 })
  const id = await call('updateBill', { amount: 20, time: '2026-03-14', account })
  await call('updateBill', { id, amount: 30, account: '' })
  await call('updateBill', { id, account })
  await call('deleteBill', {}, id)
  expect(await call('detailBankAssets', { id: account })).toMatchObject({ bankAssets: { price: 500 } })
})

test.each([
  [{ amount: 0 }, '请输入大于0的数值'],
  [{ amount: '-3' }, '请输入大于0的数值'],
  [{ amount: '0.001' }, '请输入大于0的数值'],
  [{ amount: '' }, '请输入大于0的数值'],
  [{ amount: '1.2.3' }, '金额不是有效的数字'],
  [{ amount: 1, time: '2026-02-30' }, '日期格式不正确'],
  [{ amount: 1, bookId: 99_999 }, '记录不存在'],
])('the bill %j is refused', async (bill, msg) => {
  const { token } = t.account()
  expect(await t.call('updateBill', { time: '2026-03-14', ...bill }, { token })).toEqual({ code: 500, msg, data: null })
})
