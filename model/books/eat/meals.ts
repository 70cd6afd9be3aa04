import { commaList } from '../../commaList'
import { sum } from '../../decimal'
import { type RecordOf, choice, code, decimal, listed, moment, money, ranged, recordKind, rich, text, worded, wordless } from '../../fields'

/** The meals of a day in their order. Meal plans use the same codes. */
export const MEAL_TYPES = [
  { type: 0, name: '早餐', drawing: 'sunrise', colour: '#E8A87C' },
  { type: 1, name: '午餐', drawing: 'sun', colour: '#C38D6B' },
  { type: 4, name: '下午茶', drawing: 'shortcake', colour: '#D49A89' },
  { type: 2, name: '晚餐', drawing: 'crescent-moon', colour: '#85677B' },
  { type: 3, name: '夜宵', drawing: 'night-with-stars', colour: '#7B6B8A' },
] as const
export type MealType = (typeof MEAL_TYPES)[number]['type']

export const mealType = (type: MealType) => MEAL_TYPES.find((meal) => meal.type === type)!

export const MOST_HEAT = 99_999
export const MOST_PRICE = 9_999_999

/** One meal that was eaten. */
export const meals = recordKind('meals', {
  type: worded(code([0, 1, 2, 3, 4], '餐食类型'), (type) => mealType(type as MealType)?.name),
  time: moment('用餐时间'),
  canteenName: text(100, '餐厅名称'),
  price: ranged(money('消费金额'), 0, MOST_PRICE),
  /** Kilocalories. */
  heat: ranged(decimal('摄入热量'), 0, MOST_HEAT),
  address: text(200, '用餐地点'),
  /** 0 is not rated. */
  score: worded(code([0, 1, 2, 3, 4, 5], '用餐评分'), String),
  /** The photos' paths, joined by ",". */
  remark: listed(wordless(text(2000, '照片'))),
  content: rich(text(200_000, '备注')),
  /** The planned dish that it was copied from. */
  recipeId: choice('recipe', '菜谱'),
})
export type Meal = RecordOf<typeof meals>

export const photosOf = ({ remark }: Pick<Meal, 'remark'>) => commaList(remark)

export const heatOf = (eaten: readonly Pick<Meal, 'heat'>[]) => sum(eaten.map(({ heat }) => heat))

declare module '../../kinds' {
  interface Requests {
    /** All meals whose canteen's name holds the text, newest first; or those of a day or a month, oldest first. */
    listMeals: { userId?: Id; canteenName?: string; time?: string; queryMonth?: string; pageNum?: number; pageSize?: number }
    countMeals: { canteenName?: string; day?: string }
    appListByWeekMeals: { userId?: Id; time: string }
  }
  interface Answers {
    /** How many meals the search finds, and those of them that were eaten on the day, newest first. */
    countMeals: { total: number; ofDay: Meal[] }
    /** By day; days without a meal are missing. */
    appListByWeekMeals: Record<string, Meal[]>
  }
}
