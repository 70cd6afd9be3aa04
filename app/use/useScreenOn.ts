import { ref, watchEffect } from 'vue'
import { useScreen } from './useScreen'

/** Keeps the phone's display on while this screen is shown and `wanted` returns true: `useScreenOn(() => running.value)`. */
export function useScreenOn(wanted: () => boolean) {
  const { isOnTop, onShow, onHide } = useScreen()
  const isShown = ref(isOnTop())
  onShow(() => (isShown.value = true))
  onHide(() => (isShown.value = false))

  watchEffect((onCleanup) => {
    if (!isShown.value || !wanted()) return
    // The request fails when the battery is low, and doesn't exist without https. The display then turns off as usual.
    const lock = navigator.wakeLock?.request('screen').catch(() => undefined)
    onCleanup(() => void lock?.then((held) => held?.release()))
  })
}
