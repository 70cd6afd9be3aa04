import { readSheet } from 'read-excel-file/node'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

test('another program can read the exported workbook, with amounts as numbers and texts as texts', async () => {
  const { token } = t.account()
  const call = t.asking(token)
  const food = await call('updateBillType', { name: '餐饮', type: 1 })
  const lunch = await call('updateBillType', { name: '午餐', type: 1, parentId: food })
  const account = await call('updateBankAssets', { name: '现金' })
  const bookId = await call('updateBillBook', { name: '旅行' })
  const texts = ['=1+1', '00123', '@SUM(A1)', '<b>&"\u0007', '_x0041_', '午饭 2 人']
  for (const [i, remark] of texts.entries())
    await call('updateBill', { bookId, time: `2024-02-2${i}`, amount: `${i + 1}.10`, remark, itemId: food, subItemId: lunch, account })
  await call('updateBill', { bookId, time: '2024-03-01', type: 1, amount: 3000 })
  await call('updateBill', { bookId, time: '2023-12-31', amount: 5 })
  await call('updateBill', { bookId: 0, time: '2024-02-29', amount: 99 })

  const rows = async (body: object) => readSheet(await call('exportBill', body))
  const february = await rows({ bookId, year: 2024, month: 2 })
  expect(february[0]).toEqual(['日期', '类型', '分类', '子分类', '金额', '账户', '备注'])
  expect(february[1]).toEqual([new Date('2024-02-20'), '支出', '餐饮', '午餐', 1.1, '现金', '=1+1'])
  expect(february.slice(1).map((row) => row[6])).toEqual(texts.map((text) => text.replace('\u0007', '')))
  expect((await rows({ bookId, year: 2024, month: '' })).at(-1)).toEqual([new Date('2024-03-01'), '收入', '未分类', null, 3000, null, null])
  expect((await rows({ bookId, year: '', month: '' })).slice(1).map((row) => row[4])).toEqual([5, 1.1, 2.1, 3.1, 4.1, 5.1, 6.1, 3000])
  expect(await rows({ bookId: 0, year: 2020, month: '' })).toHaveLength(1)

  // A refusal is JSON, so no app mistakes it for a workbook.
  expect(await t.call('exportBill', { bookId }, { token: t.account().token })).toEqual({ code: 500, msg: '记录不存在', data: null })
})
