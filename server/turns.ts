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

/**
 * For work that may take long: what this answers is awaited before each of its parts. It is a promise only once the work
 * itself has had its time, so a short request never queues behind the long ones of others.
 */
export function takingTurns() {
  let end = performance.now() + TURN_MS
  return () => (performance.now() < end ? undefined : nextTurn().then(() => void (end = performance.now() + TURN_MS)))
}

/** The results for all items, however many there are and however long each takes. */
export async function inTurns<T, R>(items: Iterable<T>, work: (item: T) => R | Promise<R>): Promise<R[]> {
  const turn = takingTurns()
  const results: R[] = []
  for (const item of items) {
    await turn()
    results.push(await work(item))
  }
  return results
}
