import { useScreen } from '@/use/useScreen'

const LOOKED_AT_MS = 1500
const RESTED_MS = 5000

/**
 * For lists from which the user can begin a text. The editor's library is large, so it is loaded while the user looks at the
 * list. The `screens` are small, and are loaded at the first touch or after a while. So a text can be begun even if the
 * connection is lost in the meantime.
 */
export function fetchEditorAhead(...screens: (() => Promise<unknown>)[]) {
  // If this fails, the file is requested again when it is needed, and the user is told then.
  const fetch = (load: () => Promise<unknown>) => load().catch(() => {})
  const fetchScreens = () => screens.forEach(fetch)
  const timers = [setTimeout(fetch, LOOKED_AT_MS, () => import('./RichText.vue')), setTimeout(fetchScreens, RESTED_MS)]
  addEventListener('pointerdown', fetchScreens, { once: true, capture: true })
  useScreen().onUnload(() => {
    timers.forEach(clearTimeout)
    removeEventListener('pointerdown', fetchScreens, true)
  })
}
