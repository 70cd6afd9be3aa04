import { reactive } from 'vue'

/** The time within which a second tap belongs to the first. */
const DOUBLE_TAP_MS = 300
export const afterDoubleTap = () => new Promise((done) => setTimeout(done, DOUBLE_TAP_MS))

/**
 * For ticks that write at once: one write at a time for each record. The second half of a double tap is passed
 * over also when it comes after the reply, where it would undo the first; a write that answers `false`
 * has written nothing, and may be tried again at once. A sheet that is asked as a question saves so, too: a second tap, while
 * it closes, saves nothing.
 *
 *   const { inTurn, isBusy } = useTurns<number>()
 *   const tick = (task: Task) => inTurn(task.id, async () => …)
 */
export function useTurns<Key>() {
  const busy = reactive(new Set()) as Set<Key>

  return {
    isBusy: (key: Key) => busy.has(key),
    async inTurn(key: Key, write: () => Promise<unknown>) {
      if (busy.has(key)) return
      busy.add(key)
      const isOver = afterDoubleTap()
      try {
        if ((await write()) !== false) await isOver
      } finally {
        busy.delete(key)
      }
    },
  }
}
