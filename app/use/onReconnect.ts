import { onBeforeUnmount } from 'vue'

/** Whenever the phone has a connection again, as long as the component stands. */
export function onReconnect(hook: () => void) {
  addEventListener('online', hook)
  onBeforeUnmount(() => removeEventListener('online', hook))
}
