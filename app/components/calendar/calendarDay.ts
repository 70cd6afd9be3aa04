import { addMonths, monthOf } from '@model/day'
import type { DayCell } from '@model/monthGrid'
import { type Ref, computed } from 'vue'
import { clock } from '@/shell/clock'
import { useToday } from '@/use/useToday'

interface Tell {
  /** Another day was chosen in the calendar. */
  change: (day: string) => void
  /** Another month was reached. This comes after the `change` to its day. */
  monthChange: (day: string) => void
  /** A day of the month was tapped, even if it was already chosen. */
  tap: (day: string) => void
}

/** How a month calendar moves. It only stores the chosen day, and always shows the month of that day. */
export function calendarDay(chosen: Ref<string>, tell: Tell, { firstDay }: { firstDay?: () => boolean } = {}) {
  const today = useToday()
  const active = computed(() => chosen.value || today.value)
  const month = computed(() => monthOf(active.value))

  function choose(day: string) {
    if (day === active.value) return
    chosen.value = day
    tell.change(day)
  }
  function tap({ date, type }: DayCell) {
    if (type !== 'day') return
    choose(date)
    tell.tap(date)
  }
  /** Moves to another month. Today is chosen if it is in that month, and the 1st otherwise. */
  function turn(step: number) {
    today.value = clock.today()
    const next = addMonths(month.value, step)
    const day = next === monthOf(today.value) && !firstDay?.() ? today.value : `${next}-01`
    choose(day)
    tell.monthChange(day)
  }
  return { today, active, month, tap, turn }
}
