import { type PeriodType, periodAround } from '@model/period'
import { onBeforeUnmount, shallowRef, watch } from 'vue'
import { events } from '@/shell/events'
import { useToday } from './useToday'

/**
 * The day (0), week (1), month (2) or year (3) that a screen shows. It starts with the current one. If the user doesn't change
 * it, it moves on at midnight:
 *
 *   const period = usePeriod(1)
 *   const page = usePeriodPage(period, (_, { queryType, day }) => $api.appCountThing({ queryType, queryTime: day }))
 *   <PeriodBar v-model="period" :types="[1, 2]" />
 *
 * With `list`, which is the screen's `visit`, it goes to what a form that was opened with this `list` has saved.
 */
export function usePeriod(queryType: PeriodType, list?: string) {
  const today = useToday()
  const period = shallowRef(periodAround(queryType, today.value))
  watch(today, (now, before) => {
    if (period.value.day === before) period.value = periodAround(period.value.queryType, now)
  })
  const follow = (saved: { list?: string; day: string }) => {
    const { from, to, queryType } = period.value
    if (saved.list === list && (saved.day < from || saved.day > to)) period.value = periodAround(queryType, saved.day)
  }
  if (list) onBeforeUnmount(events.on('daySaved', follow))
  return period
}
