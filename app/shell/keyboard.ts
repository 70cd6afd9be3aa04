import { ref } from 'vue'

/**
 * How much of the window's foot the keyboard covers. Android makes the window smaller instead, and the
 * height stays 0.
 */
export const keyboardHeight = ref(0)

const viewport = window.visualViewport
const measure = () => (keyboardHeight.value = Math.max(0, Math.round(innerHeight - viewport!.height - viewport!.offsetTop)))
viewport?.addEventListener('resize', measure)
viewport?.addEventListener('scroll', measure)
