import { MEAL_WINDOWS, recipePlan } from '../../../model/books/recipe/plan'
import type { Kinds } from '../../../model/kinds'
import type { Call } from '../../call'
import { ownedKind } from '../../ownedKind'
import { onDay } from '../../period'
import { sql, within } from '../../store'
import { recipes, withTypeNames } from './recipe'

type Planned = Kinds['recipePlan']

const escaped = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')

/** The dish's meal: the one that was written before, also for a dish that has left the plan since, or a new one. */
function logMeal(call: Call, { mealId, recipeId, time, type }: Planned): number {
  const meals = call.house.kind('meals')
  const left = sql`"recipeId" = ${recipeId} AND "type" = ${type} AND ${onDay('time')(time)}
    AND "id" NOT IN (SELECT "mealId" FROM "recipePlan" WHERE "userId" = ${call.user})`
  const written = meals.find(call, sql`"id" = ${mealId}`) ?? meals.find(call, left)
  if (written) return written.id
  const recipe = recipes.has(call, recipeId) ? recipes.read(call, recipeId) : undefined
  return meals.insert(call, {
    type,
    time: `${time} ${MEAL_WINDOWS[type][0]}:00`,
    heat: recipe?.heat ?? 0,
    price: 0,
    content: escaped(recipe?.name ?? '未命名'),
    remark: recipe?.coverImage,
    recipeId: recipe?.id,
  })
}

export const plans = ownedKind(recipePlan, {
  order: sql`"id"`,
  filters: { time: true },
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
    return rows.map((row) => ({
      ...row,
      syncFlag: row.syncFlag && meals.has(call, row.mealId) ? 1 : 0,
      recipe: byId.get(row.recipeId) ?? null,
    }))
  },
  ends: {
    /** A meal holds a dish once: planned again, it answers the row that stands. */
    appUpdate(call, kind) {
      const { mealId: _, ...values } = call.input
      if (call.id) return kind.change(call, call.id, values)
      const { time, type, recipeId } = recipePlan.fields
      const same = sql`"time" = ${time.read(values.time)} AND "type" = ${type.read(values.type)} AND "recipeId" = ${recipeId.read(values.recipeId)}`
      return kind.find(call, same)?.id ?? kind.insert(call, values)
    },
    appDone(call, kind) {
      const dish = kind.own(call, call.id)
      const syncFlag = recipePlan.fields.syncFlag.read(call.input.syncFlag)
      return kind.change(call, dish.id, { status: 1, syncFlag, mealId: syncFlag ? logMeal(call, dish) : dish.mealId })
    },
    appCancel(call, kind) {
      const dish = kind.own(call, call.id)
      // What the user has added to since is his.
      call.house.kind('meals').removeAll(call, sql`"id" = ${dish.mealId} AND "updateTime" = "createTime"`)
      return kind.change(call, dish.id, { status: 0, syncFlag: 0 })
    },
  },
})
