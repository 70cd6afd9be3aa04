import { ref } from 'vue'
import { WITHOUT_CONNECTION } from './startMark'

/*
 * Whether the server can be reached. The browser only knows whether there is a network, not whether the server is running or can
 * be reached from here. So the server itself is asked.
 */

const FIRST_PAUSE_MS = 5000
const LONGEST_PAUSE_MS = 20_000

export const isOutOfReach = ref(!navigator.onLine || document.documentElement.hasAttribute(WITHOUT_CONNECTION))
const hooks = new Set<() => void>()
let pause = FIRST_PAUSE_MS
let timer: ReturnType<typeof setTimeout> | undefined

/** Calls the hook whenever the server can be reached again. Returns a function that stops this. */
export function whenReconnected(hook: () => void): () => void {
  hooks.add(hook)
  return () => void hooks.delete(hook)
}

function askLater(ms = pause) {
  clearTimeout(timer)
  timer = setTimeout(knock, ms)
}

const isThere = () =>
  fetch('/', { method: 'HEAD', cache: 'no-store' }).then(
    ({ status }) => status < 500,
    () => false,
  )

async function knock() {
  timer = undefined
  if (!document.hidden && (await isThere())) return reconnected()
  pause = Math.min(pause * 2, LONGEST_PAUSE_MS)
  askLater()
}

function reconnected() {
  clearTimeout(timer)
  timer = undefined
  pause = FIRST_PAUSE_MS
  isOutOfReach.value = false
  // A browser only asks once for a picture. The address stays as it is written, because a text with the picture is stored with it.
  for (const picture of document.querySelectorAll<HTMLImageElement>('img[src]'))
    if (picture.complete && !picture.naturalWidth) picture.setAttribute('src', picture.getAttribute('src')!)
  for (const hook of [...hooks]) hook()
}

/**
 * Notes whether a request got a reply. When one does, the hooks still wait a moment, because another request may have failed at
 * the same time.
 */
export function noteReply(hasArrived: boolean) {
  if (hasArrived) pause = FIRST_PAUSE_MS
  if (hasArrived ? isOutOfReach.value : !timer) askLater()
  isOutOfReach.value = !hasArrived
}

/**
 * For a failure that can have another reason, such as that of an upload. The hooks only run if the server is out of reach now.
 * Otherwise they would repeat what can't succeed again and again.
 */
export async function checkServer() {
  const isLate = new Promise<false>((done) => setTimeout(done, FIRST_PAUSE_MS, false))
  if (!(await Promise.race([isThere(), isLate]))) noteReply(false)
}

if (isOutOfReach.value) askLater()
// A picture may be the only thing that has failed. If it just doesn't exist, a slow reply doesn't mean that the server is out of reach.
const afterPicture = async () => (await isThere()) || noteReply(false)
addEventListener('error', ({ target }) => target instanceof HTMLImageElement && !timer && void afterPicture(), true)
addEventListener('online', reconnected)
document.addEventListener('visibilitychange', () => !document.hidden && timer && askLater(0))
