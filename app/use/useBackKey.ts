import { inject, onBeforeUnmount } from 'vue'
import { addHolder } from '@/shell/backKey'
import { screenKey } from './useScreen'

/** The back key calls `close` in place of going back, while the component lives, `isHeld` says so and its screen is on top. */
export const useBackKey = (close: () => void, isHeld = () => true) =>
  onBeforeUnmount(addHolder({ close, isHeld, screen: inject(screenKey, undefined)?.key }))
