import { ref } from 'vue'
import { WITHOUT_CONNECTION } from './startMark'

/*
 * Whether the server can be reached, as far as the phone has heard. Its own word for it only tells of the network: a
 * server that is gone, or at home while the phone is not, has to be asked.
 */

const FIRST_PAUSE_MS = 5000
const LONGEST_PAUSE_MS = 20_000

export const isOutOfReach = ref(!navigator.onLine || document.documentElement.hasAttribute(WITHOUT_CONNECTION))
const hooks = new Set<() => void>()
let pause = FIRST_PAUSE_MS
let timer: ReturnType<typeof setTimeout> | undefined

/** Runs whenever the server can be reached again. Answers the function that ends that. */
export function whenReconnected(hook: () => void): () => void {
  hooks.add(hook)
  return () => void hooks.delete(hook)
}

function askLater(ms = pause) {
  clearTimeout(timer)
  timer = setTimeout(knock, ms)
}

async function knock() {
  timer = undefined
  const isThere =
    !document.hidden &&
    (await fetch('/', { method: 'HEAD', cache: 'no-store' }).then(
      ({ status }) => status < 500,
      () => false,
    ))
  if (isThere) return reconnected()
  pause = Math.min(pause * 2, LONGEST_PAUSE_MS)
  askLater()
}

function reconnected() {
  clearTimeout(timer)
  timer = undefined
  pause = FIRST_PAUSE_MS
  isOutOfReach.value = false
  for (const hook of [...hooks]) hook()
}

/** What became of a request. Another may have failed beside one that arrived, so whoever waits is told a moment later. */
export function noteReply(hasArrived: boolean) {
  if (hasArrived) pause = FIRST_PAUSE_MS
  if (hasArrived ? isOutOfReach.value : !timer) askLater()
  isOutOfReach.value = !hasArrived
}

if (isOutOfReach.value) askLater()
addEventListener('online', reconnected)
document.addEventListener('visibilitychange', () => !document.hidden && timer && askLater(0))
