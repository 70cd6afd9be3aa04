import { monthOf } from '@model/day'
import { type Dated, groupByDay } from '@model/group'
import { computed, watch } from 'vue'
import type { User } from '@/shell/storage'
import type { Envelope } from '@/utils/requset'
import { useChosenDay } from './useToday'
import { useUserPage } from './useUserPage'

/**
 * The chosen day of a `RecordCalendar` and the records of its month, which load on each show and with each
 * other month; a tap on a day asks for nothing. Records belong to the day of their `time`.
 *
 *   const calendar = useMonthRecords((queryMonth) => $api.listStool({ queryMonth }))
 *
 * A reply that is no list says where its records are: `(days) => Object.values(days).flat()`. After a change, `reload()`.
 */
export function useMonthRecords<T, R extends Dated = T extends readonly (infer Row extends Dated)[] ? Row : never>(
  load: (month: string, user: User) => Promise<Envelope<T>>,
  recordsOf: (data: T) => readonly R[] = (data) => data as R[],
) {
  const day = useChosenDay()
  const month = computed(() => monthOf(day.value))
  const page = useUserPage(async (user) => {
    const asked = month.value
    const reply = await load(asked, user)
    return { ...reply, data: { month: asked, data: reply.data } }
  })
  watch(month, page.retry)

  /** Never another month's: undefined until this one's is there. */
  const data = computed(() => (page.data.value?.month === month.value ? page.data.value.data : undefined))
  const records = computed(() => (data.value ? recordsOf(data.value) : []))
  const days = computed(() => groupByDay(records.value))
  return {
    ...page,
    state: computed(() => (data.value ? 'ready' : page.state.value)),
    data,
    day,
    month,
    records,
    /** The days that have records. */
    days,
    choose: (chosen: string) => void (day.value = chosen),
  }
}

export type MonthRecords<R extends Dated> = Omit<ReturnType<typeof useMonthRecords<unknown, R>>, 'data'>
