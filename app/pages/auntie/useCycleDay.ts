import { type CycleDay, bareDay } from '@model/books/auntie'
import { type Ref, computed, ref, watch } from 'vue'
import { toast } from '@/shell/notice'
import { useUserPage } from '@/use/useUserPage'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'

/**
 * The record of the chosen day, and its two period marks, which are written at once. `entered` saves what was entered about the
 * day that is still shown.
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

  /** The mark that is on its way. */
  const turning = ref<0 | 1>()
  const isOn = computed(() => turning.value ?? record.value[offersEnd.value ? 'goMenstrual' : 'isMenstrual'])
  async function mark(on: 0 | 1) {
    if (turning.value !== undefined) return
    const { time } = record.value
    const fields: Partial<CycleDay> = offersEnd.value ? { goMenstrual: on } : { isMenstrual: on }
    turning.value = on
    await entered()
    const reply = await $api.updateMenstrualRecords({ ...fields, time })
    if (isDone(reply)) await Promise.all([marked(), page.reload()])
    else toast(reply.msg || '保存失败')
    turning.value = undefined
  }
  return { page, record, offersEnd, isOn, mark }
}
