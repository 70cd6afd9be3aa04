import { bareDay } from '@model/books/auntie'
import { type Ref, computed, watch } from 'vue'
import { useUserPage } from '@/use/useUserPage'
import { useOptimistic } from '@/use/useOptimistic'
import { $api } from '@/utils/api'

/**
 * The record of the chosen day, and the two marks for its period, which are saved at once. `entered` saves what was entered for
 * the day that is still shown.
 */
export function useCycleDay(day: Ref<string>, { entered, marked }: { entered: () => Promise<unknown> | undefined; marked: () => unknown }) {
  const page = useUserPage(async (user) => {
    const time = day.value
    await entered()
    const reply = await $api.detailMenstrualRecords({ userId: user.id, day: time })
    return { ...reply, data: { offersEnd: !!reply.data?.goMenstrual, record: reply.data?.menstrualRecord ?? bareDay(time) } }
  })
  watch(day, page.retry)

  const record = computed(() => page.data.value?.record ?? bareDay(day.value))
  const offersEnd = computed(() => !!page.data.value?.offersEnd)

  type Mark = 'isMenstrual' | 'goMenstrual'
  const marks = useOptimistic(
    async (of: `${string} ${Mark}`, on: 0 | 1) => {
      const [time, field] = of.split(' ') as [string, Mark]
      await entered()
      return $api.updateMenstrualRecords({ [field]: on, time })
    },
    () => {
      marked()
      return page.reload()
    },
  )
  const field = computed<Mark>(() => (offersEnd.value ? 'goMenstrual' : 'isMenstrual'))
  const shown = computed(() => `${record.value.time} ${field.value}` as const)
  return {
    page,
    record,
    offersEnd,
    isOn: computed(() => marks.of(shown.value) ?? record.value[field.value]),
    mark: (on: 0 | 1) => marks.set(shown.value, on),
  }
}
