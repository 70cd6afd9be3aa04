import { ref } from 'vue'

/**
 * How much of the window's foot the keyboard covers. Android makes the window smaller instead, and the
 * height stays 0.
 */
export const keyboardHeight = ref(0)

const viewport = globalThis.visualViewport
function measure() {
  const { height, offsetTop, scale } = viewport!
  // On an enlarged page the offset tells where the user looks, and Safari counts innerHeight in enlarged pixels.
  const covered = scale > 1 ? document.documentElement.clientHeight - height * scale : innerHeight - height - offsetTop
  keyboardHeight.value = Math.max(0, Math.round(covered))
}
viewport?.addEventListener('resize', measure)
viewport?.addEventListener('scroll', measure)
