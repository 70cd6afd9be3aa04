import { onBeforeUnmount } from 'vue'
import { whenReconnected } from '@/shell/connection'

/** Calls the hook whenever the server can be reached again, until the component is unmounted. */
export const onReconnect = (hook: () => void) => onBeforeUnmount(whenReconnected(hook))
