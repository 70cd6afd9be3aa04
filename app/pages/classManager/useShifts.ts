import { ownShifts } from '@model/books/classManager'
import type { Period } from '@model/period'
import { computed } from 'vue'
import type { User } from '@/shell/storage'
import { usePeriod } from '@/use/usePeriod'
import { usePeriodPage } from '@/use/usePeriodPage'
import { useUserPage } from '@/use/useUserPage'
import { $api } from '@/utils/api'

/** The account's shifts, loaded each time the screen is shown. `all` includes the rest shift, and `own` doesn't. */
export function useShifts() {
  const page = useUserPage(({ id }) => $api.listWorkShift({ userId: id }), 0)
  return { ...page, all: computed(() => page.data.value ?? []), own: computed(() => ownShifts(page.data.value)) }
}

/** The shifts of a month or year, counted for both statistics. */
export function useShiftCount() {
  const period = usePeriod(2)
  const load = ({ id }: User, { queryType, day }: Period) =>
    $api.listWorkDayCount({ userId: id, queryType, queryTime: `${day.slice(0, 7)}-01` })
  return { period, shifts: useShifts().all, page: usePeriodPage(period, load, 0) }
}
