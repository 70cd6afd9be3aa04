import { setImmediate } from 'node:timers/promises'

let last = Promise.resolve()

/**
 * Long work is done a little at a time, and waits for its next turn in between. Only one has it, whoever asks: all
 * other requests are answered before the next.
 */
export const nextTurn = () => (last = last.then(() => setImmediate()))

const TURN_MS = 20

/** A turn of usual length. Answers whether it is over. */
export function beginTurn(): () => boolean {
  const end = performance.now() + TURN_MS
  return () => performance.now() > end
}

/** The results for all items, however many there are and however long each takes. */
export async function inTurns<T, R>(items: Iterable<T>, work: (item: T) => R): Promise<R[]> {
  const results: R[] = []
  let isOver = beginTurn()
  for (const item of items) {
    if (isOver()) {
      await nextTurn()
      isOver = beginTurn()
    }
    results.push(work(item))
  }
  return results
}
