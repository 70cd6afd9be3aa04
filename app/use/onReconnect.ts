import { onBeforeUnmount } from 'vue'
import { whenReconnected } from '@/shell/connection'

/** Whenever the server can be reached again, as long as the component stands. */
export const onReconnect = (hook: () => void) => onBeforeUnmount(whenReconnected(hook))
