import { inject, watchEffect } from 'vue'
import { addHolder } from '@/shell/backKey'
import { screenKey } from './useScreen'

/** The back key calls `close` in place of going back, while the component lives, `isHeld` says so and its screen is on top. */
export function useBackKey(close: () => void, isHeld = () => true) {
  const screen = inject(screenKey, undefined)?.key
  watchEffect((onCleanup) => {
    if (isHeld()) onCleanup(addHolder({ close, screen }))
  })
}
