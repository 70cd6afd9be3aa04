import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Goods, GoodsLog, GoodsPage } from '../../../model/books/space'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

test('the stock always matches its log, and is never negative', async () => {
  const { token } = t.account()
  const { data: id } = await t.call('updateGoods', { name: '牛奶', num: '3', price: '', qualityTime: '' }, { token })
  const logs = async (): Promise<GoodsLog[]> => (await t.call('listGoodsLogList', { goodsId: id }, { token })).data
  async function stockIs(num: number) {
    expect((await t.call('detailsGoods', { id }, { token })).data.num).toBe(num)
    expect((await logs()).reduce((sum, log) => sum + log.num, 0)).toBe(num)
  }
  const move = (num: number) => t.call('updateGoodsLog', { goodsId: id, num }, { token })

  const replies = await Promise.all([-1, -1, -1, -1, -1].map(move))
  expect(replies.filter(({ msg }) => msg === '出库数量不能超过库存')).toHaveLength(2)
  await stockIs(0)
  const [{ data: added }, { data: taken }] = [await move(5), await move(-4)]
  expect((await move(999_999)).msg).toBe('库存不能超过999999')
  await t.call('deleteGoodsLog', { id: added }, { token })
  await stockIs(0)
  await t.call('deleteGoodsLog', { id: taken }, { token })
  await stockIs(4)
  await t.call('updateGoods', { id, name: '牛奶', num: 9 }, { token })
  await stockIs(9)
  await t.call('deleteGoods', {}, { token, id })
  expect((await t.call('listGoodsLogList', {}, { token })).data).toEqual([])
})

test('the filters, their numbers and the orders', async () => {
  t.at('2024-02-28 23:59:00')
  const { token } = t.account()
  const stock = [
    ['盐', 2, ''],
    ['醋', 0, '2024-02-25'],
    ['奶', 5, '2024-02-27'],
    ['茶', 1, '2024-02-28'],
    ['米', 3, '2024-03-28'],
    ['油', 4, '2024-03-29'],
    ['灯', 1, '2024-02-28'],
  ]
  let id = 0
  for (const [name, num, expireTime] of stock) id = (await t.call('updateGoods', { name, num, expireTime }, { token })).data
  await t.call('appChangeStatusGoods', { id, status: -1 }, { token })
  const page = async (query: object) => (await t.call('listGoodsListPage', query, { token })) as unknown as GoodsPage
  const names = async (query: object) => (await page(query)).rows.map(({ name }) => name).join('')

  expect(await Promise.all([3, 1, 2, '', 9].map((status) => names({ status })))).toEqual(['油米茶盐', '米茶', '奶', '油米茶奶醋盐', '醋'])
  const counts = { near: 2, expired: 1, used: 1 }
  expect(await page({ status: 9 })).toMatchObject({ counts, rows: [{ name: '醋' }] })
  expect(await page({ name: '米' })).toMatchObject({ rows: [{ days: 29 }], counts: { near: 1, expired: 0, used: 0 } })
  const inPages = async (orderType: number) =>
    (await names({ orderType, pageSize: 4, pageNum: 1 })) + (await names({ orderType, pageSize: 4, pageNum: 2 }))
  expect(await Promise.all([2, 3, 4].map(inPages))).toEqual(['醋奶茶米油盐', '奶油米盐茶醋', '茶醋米奶盐油'])
  expect((await t.call('listGoodsArchive', {}, { token })).data.map(({ name }: Goods) => name)).toEqual(['灯'])
})
