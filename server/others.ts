import { performance } from 'node:perf_hooks'
import { setTimeout as sleep } from 'node:timers/promises'

const idleTime = () => performance.eventLoopUtilization().idle

/**
 * Comes back when nobody else waits for anything, or when they have had as much time as the work before took, in
 * milliseconds. One round of Node's loop is too little: in each it takes in a single new connection.
 */
export async function letOthers(took: number) {
  const end = performance.now() + took
  let idle: number
  do {
    idle = idleTime()
    await sleep(1)
  } while (performance.now() < end && idleTime() - idle < 0.5)
}
