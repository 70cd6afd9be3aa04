import type { Dish } from '@model/books/recipe/plan'
import { computed, shallowReactive, shallowRef, watch } from 'vue'
import { ask } from '@/shell/dialogs'
import { toast, toastDone } from '@/shell/notice'
import { router } from '@/shell/router'
import { latestOnly } from '@/use/latestOnly'
import { useLoad } from '@/use/useLoad'
import { useScreen } from '@/use/useScreen'
import type { PageState } from '@/use/useUserPage'
import { useOptimistic } from '@/use/useOptimistic'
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
  const { begin } = useLoad(() => load())
  /** Resolves with whether the newest request has succeeded. */
  const load = () => (newest = loadDays())
  let newest: Promise<boolean>
  async function loadDays(): Promise<boolean> {
    const asked = days()
    const arrived = begin()
    failure.value = undefined
    const replies = await latest(Promise.all(asked.map((time) => $api.listRecipePlan({ time }))))
    if (!replies) return newest
    replies.forEach((reply, i) => isDone(reply) && known.set(asked[i]!, reply.data))
    failure.value = replies.find((reply) => !isDone(reply))
    if (!failure.value) arrived()
    return !failure.value
  }
  async function reload() {
    const isLoaded = await load()
    if (!isLoaded && state.value === 'ready') toast('加载失败')
    return isLoaded
  }
  watch(() => days().join(), reload)
  useScreen().onShow(reload)

  const ticks = useOptimistic(async (id: number, { status, syncFlag }: Pick<Dish, 'status' | 'syncFlag'>) => {
    if (!status) return $api.appCancelRecipePlan({ id })
    const reply = await $api.appDoneRecipePlan({ id, syncFlag })
    if (isDone(reply)) toastDone('已完成')
    return reply
  }, reload)
  async function toggleDone({ id, status }: Dish) {
    const syncFlag = status ? 0 : await ask<0 | 1>(DoneDialog)
    if (syncFlag !== undefined) void ticks.set(id, { status: status ? 0 : 1, syncFlag })
  }

  return {
    state,
    message: computed(() => failure.value?.msg ?? ''),
    reload,
    retry: reload,
    asksAgain: true as const,
    dishesOf: (day: string) => known.get(day)?.map((dish) => ({ ...dish, ...ticks.of(dish.id) })) ?? [],
    /** Only includes days that were loaded. */
    plannedDays: computed(() => [...known].flatMap(([day, dishes]) => (dishes.length ? [day] : []))),
    toggleDone,
  }
}
