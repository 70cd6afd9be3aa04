import { MEAL_WINDOWS, recipePlan } from '../../../model/books/recipe/plan'
import type { Kinds } from '../../../model/kinds'
import type { Call } from '../../call'
import { ownedKind } from '../../ownedKind'
import { onDay } from '../../period'
import { sql, within } from '../../store'
import { recipes, withTypeNames } from './recipe'

type Planned = Kinds['recipePlan']

const recipeOf = (call: Call, id: number) => (recipes.has(call, id) ? recipes.read(call, id) : undefined)
const escaped = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')

/**
 * The meal for the dish. If one was already written for it, even if the dish was removed from the plan since, that one is used.
 * Otherwise a new one is created.
 */
function logMeal(call: Call, { mealId, isOwnMeal, recipeId, time, type }: Planned, heat: number): Pick<Planned, 'mealId' | 'isOwnMeal'> {
  const meals = call.house.kind('meals')
  const left = sql`"recipeId" = ${recipeId} AND "type" = ${type} AND ${onDay('time')(time)}
    AND "id" NOT IN (SELECT "mealId" FROM "recipePlan" WHERE "userId" = ${call.user})`
  if (meals.find(call, sql`"id" = ${mealId}`)) return { mealId, isOwnMeal }
  const standing = meals.find(call, left)
  if (standing) return { mealId: standing.id, isOwnMeal: 0 }
  const recipe = recipeOf(call, recipeId)
  const written = meals.insert(call, {
    type,
    time: `${time} ${MEAL_WINDOWS[type][0]}:00`,
    heat,
    price: 0,
    content: escaped(recipe?.name ?? '未命名'),
    remark: recipe?.coverImage,
    recipeId: recipe?.id,
  })
  return { mealId: written, isOwnMeal: 1 }
}

export const plans = ownedKind(recipePlan, {
  order: sql`"id"`,
  indexes: [['time']],
  async view(rows, call) {
    const ids = [...new Set(rows.map(({ recipeId }) => recipeId))].filter((id) => recipes.has(call, id))
    const known = withTypeNames(
      ids.map((id) => recipes.read(call, id)),
      call,
    )
    const standing = new Set((await recipes.rows(call, within(sql`"id"`, ids))).map(({ id }) => id))
    const byId = new Map(known.map((recipe) => [recipe.id, { ...recipe, isDeleted: !standing.has(recipe.id) }]))
    const meals = call.house.kind('meals')
    return rows.map((row) => {
      const recipe = byId.get(row.recipeId)
      return {
        ...row,
        syncFlag: row.syncFlag && meals.has(call, row.mealId) ? 1 : 0,
        recipe: recipe ? { ...recipe, heat: row.status ? row.heat : recipe.heat } : null,
      }
    })
  },
  handlers: {
    /** A meal has each dish only once. Planning it again returns the existing row. */
    appUpdate(call, kind) {
      const { mealId: _, isOwnMeal: __, heat: ___, ...values } = call.input
      if (call.id) return kind.change(call, call.id, values)
      const { time, type, recipeId } = recipePlan.fields
      const same = sql`"time" = ${time.read(values.time)} AND "type" = ${type.read(values.type)} AND "recipeId" = ${recipeId.read(values.recipeId)}`
      return kind.find(call, same)?.id ?? kind.insert(call, values)
    },
    appDone(call, kind) {
      const dish = kind.own(call, call.id)
      const heat = (dish.status ? dish.heat : recipeOf(call, dish.recipeId)?.heat) ?? 0
      // If an outdated screen marks it as done again, it stays among the meals.
      const syncFlag = recipePlan.fields.syncFlag.read(call.input.syncFlag) || (dish.status && dish.syncFlag)
      return kind.change(call, dish.id, { status: 1, heat, syncFlag, ...(syncFlag && logMeal(call, dish, heat)) })
    },
    appCancel(call, kind) {
      const dish = kind.own(call, call.id)
      // If the user has added something to the meal since, it stays.
      if (dish.isOwnMeal) call.house.kind('meals').removeAll(call, sql`"id" = ${dish.mealId} AND "updateTime" = "createTime"`)
      return kind.change(call, dish.id, { status: 0, syncFlag: 0, heat: null })
    },
  },
})
