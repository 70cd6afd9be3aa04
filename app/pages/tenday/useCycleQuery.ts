import { type Cycle, isCycleIndex, isYear } from '@model/books/tenday'
import { clock } from '@/shell/clock'
import { useScreen } from '@/use/useScreen'

/** The cycle that the screen's address names; what it leaves open is this year, and the first cycle. */
export function useCycleQuery(): Cycle {
  const { query } = useScreen()
  const [year, cycleIndex] = [Number(query.year), Number(query.cycle)]
  return { cycleIndex: isCycleIndex(cycleIndex) ? cycleIndex : 1, year: isYear(year) ? year : clock.now().getFullYear() }
}
