import { sum } from '../../decimal'
import { type RecordOf, choice, code, day, decimal, flag, recordKind, required, text } from '../../fields'
import type { MealType } from '../eat/meals'
import type { Recipe } from './recipe'

/** One dish, planned for one meal of a day. */
export const recipePlan = recordKind('recipePlan', {
  recipeId: required(choice('recipe', '菜谱')),
  time: required(day('日期')),
  type: code([0, 1, 2, 3, 4], '餐次'),
  /** 1 is done. */
  status: flag('状态'),
  /** It was copied into the meal log when it was done. */
  syncFlag: flag('同步'),
  remark: text(200, '备注'),
  /* Only the server writes these. */
  /** That copy, and whether it was written for this dish: a meal that stood there before isn't taken back with it. */
  mealId: choice('meals'),
  isOwnMeal: flag('已记三餐'),
  /** The kilocalories of a dish that is done: they stay, whatever its recipe says later. */
  heat: decimal(),
})
/** A dish keeps its recipe when that is deleted; null where nothing is left of it. */
export type Dish = RecordOf<typeof recipePlan> & { recipe: (Recipe & { isDeleted: boolean }) | null }

export const MEAL_WINDOWS: Record<MealType, readonly [from: string, to: string]> = {
  0: ['07:00', '09:00'],
  1: ['11:30', '13:30'],
  4: ['14:30', '16:00'],
  2: ['18:00', '20:00'],
  3: ['21:00', '22:30'],
}

export const ofMeal = (dishes: readonly Dish[], meal: number) => dishes.filter(({ type }) => type === meal)

export const plannedHeat = (dishes: readonly Dish[]) => sum(dishes.map(({ recipe }) => recipe?.heat))
export const doneHeat = (dishes: readonly Dish[]) => plannedHeat(dishes.filter(({ status }) => status))
/** "260/780", what is done of what is planned; "" without any kilocalories. */
export const heatPair = (dishes: readonly Dish[]) => (plannedHeat(dishes) ? `${doneHeat(dishes)}/${plannedHeat(dishes)}` : '')

declare module '../../kinds' {
  interface Views {
    recipePlan: Dish
  }
  interface Requests {
    listRecipePlan: { time: string; pageNum?: number; pageSize?: number }
    appDoneRecipePlan: { id: Id; syncFlag: number }
    appCancelRecipePlan: { id: Id }
  }
}
