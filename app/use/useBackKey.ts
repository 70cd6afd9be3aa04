import { inject, onBeforeUnmount } from 'vue'
import { addHolder } from '@/shell/backKey'
import { screenKey } from './useScreen'

/**
 * The back key calls `close` instead of going back, as long as the component is mounted, `isHeld` returns true and its screen is
 * on top.
 */
export const useBackKey = (close: () => void, isHeld = () => true) =>
  onBeforeUnmount(addHolder({ close, isHeld, screen: inject(screenKey, undefined)?.key }))
