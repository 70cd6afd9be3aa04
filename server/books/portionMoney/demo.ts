import type { Demo } from '../../demo'

const PEOPLE = ['王小雨', '李建国', '张悦', '陈思远', '刘阿姨', '赵明']
const OCCASIONS = ['婚礼', '宝宝满月', '乔迁', '六十大寿', '']
const AMOUNTS = [600, 888, 500, 1000, 666]

export async function demo({ call, day, days }: Demo) {
  for (let ago = 1, i = 0; ago < days; ago += 7, i++)
    await call('updateGift', { name: PEOPLE[i % 6], amount: AMOUNTS[i % 5], remark: OCCASIONS[i % 5], time: day(ago) }, ago)
  const bookId = await call('updateGiftBook', { name: '乔迁之喜', time: day(12) }, 12)
  for (const [i, name] of PEOPLE.entries())
    await call('updateGift', { bookId, type: 1, name, amount: AMOUNTS[(i + 1) % 5], time: day(12) }, 12)

  await call('deleteGift', { id: await call('updateGift', { name: '记错了', amount: 1, time: day(0) }) })
  await call('deleteGiftBook', { id: await call('updateGiftBook', { name: '记错了', time: day(0) }) })
  await call('listGift', { type: 1, bookId })
  await call('listGiftBook', {})
  await call('appCountByNameGift', { name: '' })
}
