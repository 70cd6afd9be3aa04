import { type Ref, ref, watch } from 'vue'
import { latestOnly } from '@/use/latestOnly'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'

/** The days of the week that have schedules; asked for again whenever a day's list has changed. */
export function useWeekDots(monday: () => string, list: Ref<unknown>) {
  const days = ref<string[]>([])
  const latest = latestOnly()
  watch([monday, list], async ([first]) => {
    if (!list.value) return
    const reply = await latest($api.appScheduleCount({ type: 0, queryType: 1, queryTime: first, queryYear: first.slice(0, 4) }))
    if (!reply || !isDone(reply)) return
    days.value = [...new Set(reply.data.flatMap(({ countMap }) => Object.keys(countMap).filter((day) => countMap[day] !== null)))]
  })
  return days
}
