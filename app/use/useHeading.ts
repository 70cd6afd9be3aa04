import { type Ref, onMounted, onUpdated } from 'vue'
import { HOME } from '@/pages'
import { useScreen } from './useScreen'

const APP = document.title
const HEADING = 'h1, [role=tablist]'
/** What was covered takes no focus before it is drawn again. */
const DRAWN_MS = 50
const TEXT = 'input, textarea, [contenteditable=true]'
const SCROLL_KEYS = ['PageDown', 'PageUp', 'ArrowDown', 'ArrowUp', 'Home', 'End', ' ']

/**
 * Whoever can't see that another screen has opened hears it: the focus goes to its heading, and on the way back to where
 * it was. The window is named after the screen, too.
 */
export function useHeading(frame: Readonly<Ref<HTMLElement | null>>) {
  const { path, onShow, onHide, isOnTop } = useScreen()
  /** Some screens have a switch in its place. */
  const heading = () => frame.value?.querySelector<HTMLElement>(HEADING)

  function nameWindow() {
    if (!isOnTop()) return
    const name = heading()?.getAttribute('aria-label') ?? heading()?.textContent?.trim()
    document.title = name && path !== HOME ? `${name} · ${APP}` : APP
  }
  /** It has the focus already, or a dialog above it or the tab that was pressed has. */
  function isFocused() {
    const { activeElement } = document
    if (!activeElement || activeElement === document.body || activeElement.closest('[inert]')) return false
    return !!frame.value?.contains(activeElement) || !activeElement.closest('.screen')
  }
  /** The heading stands above what scrolls. The browser scrolls whatever has the focus once the key has been heard. */
  function scrollPage({ key, target }: KeyboardEvent) {
    const page = frame.value?.querySelector<HTMLElement>('main:not([inert] *)')
    if (target !== heading() || !SCROLL_KEYS.includes(key) || !page) return
    page.tabIndex = -1
    page.focus({ preventScroll: true })
  }
  onMounted(() => frame.value?.addEventListener('keydown', scrollPage))

  let last: HTMLElement | undefined
  let focused: HTMLElement | null | undefined
  function takeFocus() {
    if (!isOnTop() || isFocused()) return
    // Back in a text, the keyboard would come up.
    focused = last?.isConnected && !last.matches(TEXT) ? last : heading()
    if (focused?.matches(HEADING)) focused.tabIndex = -1
    focused?.focus({ preventScroll: true })
  }
  onMounted(nameWindow)
  onUpdated(() => {
    nameWindow()
    // With the records some screens get another heading.
    if (focused && !focused.isConnected) takeFocus()
  })

  let isLeft = true
  onHide(() => {
    // Somebody who looks at another app comes back to the same place by himself.
    if (document.hidden) return
    isLeft = true
    const { activeElement } = document
    last = activeElement instanceof HTMLElement && frame.value?.contains(activeElement) ? activeElement : undefined
  })
  onShow(() => {
    nameWindow()
    if (isLeft) setTimeout(takeFocus, DRAWN_MS)
    isLeft = false
  })
}
