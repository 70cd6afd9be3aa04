import { performance } from 'node:perf_hooks'
import { setImmediate as nextRound, setTimeout as sleep } from 'node:timers/promises'

/** How long a delay can be before others notice it, and the longest time to wait for others, in milliseconds. */
const LONG = 5
const MOST = 100

const idleTime = () => performance.eventLoopUtilization().idle

/**
 * Returns when nobody else is waiting, or when the others have had as much time as the work that began at `start`. After long
 * work, one round of Node's event loop isn't enough, because each round only accepts one new connection.
 */
export async function letOthers(start: number) {
  await nextRound()
  const now = performance.now()
  const took = Math.min(now - start, MOST)
  if (took < LONG) return
  let idle: number
  do {
    idle = idleTime()
    await sleep(1)
  } while (performance.now() < now + took && idleTime() - idle < 0.5)
}
