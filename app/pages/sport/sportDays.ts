import { type ShownLog, logOf } from '@model/books/sport/logs'
import { type PlanItem, plansOn } from '@model/books/sport/plans'
import { computed } from 'vue'
import { router } from '@/shell/router'
import { useMonthRecords } from '@/use/useMonthRecords'
import { useUserPage } from '@/use/useUserPage'
import { $api } from '@/utils/api'

export const openCheckin = (values: { id?: number; planDetailId?: number; sportId?: number; date?: string } = {}) =>
  router.open('/pages/sport/sportCheckin', values)

/** Opens the item's check-in for that day, or a new one. */
export function checkInItem(item: PlanItem, date: string, logs: readonly ShownLog[]) {
  const log = logOf(item, logs)
  return openCheckin(log ? { id: log.id } : { planDetailId: item.id, sportId: item.sportId, date })
}

/** What both calendars show: all plans, and the check-ins of the chosen month. */
export function useSportMonth() {
  const page = useUserPage(() => $api.listSportPlanAll(), 0)
  const month = useMonthRecords((queryMonth) => $api.listSportLog({ queryMonth }))
  const plans = computed(() => page.data.value ?? [])
  return {
    page,
    month,
    plans,
    day: month.day,
    plansOn: (date: string) => plansOn(plans.value, date),
    logsOn: (date: string) => month.days.value.get(date) ?? [],
  }
}
