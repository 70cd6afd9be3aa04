import { performance } from 'node:perf_hooks'
import { setImmediate as nextRound, setTimeout as sleep } from 'node:timers/promises'
import type { Holder } from './queues'

/** In milliseconds: the shortest delay that others notice, and the longest time to wait for them. */
const LONG = 5
const MOST = 500

/** How many events Node's loop has handled so far, such as a new connection, a part of a request or a file that was read. */
const events = () => performance.nodeTiming.uvMetricsInfo.events

/**
 * Returns when nobody else is waiting, or when the others have had this many `times` as long as the work took. After long work, one
 * round of Node's event loop isn't enough for them, because each round only accepts one new connection.
 */
export async function letOthers(took: number, times = 8) {
  const end = performance.now() + Math.min(took * times, MOST)
  let before: number
  do {
    before = events()
    if (took >= LONG) await sleep(1)
    // After long work the time is up at once, and Node hasn't looked for events yet.
    await nextRound()
  } while (events() > before && performance.now() < end)
}

/** Calls `begin`, which lets waiting work start. Returns once everything that can be done immediately is done. */
export async function begun(begin: () => void) {
  begin()
  await new Promise<void>((done) => process.nextTick(done))
}

/**
 * Each holder's work starts in the order in which it came, for `atATime` milliseconds at a time. Then it's the turn of others. So
 * a holder who sends a lot only delays their own work.
 */
export function fairTurns(atATime: number) {
  const all = new Map<Holder, (() => void)[]>()

  async function serve(holder: Holder, waiting: (() => void)[]) {
    while (waiting.length) {
      const start = performance.now()
      do await begun(waiting.shift()!)
      while (waiting.length && performance.now() < start + atATime)
      const atOnce = performance.now() - start
      await nextRound()
      // Files are only sent in the next rounds. But these rounds can also contain somebody else's long work.
      await letOthers(Math.max(atOnce, Math.min(performance.now() - start, LONG)))
    }
    all.delete(holder)
  }

  return (holder: Holder) =>
    new Promise<void>((begin) => {
      const waiting = all.get(holder)
      if (waiting) return void waiting.push(begin)
      const first = [begin]
      all.set(holder, first)
      void serve(holder, first)
    })
}
