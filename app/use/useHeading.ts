import { type Ref, onMounted, onUpdated } from 'vue'
import { HOME } from '@/pages'
import { useScreen } from './useScreen'

const APP = document.title
const HEADING = 'h1, [role=tablist]'
/** A screen that was covered can't take the focus before it is drawn again. */
const DRAWN_MS = 50
const TEXT = 'input, textarea, [contenteditable=true]'
const SCROLL_KEYS = ['PageDown', 'PageUp', 'ArrowDown', 'ArrowUp', 'Home', 'End', ' ']

/**
 * Tells screen-reader users that another screen has opened: the focus moves to its heading, and on the way back to where it was.
 * The window is named after the screen, too.
 */
export function useHeading(frame: Readonly<Ref<HTMLElement | null>>) {
  const { path, onShow, onHide, isOnTop } = useScreen()
  /** Some screens have a switch instead of a heading. */
  const heading = () => frame.value?.querySelector<HTMLElement>(HEADING)

  function nameWindow() {
    if (!isOnTop()) return
    const name = heading()?.getAttribute('aria-label') ?? heading()?.textContent?.trim()
    document.title = name && path !== HOME ? `${name} · ${APP}` : APP
  }
  /** Whether the focus is already on this screen, on a dialog above it or on the tab that was pressed. */
  function isFocused() {
    const { activeElement } = document
    if (!activeElement || activeElement === document.body || activeElement.closest('[inert]')) return false
    return !!frame.value?.contains(activeElement) || !activeElement.closest('.screen')
  }
  /** The heading is outside the part that scrolls. A scroll key there moves the focus to the page, which the browser then scrolls. */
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
    // Focusing a text field would open the keyboard.
    focused = last?.isConnected && !last.matches(TEXT) ? last : heading()
    if (focused?.matches(HEADING)) focused.tabIndex = -1
    focused?.focus({ preventScroll: true })
    // A busy phone needs longer to draw it.
    if (frame.value && getComputedStyle(frame.value).visibility === 'hidden') setTimeout(takeFocus, DRAWN_MS)
  }
  onMounted(nameWindow)
  onUpdated(() => {
    nameWindow()
    // Some screens get another heading once their records are loaded.
    if (focused && !focused.isConnected) takeFocus()
  })

  let isLeft = true
  onHide(() => {
    // When the user comes back from another app, the browser restores the focus itself.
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
