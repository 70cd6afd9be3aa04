import { type MaybeRefOrGetter, computed, reactive, shallowReactive, toValue, watch } from 'vue'
import { router } from '@/shell/router'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'
import { useUserPage } from './useUserPage'

/**
 * The user's own categories of one code, loaded each time the screen is shown. Call it in the screen and pass it to `CategoryRow`
 * or `CategoryTabs`: `const categories = useCategories('804')`.
 *
 * The id 0 means none, or all, and is called `none`. If that is "", there is no such choice. The `standing` categories, which
 * everybody has, come before the user's own.
 */
export function useCategories(
  code: MaybeRefOrGetter<string>,
  { none = '全部', title = '', standing = [] as { id: number; name: string }[] } = {},
) {
  const { data, state, reload, refresh } = useUserPage(async (user) => {
    const category = toValue(code)
    const reply = await $api.listTypeCommonList({ userId: user.id, category })
    return { ...reply, data: { category, rows: isDone(reply) ? reply.data : [] } }
  }, 0)
  watch(
    () => toValue(code),
    () => refresh(''),
  )

  const isLoaded = computed(() => data.value?.category === toValue(code))
  const rows = computed(() => (isLoaded.value ? data.value!.rows : []))
  const deleted = shallowReactive(new Map<number, string>())
  const known = computed(() => [...standing, ...rows.value])
  return reactive({
    rows,
    state,
    isLoaded,
    none,
    reload,
    choices: computed(() => [
      ...(none ? [{ value: 0, text: none }] : []),
      ...known.value.map(({ id, name }) => ({ value: id, text: name })),
    ]),
    nameOf: (id: number | string | null | undefined) =>
      known.value.find((row) => row.id === Number(id))?.name ?? deleted.get(Number(id)) ?? none,
    /** A record may be in a category that has been deleted. After this call `nameOf` knows that one, too. */
    async recall(id: number) {
      const reply = await $api.detailTypeCommon({ id })
      if (isDone(reply) && reply.data.category === toValue(code)) deleted.set(id, reply.data.name)
    },
    /** Opens the screen where the user adds, renames and sorts them. */
    manage: () => router.open('/pages/common/listClass', { type: toValue(code), ...(title && { title }) }),
  })
}

export type Categories = ReturnType<typeof useCategories>
