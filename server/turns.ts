import { setImmediate as nextRound } from 'node:timers/promises'
import { begun, letOthers } from './others'

let last = Promise.resolve()

/**
 * Long work is done a little at a time, and waits for its next turn in between. Only one piece of work runs at a time, and all
 * other requests are served before the next one.
 */
export const nextTurn = () =>
  new Promise<void>((begin) => {
    last = last.then(async () => {
      await nextRound()
      const start = performance.now()
      await begun(begin)
      await letOthers(performance.now() - start)
    })
  })

const TURN_MS = 20

/**
 * For work that may take long. Wait for what this function returns before each step. It only returns a promise once the work has
 * used up its time, so short requests never have to queue behind the long ones of others.
 */
export function takingTurns() {
  let end = performance.now() + TURN_MS
  return () => (performance.now() < end ? undefined : nextTurn().then(() => void (end = performance.now() + TURN_MS)))
}

/** The results for all items. There may be very many, and each may take long. */
export async function inTurns<T, R>(items: Iterable<T>, work: (item: T) => R | Promise<R>): Promise<R[]> {
  const turn = takingTurns()
  const results: R[] = []
  for (const item of items) {
    await turn()
    results.push(await work(item))
  }
  return results
}
