import { type Cycle, isCycleIndex, isYear } from '@model/books/tenday'
import { clock } from '@/shell/clock'
import { useScreen } from '@/use/useScreen'

/** The cycle in the screen's address. By default it is the first cycle of this year. */
export function useCycleQuery(): Cycle {
  const { query } = useScreen()
  const [year, cycleIndex] = [Number(query.year), Number(query.cycle)]
  return { cycleIndex: isCycleIndex(cycleIndex) ? cycleIndex : 1, year: isYear(year) ? year : clock.now().getFullYear() }
}
