import { ref } from 'vue'

/**
 * How much of the window's foot the keyboard covers. Android makes the window smaller instead, and the
 * height stays 0.
 */
export const keyboardHeight = ref(0)

const viewport = window.visualViewport
function measure() {
  const { height, offsetTop, scale } = viewport!
  // Enlarged by two fingers the viewport is smaller, too.
  keyboardHeight.value = scale > 1 ? 0 : Math.max(0, Math.round(innerHeight - height - offsetTop))
}
viewport?.addEventListener('resize', measure)
viewport?.addEventListener('scroll', measure)
