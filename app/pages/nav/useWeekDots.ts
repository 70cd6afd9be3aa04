import { type Ref, ref, watch } from 'vue'
import { latestOnly } from '@/use/latestOnly'
import { useLoad } from '@/use/useLoad'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'

/**
 * The days of the week that have a schedule, loaded again whenever the list of a day has changed. Schedules that happen every day
 * are left out.
 */
export function useWeekDots(monday: () => string, list: Ref<unknown>) {
  const days = ref<string[]>([])
  const latest = latestOnly()
  const { begin } = useLoad(() => load())
  async function load() {
    if (!list.value) return
    const first = monday()
    const arrived = begin()
    const reply = await latest($api.appScheduleCount({ type: 0, queryType: 1, queryTime: first, queryYear: first.slice(0, 4) }))
    if (!reply || !isDone(reply)) return
    arrived()
    const planned = reply.data.map(({ countMap }) => Object.keys(countMap).filter((day) => countMap[day] !== null))
    days.value = [...new Set(planned.filter((days) => days.length < 7).flat())]
  }
  watch([monday, list], load)
  return days
}
