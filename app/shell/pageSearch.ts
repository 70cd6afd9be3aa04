import { ref } from 'vue'

/**
 * Whether the browser may be searching the page. It tells no page so. But its search field, opened by a key or from a phone's
 * menu, takes the focus, and the page stays in sight.
 */
export const maySearch = ref(false)

function follow({ type }: Event) {
  maySearch.value = type === 'blur'
  document.documentElement.classList.toggle('searched', maySearch.value)
}
for (const name of ['blur', 'focus', 'visibilitychange']) addEventListener(name, follow)
