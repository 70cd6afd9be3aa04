import { toRaw } from 'vue'

export const newRequestId = () => crypto.getRandomValues(new Uint32Array(4)).join('-')

const names = new WeakMap<object, string>()
const named = new Map<string, object>()

/**
 * The name of a tap that adds or moves something: `$api.transferX({ id, ...nameOf(row) })`. The server does what has a name
 * only once. After a tap without an answer the next one there asks again under its name, until the list has been read anew
 * and shows what came of it: `seen` is what the user taps on, a list's row or a sheet.
 */
export function nameOf(seen: object) {
  const thing = toRaw(seen)
  const requestId = names.get(thing) ?? newRequestId()
  names.set(thing, requestId)
  named.set(requestId, thing)
  return { requestId }
}
/** It has been answered: the next tap is another one. */
export function endName(requestId: string) {
  const thing = named.get(requestId)
  if (thing) names.delete(thing)
  named.delete(requestId)
}
