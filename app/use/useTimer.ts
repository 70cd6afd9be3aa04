import { type Run, paused, resumed, secondsOf } from '@model/run'
import { computed, ref, watch } from 'vue'
import { clock } from '@/shell/clock'
import { definePhoneStore } from './definePhoneStore'
import { askToRestore } from './useDraft'
import { useScreen } from './useScreen'

const instant = () => +clock.now()

/** After this time a run that a dropped app has left may be forgotten. So it is offered like a draft, and doesn't simply continue. */
const FORGOTTEN_MS = 3 * 3600_000
export const mayBeForgotten = ({ startTime }: Run) => instant() - startTime > FORGOTTEN_MS

/**
 * The current time in milliseconds, updated every second while the screen is shown. With `secondsOf(run, now)` it can serve
 * several timers at once, or one that isn't stored. The seconds are counted from `origin`, so that a timer's first second isn't
 * cut short.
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
 * A timer that keeps running through a reload or after the app was killed. Each account has its own, stored under the key.
 *
 *   const timer = useTimer('peltoSleepTrackingData')      // timer.run, .seconds, .isRunning; a page for `Screen`
 *   await timer.start()
 *
 * To end it: `pause()` (after which `seconds` is exact) or `secondsNow()`, save the record, and only then `clear()`. Each step
 * returns whether it was stored. `useTimer<{ taskId: number }>(key)` also stores what is passed to `start` or `add`. With
 * `endsWithScreen` it ends when the user leaves the screen, and after a dropped app the user may be asked if it continues.
 */
export function useTimer<More extends object = object>(key: string, { endsWithScreen = false } = {}) {
  const {
    data,
    change,
    set: _,
    ...page
  } = definePhoneStore<(Run & More) | null>(key, null, {
    perAccount: true,
    passing: true,
    isSound: ({ startTime, pausedAt = 0, pausedMs = 0 }) => [startTime, pausedAt, pausedMs].every(Number.isFinite),
  })()
  /** While the user is asked about the run, it isn't shown. It stays if the user leaves without an answer. */
  const isOffered = ref(false)
  const run = computed(() => (isOffered.value ? null : data.value))
  const isRunning = computed(() => !!run.value && run.value.pausedAt === undefined)
  if (endsWithScreen) {
    const { visit, onLeft } = useScreen()
    onLeft(() => run.value && void page.clear())
    watch(
      page.state,
      async () => {
        if (!isRunning.value || !mayBeForgotten(run.value!)) return
        isOffered.value = true
        const isWanted = await askToRestore(visit)
        if (isWanted === false) await page.clear()
        isOffered.value = isWanted === undefined
      },
      { immediate: true, flush: 'sync' },
    )
  }
  const now = useNow(() => (run.value?.startTime ?? 0) + (run.value?.pausedMs ?? 0))
  const secondsAt = (at: number) => (run.value ? secondsOf(run.value, at) : 0)
  return {
    ...page,
    run,
    seconds: computed(() => secondsAt(now.value)),
    secondsNow: () => secondsAt(instant()),
    isRunning,
    /** If a run already exists, from an earlier tap or from another tab, it continues. */
    start: (more?: More) => change((run) => run ?? ({ startTime: instant(), ...more } as Run & More)),
    add: (more: Partial<More>) => change((run) => (run ? { ...run, ...more } : undefined)),
    pause: () => change((run) => (run ? paused(run, instant()) : undefined)),
    resume: () => change((run) => (run ? resumed(run, instant()) : undefined)),
  }
}
