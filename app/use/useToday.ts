import { addDays, readMoment } from '@model/day'
import { type Ref, hasInjectionContext, inject, onScopeDispose, ref, watch } from 'vue'
import { clock } from '@/shell/clock'
import { screenKey } from './useScreen'

/** Today, for what a screen shows: it changes at midnight, and when the screen is shown on a later day. */
export function useToday(): Ref<string> {
  const today = ref('')
  let timer: ReturnType<typeof setTimeout> | undefined

  function follow() {
    clearTimeout(timer)
    today.value = clock.today()
    // Timers stand still while the phone sleeps, so none is set for long.
    timer = setTimeout(follow, Math.min(60_000, +readMoment(addDays(today.value, 1)) - +clock.now()))
  }
  follow()

  const shows = hasInjectionContext() ? inject(screenKey, undefined)?.shows : undefined
  shows?.add(follow)
  onScopeDispose(() => {
    clearTimeout(timer)
    shows?.delete(follow)
  }, true)
  return today
}

/**
 * The day that a screen has chosen, today at first. Left on today, it goes along with it: at midnight, and when the screen
 * is shown on a later day. `useChosenDay(monthOf)` does the same for a month.
 */
export function useChosenDay(of = (day: string) => day): Ref<string> {
  const today = useToday()
  const day = ref(of(today.value))
  // At once: a screen that is shown again loads what this day has.
  watch(
    () => of(today.value),
    (now, before) => day.value === before && (day.value = now),
    { flush: 'sync' },
  )
  return day
}
