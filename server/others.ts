import { performance } from 'node:perf_hooks'
import { setImmediate as nextRound, setTimeout as sleep } from 'node:timers/promises'

/** In milliseconds: what others notice, and the most that they are waited for. */
const LONG = 5
const MOST = 100

const idleTime = () => performance.eventLoopUtilization().idle

/**
 * Comes back when nobody else waits for anything, or when they have had as much time as the work that began at `start`. After
 * long work one round of Node's loop is too little for them: in each it takes in a single new connection.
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
