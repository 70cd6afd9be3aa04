import { MEAL_WINDOWS, recipePlan } from '../../../model/books/recipe/plan'
import type { Kinds } from '../../../model/kinds'
import type { Call } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql, within } from '../../store'
import { recipes, withTypeNames } from './recipe'

type Planned = Kinds['recipePlan']

const escaped = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')

/** The dish's meal in the meal log: the one that was written before, while the user keeps it, or a new one. */
function logMeal(call: Call, { mealId, recipeId, time, type }: Planned): number {
  const meals = call.house.kind('meals')
  if (meals.rows(call, sql`"id" = ${mealId}`).length) return mealId
  const [recipe] = recipes.rows(call, sql`"id" = ${recipeId}`)
  return meals.insert(call, {
    type,
    time: `${time} ${MEAL_WINDOWS[type][0]}:00`,
    heat: recipe?.heat ?? 0,
    price: 0,
    content: escaped(recipe?.name ?? '未命名'),
    remark: recipe?.coverImage,
  })
}

export const plans = ownedKind(recipePlan, {
  order: sql`"id"`,
  filters: { time: true },
  indexes: [['time']],
  view(rows, call) {
    const ids = rows.map(({ recipeId }) => recipeId)
    const byId = new Map(withTypeNames(recipes.rows(call, within(sql`"id"`, ids)), call).map((recipe) => [recipe.id, recipe]))
    return rows.map((row) => ({ ...row, recipe: byId.get(row.recipeId) ?? null }))
  },
  ends: {
    /** A meal holds a dish once: planned again, it answers the row that stands. */
    appUpdate(call, kind) {
      const { mealId: _, ...values } = call.input
      if (call.id) return kind.change(call, call.id, values)
      const { time, type, recipeId } = recipePlan.fields
      const same = sql`"time" = ${time.read(values.time)} AND "type" = ${type.read(values.type)} AND "recipeId" = ${recipeId.read(values.recipeId)}`
      return kind.rows(call, same)[0]?.id ?? kind.insert(call, values)
    },
    appDone(call, kind) {
      const dish = kind.own(call, call.id)
      const syncFlag = recipePlan.fields.syncFlag.read(call.input.syncFlag)
      return kind.change(call, dish.id, { status: 1, syncFlag, mealId: syncFlag ? logMeal(call, dish) : dish.mealId })
    },
    appCancel(call, kind) {
      const { id, mealId } = kind.own(call, call.id)
      call.house.kind('meals').removeAll(call, sql`"id" = ${mealId}`)
      return kind.change(call, id, { status: 0, syncFlag: 0, mealId: 0 })
    },
  },
})
