import { commaList } from '../../commaList'
import { sum } from '../../decimal'
import { type RecordOf, choice, code, decimal, listed, moment, money, ranged, recordKind, rich, text, worded, wordless } from '../../fields'

/** The meals of a day in order. Meal plans use the same codes. */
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

/** A meal that the user has eaten. */
export const meals = recordKind('meals', {
  type: worded(code([0, 1, 2, 3, 4], '餐食类型'), (type) => mealType(type as MealType)?.name),
  time: moment('用餐时间'),
  canteenName: text(100, '餐厅名称'),
  price: ranged(money('消费金额'), 0, MOST_PRICE),
  /** In kilocalories. */
  heat: ranged(decimal('摄入热量'), 0, MOST_HEAT),
  address: text(200, '用餐地点'),
  /** 0 means that it isn't rated. */
  score: worded(code([0, 1, 2, 3, 4, 5], '用餐评分'), String),
  /** The paths of the photos are joined by commas. */
  remark: listed(wordless(text(2000, '照片'))),
  content: rich(text(200_000, '备注')),
  /** The planned dish that the meal was copied from. */
  recipeId: choice('recipe', '菜谱'),
})
export type Meal = RecordOf<typeof meals>

export const photosOf = ({ remark }: Pick<Meal, 'remark'>) => commaList(remark)

export const heatOf = (eaten: readonly Pick<Meal, 'heat'>[]) => sum(eaten.map(({ heat }) => heat))

declare module '../../kinds' {
  interface Requests {
    /**
     * Returns all meals in places whose name contains the text, newest first. For a day or a month, returns its meals, oldest
     * first.
     */
    listMeals: { userId?: Id; canteenName?: string; time?: string; queryMonth?: string; pageNum?: number; pageSize?: number }
    countMeals: { canteenName?: string; day?: string }
    appListByWeekMeals: { userId?: Id; time: string }
  }
  interface Answers {
    /** The number of meals that the search finds, and the ones among them that were eaten on the day, newest first. */
    countMeals: { total: number; ofDay: Meal[] }
    /** The meals by day. Days without a meal are missing. */
    appListByWeekMeals: Record<string, Meal[]>
  }
}
