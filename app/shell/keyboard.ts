import { ref } from 'vue'

/** How much of the window the keyboard covers. On Android the window becomes smaller instead, and this stays 0. */
export const keyboardHeight = ref(0)

const viewport = globalThis.visualViewport
function measure() {
  const { height, offsetTop, scale } = viewport!
  // If the page is zoomed in, the offset tells where the user looks, and Safari counts innerHeight in zoomed pixels.
  const covered = scale > 1 ? document.documentElement.clientHeight - height * scale : innerHeight - height - offsetTop
  keyboardHeight.value = Math.max(0, Math.round(covered))
}
viewport?.addEventListener('resize', measure)
viewport?.addEventListener('scroll', measure)
