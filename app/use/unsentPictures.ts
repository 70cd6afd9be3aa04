import { onBeforeUnmount } from 'vue'
import { useScreen } from './useScreen'

/*
 * Forms send their pictures as soon as they are chosen. Whatever does that tells here which ones the server doesn't have yet, so
 * that `useSave` doesn't close the screen without them.
 */

interface Unsent {
  /** How many are waiting or on their way. */
  sending: number
  /** How many the user would have to send again. */
  failed: number
}

const all = new Set<{ visit: string; unsent: () => Unsent }>()

export function sendsPictures(unsent: () => Unsent) {
  const sender = { visit: useScreen().visit, unsent }
  all.add(sender)
  onBeforeUnmount(() => all.delete(sender))
}

export function unsentPictures(visit: string): Unsent {
  const here = [...all].filter((sender) => sender.visit === visit).map(({ unsent }) => unsent())
  const sum = (name: keyof Unsent) => here.reduce((sum, unsent) => sum + unsent[name], 0)
  return { sending: sum('sending'), failed: sum('failed') }
}
