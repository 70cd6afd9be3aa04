import { letOthers } from './others'

let last = Promise.resolve()
let begun = 0

/**
 * Long work is done a little at a time, and waits for its next turn in between. Only one has it, whoever asks: all
 * other requests are answered before the next.
 */
export const nextTurn = () =>
  (last = last.then(async () => {
    await letOthers(begun)
    begun = performance.now()
  }))

const TURN_MS = 20
let end: number | undefined

/** Whether the work that began when the others were last heard has had its time. */
export function isTurnOver(): boolean {
  if (end === undefined) {
    end = performance.now() + TURN_MS
    setImmediate(() => (end = undefined))
  }
  return performance.now() > end
}

/** The results for all items, however many there are and however long each takes. */
export async function inTurns<T, R>(items: Iterable<T>, work: (item: T) => R | Promise<R>): Promise<R[]> {
  const results: R[] = []
  for (const item of items) {
    if (isTurnOver()) await nextTurn()
    results.push(await work(item))
  }
  return results
}
