import { AsyncLocalStorage } from 'node:async_hooks'
import { setImmediate as nextRound } from 'node:timers/promises'
import { begun, letOthers } from './others'
import type { Holder } from './queues'

/** Whoever the current work is for. Undefined for the server's own work. */
const holder = new AsyncLocalStorage<Holder>()

/** Everything that `work` starts belongs to this account or address, and so do the turns that it takes. */
export const workFor = (whom: Holder, work: () => void) => holder.run(whom, work)

/**
 * After each piece of work, its holder waits this many times as long as it took: first for short requests, then also for the long
 * work of other holders.
 */
const FOR_SHORT = 2
const FOR_LONG = 6

/** The last piece of long work, and for each holder the end of their last turn. */
let last = Promise.resolve(0)
const lastTurns = new Map<Holder | undefined, Promise<void>>()

/** Lets a piece of work run, and then short requests. Returns how long the work took. */
async function run(begin: () => void): Promise<number> {
  await nextRound()
  const start = performance.now()
  await begun(begin)
  const took = performance.now() - start
  await letOthers(took, FOR_SHORT)
  return took
}

/**
 * Long work is done a little at a time, and waits for its next turn in between. Only one piece of work runs at a time, and other
 * requests are served before the next one. Accounts take turns, so somebody with a lot of work mostly delays their own.
 */
export const nextTurn = () =>
  new Promise<void>((begin) => {
    const whom = holder.getStore()
    const turn = (lastTurns.get(whom) ?? Promise.resolve()).then(async () => {
      last = last.then(() => run(begin))
      await letOthers(await last, FOR_LONG)
      if (lastTurns.get(whom) === turn) lastTurns.delete(whom)
    })
    lastTurns.set(whom, turn)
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
