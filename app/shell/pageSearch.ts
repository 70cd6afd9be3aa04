import { ref } from 'vue'

/**
 * Whether the user may be searching the page with the browser's own search. Browsers don't report this. But the search field
 * takes the focus while the page stays visible.
 */
export const maySearch = ref(false)

function follow({ type }: Event) {
  maySearch.value = type === 'blur'
  document.documentElement.classList.toggle('searched', maySearch.value)
}
for (const name of ['blur', 'focus', 'visibilitychange']) addEventListener(name, follow)
