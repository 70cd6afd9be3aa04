import { monthOf } from '@model/day'
import { type Dated, groupByDay } from '@model/group'
import { computed, watch } from 'vue'
import type { User } from '@/shell/storage'
import type { Envelope } from '@/utils/requset'
import { useChosenDay } from './useToday'
import { useUserPage } from './useUserPage'

/**
 * The chosen day of a `RecordCalendar` and the records of its month, which are loaded each time the screen is shown and when the
 * month changes. A tap on a day sends no request. Records belong to the day of their `time`.
 *
 *   const calendar = useMonthRecords((queryMonth) => $api.listStool({ queryMonth }))
 *
 * If the reply isn't a list, pass a function that returns its records: `(days) => Object.values(days).flat()`. Call `reload()`
 * after a change.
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

  /** Undefined until this month's records are loaded, so that another month's are never shown. */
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
    /** The records by day. */
    days,
    choose: (chosen: string) => void (day.value = chosen),
  }
}

export type MonthRecords<R extends Dated> = Omit<ReturnType<typeof useMonthRecords<unknown, R>>, 'data'>
