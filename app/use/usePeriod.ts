import { type PeriodType, periodAround } from '@model/period'
import { shallowRef } from 'vue'
import { clock } from '@/shell/clock'

/**
 * The day (0), week (1), month (2) or year (3) that a screen shows, at first today's:
 *
 *   const period = usePeriod(1)
 *   const page = usePeriodPage(period, (_, { queryType, day }) => $api.appCountThing({ queryType, queryTime: day }))
 *   <PeriodBar v-model="period" :types="[1, 2]" />
 */
export const usePeriod = (queryType: PeriodType, day = clock.today()) => shallowRef(periodAround(queryType, day))
