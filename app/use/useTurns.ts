import { reactive } from 'vue'

/** The time within which a second tap belongs to the first. */
const DOUBLE_TAP_MS = 300
export const afterDoubleTap = () => new Promise((done) => setTimeout(done, DOUBLE_TAP_MS))

/** Tells of each tap whether it is the second half of a double tap. */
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
 * For taps that write at once, but for ticks that show at once: those have `useWishes`. Each record has its own turn.
 *
 *   const { inTurn, isBusy } = useTurns<number>()
 *   const remove = (task: Task) => inTurn(task.id, async () => …)
 *
 * `inTurn` passes over a second tap while the first is under way, and the second half of a double tap also when it comes after
 * the reply. A write that returns `false` has written nothing, and may be tried again at once. A sheet that is asked as a
 * question saves so, too: a second tap, while it closes, saves nothing.
 *
 * With `inLine` each tap counts, such as one more of something, and waits for the one before.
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
