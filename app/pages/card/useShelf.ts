import { reactive, ref, watch } from 'vue'
import type { Categories } from '@/use/useCategories'
import { useToday } from '@/use/useToday'
import { useUserPage } from '@/use/useUserPage'
import type { Envelope } from '@/utils/requset'

/** One tab of the card home, with its categories, its search and the results, and the overview of the chosen category. */
export function useShelf<R, O>(
  categories: Categories,
  list: (search: string) => Promise<Envelope<R[]>>,
  count: (classId?: number) => Promise<Envelope<O>>,
) {
  const choice = reactive({ classId: 0, search: '' })
  const searched = ref('')
  const page = useUserPage(() => list((searched.value = choice.search)))
  const overview = useUserPage(async () => {
    const { classId } = choice
    const reply = await count(classId || undefined)
    return { ...reply, data: { classId, figures: reply.data } }
  })
  // At midnight another month may begin.
  watch([() => choice.classId, useToday()], () => overview.reload())
  return {
    categories,
    choice,
    searched,
    page: { ...page, retry: () => Promise.all([page.retry(), overview.reload(), categories.reload()]) },
    /** Undefined while only the figures of another category are known. */
    figuresOf: (classId: number) => (overview.data.value?.classId === classId ? overview.data.value.figures : undefined),
  }
}
