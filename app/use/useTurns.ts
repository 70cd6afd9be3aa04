import { reactive } from 'vue'

/** Within this time a second tap counts as part of a double tap. */
const DOUBLE_TAP_MS = 300
export const afterDoubleTap = () => new Promise((done) => setTimeout(done, DOUBLE_TAP_MS))

/** Returns a function that tells whether a tap is the second half of a double tap. */
export function doubleTaps<Key>() {
  const justTapped = new Set<Key>()
  return (key: Key) => {
    if (justTapped.has(key)) return true
    justTapped.add(key)
    void afterDoubleTap().then(() => justTapped.delete(key))
    return false
  }
}

/**
 * For taps that write at once. Ticks, which also show at once, use `useOptimistic` instead. Each record has its own turn.
 *
 *   const { inTurn, isBusy } = useTurns<number>()
 *   const remove = (task: Task) => inTurn(task.id, async () => …)
 *
 * `inTurn` ignores a second tap while the first is still being written. It also ignores the second half of a double tap that
 * comes after the reply. A write that returns `false` has written nothing, and can be repeated at once. Sheets that close after a
 * save use it, too, so that a second tap while they close saves nothing.
 *
 * With `inLine` every tap counts, for example to add one more of something. Each waits for the one before.
 */
export function useTurns<Key>() {
  const busy = reactive(new Set()) as Set<Key>
  const lines = new Map<Key, Promise<unknown>>()

  return {
    isBusy: (key: Key) => busy.has(key),
    inLine<T>(key: Key, write: () => Promise<T>): Promise<T> {
      const turn = (lines.get(key) ?? Promise.resolve()).then(write)
      lines.set(
        key,
        turn.catch(() => {}),
      )
      return turn
    },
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
