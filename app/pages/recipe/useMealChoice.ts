import { type MealType, MEAL_TYPES } from '@model/books/eat/meals'
import { ofMeal } from '@model/books/recipe/plan'
import type { Recipe } from '@model/books/recipe/recipe'
import { reactive, watch } from 'vue'
import { modal } from '@/shell/dialogs'
import { toast, toastDone } from '@/shell/notice'
import { useTurns } from '@/use/useTurns'
import { useUserPage } from '@/use/useUserPage'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'

/** The recipes of one meal on a day. Each tick is saved at once. */
export function useMealChoice(time: string, type: MealType) {
  const label = MEAL_TYPES.find((meal) => meal.type === type)?.name ?? ''
  /** The ids of the planned dishes, by the ids of their recipes. */
  const planned = reactive(new Map<number, number>())
  const { inTurn, isBusy } = useTurns<number>()

  const page = useUserPage(() => $api.listRecipePlan({ time }), 0)
  watch(page.data, (dishes = []) => {
    planned.clear()
    for (const { id, recipe } of ofMeal(dishes, type)) if (recipe) planned.set(recipe.id, id)
  })

  async function add({ id }: Recipe) {
    const reply = await $api.updateRecipePlan({ recipeId: id, time, type })
    if (!isDone(reply)) return toast(reply.msg || '添加失败')
    planned.set(id, reply.data)
    toastDone(`已添加到${label}`)
  }
  async function remove({ id, name }: Recipe) {
    if (!(await modal({ title: '取消计划', text: `确定要从「${label}」中移除「${name}」吗？` }))) return
    const reply = await $api.deleteRecipePlan({ id: planned.get(id)! })
    if (!isDone(reply)) return toast(reply.msg || '移除失败')
    planned.delete(id)
    toastDone('已移除')
  }
  const toggle = (recipe: Recipe) => inTurn(recipe.id, () => (planned.has(recipe.id) ? remove(recipe) : add(recipe)))

  return { label, time, page, planned, isBusy, toggle }
}
