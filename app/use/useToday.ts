import { addDays, readMoment } from '@model/day'
import { type Ref, hasInjectionContext, inject, onScopeDispose, ref } from 'vue'
import { clock } from '@/shell/clock'
import { screenKey, useScreen } from './useScreen'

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
 * The day that a screen has chosen, today at first. Left on today, it is on today again when it is shown on a later day.
 * `useChosenDay(monthOf)` does the same for a month.
 */
export function useChosenDay(of = (day: string) => day): Ref<string> {
  const now = () => of(clock.today())
  let today = now()
  const day = ref(today)
  const { onShow, onHide } = useScreen()
  onShow(() => {
    if (day.value === today) day.value = now()
    today = now()
  })
  // A day that was chosen after midnight was today as well.
  onHide(() => day.value === now() && (today = day.value))
  return day
}
