import { type PeriodType, periodAround } from '@model/period'
import { shallowRef, watch } from 'vue'
import { useToday } from './useToday'

/**
 * The day (0), week (1), month (2) or year (3) that a screen shows. It starts with the current one. If the user doesn't change
 * it, it moves on at midnight:
 *
 *   const period = usePeriod(1)
 *   const page = usePeriodPage(period, (_, { queryType, day }) => $api.appCountThing({ queryType, queryTime: day }))
 *   <PeriodBar v-model="period" :types="[1, 2]" />
 */
export function usePeriod(queryType: PeriodType) {
  const today = useToday()
  const period = shallowRef(periodAround(queryType, today.value))
  watch(today, (now, before) => {
    if (period.value.day === before) period.value = periodAround(period.value.queryType, now)
  })
  return period
}
