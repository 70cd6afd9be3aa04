import type { MealType } from '../../../model/books/eat/meals'
import type { Demo } from '../../demo'

type Dish = [content: string, heat: number, canteenName?: string, price?: number]
const MENU: [type: MealType, clock: string, everyDays: number, dishes: Dish[]][] = [
  [
    0,
    '07:50',
    1,
    [
      ['豆浆、茶叶蛋和一个菜包', 380, '巷口早点铺', 8.5],
      ['燕麦牛奶加蓝莓', 310],
      ['小米粥配煎蛋', 290],
    ],
  ],
  [
    1,
    '12:15',
    1,
    [
      ['番茄炒蛋、清炒西兰花', 620, '公司食堂', 16],
      ['牛肉面，多加了香菜', 680, '老街面馆', 26],
      ['鸡胸肉沙拉', 430, '青禾轻食', 32],
      ['咖喱鸡饭', 740, '公司食堂', 18],
    ],
  ],
  [4, '15:30', 4, [['拿铁和半块芝士蛋糕', 320, '街角咖啡', 38]]],
  [
    2,
    '18:40',
    1,
    [
      ['清蒸鲈鱼、蒜蓉菠菜', 520],
      ['和朋友吃火锅', 980, '山城火锅', 96],
      ['冬瓜排骨汤', 460],
      ['虾仁饺子', 540],
      ['杂粮饭和香菇青菜', 410],
    ],
  ],
  [3, '22:10', 9, [['一小碗馄饨', 260]]],
]

export async function demo({ call, day, days }: Demo) {
  let id = 0
  for (let ago = days; ago >= 0; ago--)
    // Today isn't over yet.
    for (const [type, clock, everyDays, dishes] of ago ? MENU : MENU.slice(0, 2)) {
      if (ago % everyDays) continue
      const [content, heat, canteenName, price] = dishes[ago % dishes.length]!
      const meal = { type, heat, canteenName, price, content: `<p>${content}</p>`, score: ([4, 5, 3, 0] as const)[(ago + type) % 4] }
      id = await call('updateMeals', { ...meal, time: `${day(ago)} ${clock}:00` }, ago)
    }
  await call('updateMeals', { id, address: '科技园 B 座二楼' })
  await call('detailsMeals', { id })
  await call('listMeals', { time: day(0) })
  await call('appListByWeekMeals', { time: day(0) })
  await call('deleteMeals', { id: await call('updateMeals', {}) })
}
