import { toRaw } from 'vue'

export const newRequestId = () => crypto.getRandomValues(new Uint32Array(4)).join('-')

const unanswered = new WeakMap<object, string>()
const tapped = new Map<string, object>()

/**
 * For a tap that adds or moves something: `$api.transferX({ id, ...requestIdOf(row) })`. The server does what has an id only
 * once. After a tap without an answer the next one there asks again under the same id, until the list has been read anew
 * and shows what came of it: `seen` is what the user taps on, a list's row or a sheet.
 */
export function requestIdOf(seen: object) {
  const thing = toRaw(seen)
  const requestId = unanswered.get(thing) ?? newRequestId()
  unanswered.set(thing, requestId)
  tapped.set(requestId, thing)
  return { requestId }
}
/** It has been answered: the next tap is another one. */
export function endRequestId(requestId: string) {
  const thing = tapped.get(requestId)
  if (thing) unanswered.delete(thing)
  tapped.delete(requestId)
}
