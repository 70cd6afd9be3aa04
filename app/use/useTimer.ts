import { type Run, paused, resumed, secondsOf } from '@model/run'
import { computed, ref, watch } from 'vue'
import { clock } from '@/shell/clock'
import { keptOnPhone } from './keptOnPhone'
import { useScreen } from './useScreen'

const instant = () => +clock.now()

/**
 * The wall clock in milliseconds, read each second while the screen is shown. With `secondsOf(run, now)` it serves
 * several timers at once, or one that isn't kept. Its seconds are counted from `origin`, so that a timer's first is whole.
 */
export function useNow(origin: () => number = () => 0) {
  const { onShow, onHide, onUnload, isOnTop } = useScreen()
  const now = ref(instant())
  let timer: ReturnType<typeof setTimeout> | undefined
  const stop = () => clearTimeout(timer)
  function tick() {
    stop()
    now.value = instant()
    timer = setTimeout(tick, 1000 - (Math.abs(now.value - origin()) % 1000))
  }
  watch(origin, () => isOnTop() && tick(), { immediate: true })
  onShow(tick)
  onHide(stop)
  onUnload(stop)
  return now
}

/**
 * A timer that runs on through a reload and a killed app, kept under its key for each account.
 *
 *   const timer = useTimer('peltoSleepTrackingData')      // timer.run, .seconds, .isRunning; a page for `Screen`
 *   await timer.start()
 *
 * To end it: `pause()` (after which `seconds` is exact) or `secondsNow()`, save the record, and only then `clear()`.
 * Each step answers whether it was kept. `useTimer<{ taskId: number }>(key)` keeps what `start` is given with the run.
 */
export function useTimer<More extends object = object>(key: string) {
  const {
    data: run,
    change,
    set: _,
    ...page
  } = keptOnPhone<(Run & More) | null>(key, null, {
    perAccount: true,
    passing: true,
    isSound: ({ startTime, pausedAt = 0, pausedMs = 0 }) => [startTime, pausedAt, pausedMs].every(Number.isFinite),
  })()
  const now = useNow(() => (run.value?.startTime ?? 0) + (run.value?.pausedMs ?? 0))
  const secondsAt = (at: number) => (run.value ? secondsOf(run.value, at) : 0)
  return {
    ...page,
    run,
    seconds: computed(() => secondsAt(now.value)),
    secondsNow: () => secondsAt(instant()),
    isRunning: computed(() => !!run.value && run.value.pausedAt === undefined),
    /** A run that stands already, begun by a first tap or in another tab, goes on. */
    start: (more?: More) => change((run) => run ?? ({ startTime: instant(), ...more } as Run & More)),
    pause: () => change((run) => (run ? paused(run, instant()) : undefined)),
    resume: () => change((run) => (run ? resumed(run, instant()) : undefined)),
  }
}
