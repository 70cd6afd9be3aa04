import { addDays, readMoment } from '@model/day'
import { type Ref, hasInjectionContext, inject, onScopeDispose, ref, watch } from 'vue'
import { clock } from '@/shell/clock'
import { screenKey } from './useScreen'

/** The current day for what a screen shows. It changes at midnight, and when the screen is shown on a later day. */
export function useToday(): Ref<string> {
  const today = ref('')
  let timer: ReturnType<typeof setTimeout> | undefined

  function follow() {
    clearTimeout(timer)
    today.value = clock.today()
    // Timers stop while the phone sleeps, so none is set for more than a minute.
    timer = setTimeout(follow, Math.min(60_000, +readMoment(addDays(today.value, 1)) - +clock.now()))
  }
  follow()

  const shows = hasInjectionContext() ? inject(screenKey, undefined)?.shows : undefined
  shows?.add(follow)
  // A covered screen has the new day before the form above it can save.
  document.addEventListener('visibilitychange', follow)
  onScopeDispose(() => {
    clearTimeout(timer)
    shows?.delete(follow)
    document.removeEventListener('visibilitychange', follow)
  }, true)
  return today
}

/**
 * The day that the user has chosen on a screen, at first today. If it is left on today, it changes to the new day at midnight, or
 * when the screen is shown on a later day. `useChosenDay(monthOf)` does the same for a month.
 */
export function useChosenDay(of = (day: string) => day): Ref<string> {
  const today = useToday()
  const day = ref(of(today.value))
  // This runs synchronously, because a screen that is shown again loads the records of this day.
  watch(
    () => of(today.value),
    (now, before) => day.value === before && (day.value = now),
    { flush: 'sync' },
  )
  return day
}
