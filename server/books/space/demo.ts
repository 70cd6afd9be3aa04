import type { Demo } from '../../demo'

/** Name, space, tag, stock, price, and the days until it expires. */
const GOODS = [
  ['抽纸', '储藏室', '日用', 12, 3.5, null],
  ['洗衣液', '储藏室', '日用', 1, 39.9, 540],
  ['感冒颗粒', '药箱', '药品', 2, 18, -6],
  ['创可贴', '药箱', '药品', 20, 0.5, 400],
  ['五号电池', '储藏室', '日用', 8, 2.5, null],
  ['东北大米', '厨房', '食品', 2, 56, 150],
  ['全麦吐司', '厨房', '食品', 2, 12.8, 2],
  ['纯牛奶', '厨房', '食品', 10, 4.2, 18],
] as const

export async function demo({ call, day, days }: Demo) {
  const ids: Record<string, number> = {}
  for (const [category, names] of Object.entries({ space: ['厨房', '储藏室', '药箱'], goodsType: ['食品', '日用', '药品'] }))
    for (const name of names) ids[name] = await call('updateTypeTime', { name, category })

  const count = GOODS.length * Math.ceil(days / 30) ** 1.35
  for (let i = 0; i < count; i++) {
    const [name, space, tag, num, price, left] = GOODS[i % GOODS.length]!
    const ago = Math.ceil(days * (1 - i / count))
    const dates = left === null ? {} : { produceTime: day(ago + 20), expireTime: day(-left), qualityTime: ago + 20 + left }
    const goodsId = await call('updateGoods', { name, spaceId: ids[space], type: ids[tag], num, price, ...dates }, ago)
    if (num > 5) await call('updateGoodsLog', { goodsId, num: name === '五号电池' ? -num : -2 }, ago - 1)
  }
  await call('appChangeStatusGoods', { id: await call('updateGoods', { name: '旧台灯', num: 1, location: '阳台' }), status: -1 })
  await call('updateSpace', { name: '阁楼', level: 1 })
  await call('listGoodsListPage', { status: 3, orderType: 4, pageNum: 1, pageSize: 10 })
}
