import { ref, watchEffect } from 'vue'
import { useScreen } from './useScreen'

/** Keeps the phone from going dark while this screen is shown and `wanted` holds: `useScreenOn(() => running.value)`. */
export function useScreenOn(wanted: () => boolean) {
  const { isOnTop, onShow, onHide } = useScreen()
  const isShown = ref(isOnTop())
  onShow(() => (isShown.value = true))
  onHide(() => (isShown.value = false))

  watchEffect((onCleanup) => {
    if (!isShown.value || !wanted()) return
    // Refused on a low battery, and missing without https: the screen then goes dark as usual.
    const lock = navigator.wakeLock?.request('screen').catch(() => undefined)
    onCleanup(() => void lock?.then((held) => held?.release()))
  })
}
