import { onBeforeUnmount } from 'vue'
import { events } from '@/shell/events'
import { writesSoFar } from '@/utils/api'
import { onReconnect } from './onReconnect'
import { useScreen } from './useScreen'

interface Load {
  /** Whether the server was asked and hasn't answered yet, or couldn't be reached. */
  isBehind: boolean
  visit: string
}
const loads = new Set<Load>()

/**
 * Keeps what a screen has loaded up to date. `load` runs again when the server can be reached after a failure, and when nobody
 * knows whether a write was done. A covered screen loads when it is shown.
 *
 *   const { begin } = useLoad(load)
 *   async function load() {
 *     const arrived = begin()
 *     const reply = await $api.listWork()
 *     if (isDone(reply)) arrived()
 *   }
 */
export function useLoad(load: () => unknown) {
  const { isOnTop, visit } = useScreen()
  const own: Load = { isBehind: false, visit }
  loads.add(own)
  onReconnect(() => own.isBehind && isOnTop() && void load())
  onBeforeUnmount(events.on('outOfDate', () => isOnTop() && void load()))
  onBeforeUnmount(() => loads.delete(own))

  function begin() {
    own.isBehind = true
    const writes = writesSoFar()
    return function arrived() {
      own.isBehind = false
      const isAll = ![...loads].some((load) => load.isBehind && load.visit === visit)
      if (isAll) events.emit('upToDate', { writes, visit })
    }
  }
  return { begin, isBehind: () => own.isBehind }
}
