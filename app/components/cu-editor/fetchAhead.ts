import { useScreen } from '@/use/useScreen'

const LOOKED_AT_MS = 1500
const RESTED_MS = 5000

/**
 * For a list from which a text is written. The editor's library is large, and is fetched while the user looks at
 * the list; what `screens` import is small, and comes when a finger first comes down, or after a rest: a text can
 * be begun also when the connection has gone since.
 */
export function fetchEditorAhead(...screens: (() => Promise<unknown>)[]) {
  // Whoever needs the file asks for it again, and tells of a failure.
  const fetch = (load: () => Promise<unknown>) => load().catch(() => {})
  const fetchScreens = () => screens.forEach(fetch)
  const timers = [setTimeout(fetch, LOOKED_AT_MS, () => import('./RichText.vue')), setTimeout(fetchScreens, RESTED_MS)]
  addEventListener('pointerdown', fetchScreens, { once: true, capture: true })
  useScreen().onUnload(() => {
    timers.forEach(clearTimeout)
    removeEventListener('pointerdown', fetchScreens, true)
  })
}
