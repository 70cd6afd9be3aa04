import type { Dish } from '@model/books/recipe/plan'
import { computed, shallowReactive, shallowRef, watch } from 'vue'
import { ask } from '@/shell/dialogs'
import { events } from '@/shell/events'
import { toast } from '@/shell/notice'
import { router } from '@/shell/router'
import { latestOnly } from '@/use/latestOnly'
import { useSave } from '@/use/useSave'
import { useScreen } from '@/use/useScreen'
import { useTurns } from '@/use/useTurns'
import type { PageState } from '@/use/useUserPage'
import { $api } from '@/utils/api'
import { type Envelope, isDone } from '@/utils/requset'
import DoneDialog from './DoneDialog.vue'

export const openDish = ({ recipe }: Dish) =>
  recipe && !recipe.isDeleted ? router.open('/pages/recipe/detailRecipe', { item: recipe }) : toast('这道菜谱已删除')

/**
 * The planned dishes of the visible days. They are loaded when these change and each time the screen is shown. `Loaded` can use
 * this as its page.
 */
export function usePlans(days: () => string[]) {
  const known = shallowReactive(new Map<string, Dish[]>())
  const failure = shallowRef<Envelope<unknown>>()
  const latest = latestOnly()

  const state = computed<PageState>(() => {
    const had = days().filter((day) => known.has(day)).length
    if (failure.value) return had ? 'ready' : 'failed'
    return had === days().length ? 'ready' : 'loading'
  })
  async function reload() {
    const asked = days()
    failure.value = undefined
    const replies = await latest(Promise.all(asked.map((time) => $api.listRecipePlan({ time }))))
    if (!replies) return
    replies.forEach((reply, i) => isDone(reply) && known.set(asked[i]!, reply.data))
    failure.value = replies.find((reply) => !isDone(reply))
    if (failure.value && state.value === 'ready') toast('加载失败')
  }
  watch(() => days().join(), reload)
  const { onShow, onUnload, isOnTop } = useScreen()
  onShow(reload)
  // Another device has removed the dish that was tapped here from the plan.
  onUnload(events.on('recordGone', () => isOnTop() && void reload()))

  const { save } = useSave()
  const change = async (send: () => Promise<Envelope<unknown>>, done: string) =>
    (await save({ send, done, during: '处理中...' })) && reload()
  async function turn({ id, status }: Dish) {
    if (status) return change(() => $api.appCancelRecipePlan({ id }), '')
    const syncFlag = await ask<number>(DoneDialog)
    return syncFlag !== undefined && change(() => $api.appDoneRecipePlan({ id, syncFlag }), '已完成')
  }
  const { inTurn, isBusy } = useTurns<number>()
  const toggleDone = (dish: Dish) => inTurn(dish.id, () => turn(dish))

  return {
    state,
    message: computed(() => failure.value?.msg ?? ''),
    reload,
    retry: reload,
    dishesOf: (day: string) => known.get(day) ?? [],
    /** Only includes days that were loaded. */
    plannedDays: computed(() => [...known].flatMap(([day, dishes]) => (dishes.length ? [day] : []))),
    toggleDone,
    isBusy,
  }
}
