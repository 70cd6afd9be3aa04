import { iconUrl } from '../../common/iconCatalogue'
import type { Demo } from '../../demo'

/** The expense categories: name, picture, and the subcategories with their pictures. */
const expenses: [name: string, picture: string, children?: Record<string, string>][] = [
  ['餐饮', 'steaming-bowl', { 早餐: 'glass-of-milk', 午餐: 'steaming-bowl', 晚餐: 'cooking', 咖啡: 'hot-beverage' }],
  ['交通', 'bus', { 地铁: 'metro', 打车: 'taxi' }],
  ['购物', 'shopping-bags'],
  ['日用', 'roll-of-paper'],
  ['娱乐', 'video-game'],
  ['医疗', 'pill'],
  ['学习', 'books'],
  ['通讯', 'mobile-phone'],
  ['住房', 'house-with-garden'],
]

/** Regular bills: category, remark, amount, and how many days apart they are. */
const habits: [category: string, remark: string, amount: number, every: number][] = [
  ['早餐', '', 8.5, 2],
  ['午餐', '和同事', 26, 1],
  ['地铁', '', 6, 1],
  ['咖啡', '拿铁', 25, 3],
  ['日用', '纸巾、洗衣液', 46.8, 9],
  ['晚餐', '火锅', 108, 11],
  ['打车', '下雨', 23.4, 7],
  ['购物', '春天的外套', 299, 23],
  ['娱乐', '电影票', 45, 12],
  ['学习', '《活着》', 39.5, 15],
]

export async function demo({ call, day, days }: Demo) {
  const ids = new Map<string, [itemId: number, subItemId: number | null]>()
  const addType = (name: string, picture: string, type: 0 | 1, parentId = 0) =>
    call('updateBillType', { name, color: '#FF9500', remark: iconUrl(picture), type, parentId })
  for (const [name, picture, children = {}] of expenses) {
    const id = await addType(name, picture, 1)
    ids.set(name, [id, null])
    for (const [child, picture] of Object.entries(children)) ids.set(child, [id, await addType(child, picture, 1, id)])
  }
  for (const [name, picture] of Object.entries({ 工资: 'money-bag', 红包: 'red-envelope', 兼职: 'laptop' }))
    ids.set(name, [await addType(name, picture, 0), null])

  const bookId = await call('updateBillBook', { name: '日常账本', colour: '#7AB7EE', budget: 5000 })
  await call('updateBillBook', { name: '旅行', colour: '#F39E43' })
  await call('setBillBookDefault', { id: bookId })
  const add = (name: string, amount: number, ago: number, remark = '', type = 0) => {
    const [itemId, subItemId] = ids.get(name)!
    return call('updateBill', { bookId, type, amount, itemId, subItemId, time: day(ago), remark })
  }
  for (let ago = days + 10; ago >= 0; ago--) {
    for (const [i, [name, remark, amount, every]] of habits.entries())
      if ((ago + i) % every === 0) await add(name, amount + (ago % 4), ago, remark)
    if (day(ago).endsWith('-10')) await add('工资', 12_800, ago, '', 1)
    if (day(ago).endsWith('-01')) await add('住房', 1800, ago, '房租')
  }
}
