import { sum } from '../../decimal'
import { type RecordOf, choice, code, day, decimal, flag, mayBeGone, recordKind, required, text } from '../../fields'
import type { MealType } from '../eat/meals'
import type { Recipe } from './recipe'

/** A dish that is planned for a meal. */
export const recipePlan = recordKind('recipePlan', {
  recipeId: required(choice('recipe', '菜谱')),
  time: required(day('日期')),
  type: code([0, 1, 2, 3, 4], '餐次'),
  /** 1 means that it is done. */
  status: flag('状态'),
  /** The dish was copied into the meals when it was done. */
  syncFlag: flag('同步'),
  remark: text(200, '备注'),
  /* Only the server writes the following fields. */
  /**
   * The copy among the meals, and whether it was made for this dish. A meal that was there before isn't removed with the dish.
   */
  mealId: mayBeGone(choice('meals')),
  isOwnMeal: flag('已记三餐'),
  /** The kilocalories of a dish that is done. They stay the same, even if the recipe changes. */
  heat: decimal(),
})
/** A dish keeps its recipe if that is deleted. `recipe` is null if there is no trace of it. */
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
/** The kilocalories of the finished and of all planned dishes, such as "260/780". "" if there aren't any. */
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
