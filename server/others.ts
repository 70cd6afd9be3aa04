import { performance } from 'node:perf_hooks'
import { setImmediate as nextRound, setTimeout as sleep } from 'node:timers/promises'

/** How long a delay can be before others notice it, and the longest time to wait for others, in milliseconds. */
const LONG = 5
const MOST = 250
/** Others get this many times as long as the work took. */
const TIMES = 8

/** How many events Node's loop has handled so far, such as a new connection, a part of a request or a file that was read. */
const events = () => performance.nodeTiming.uvMetricsInfo.events

/**
 * Lets work begin. Returns when nobody else is waiting, or when the others have had several times as long. One round of Node's event
 * loop isn't enough for them, because each round only accepts one new connection.
 */
export async function beforeOthers(begin: () => void) {
  const start = performance.now()
  begin()
  await nextRound()
  const took = performance.now() - start
  const end = start + took + Math.min(took * TIMES, MOST)
  let before: number
  do {
    before = events()
    await (took < LONG ? nextRound() : sleep(1))
  } while (events() > before && performance.now() < end)
}
