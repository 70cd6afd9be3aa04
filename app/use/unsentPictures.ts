import { onBeforeUnmount } from 'vue'
import { useScreen } from './useScreen'

/*
 * Forms send their pictures as soon as they are chosen. Whatever does that tells here which ones the server doesn't have yet, so
 * that `useSave` doesn't close the screen without them, and the user is asked before leaving them behind.
 */

/** Asked before the user leaves. */
export const PICTURES_LOST = '离开后，还没有传完的图片会丢失'

interface Unsent {
  /** How many are waiting or on their way. */
  sending: number
  /** How many the user would have to send again. */
  failed: number
}

const all = new Set<{ visit: string; unsent: () => Unsent }>()

export function sendsPictures(unsent: () => Unsent) {
  const { visit, isOver, asksWhile } = useScreen()
  const sender = { visit, unsent }
  all.add(sender)
  asksWhile(() => {
    const { sending, failed } = unsentPictures(visit)
    return sending + failed > 0 && !isOver.value && PICTURES_LOST
  })
  onBeforeUnmount(() => all.delete(sender))
}

export function unsentPictures(visit: string): Unsent {
  const here = [...all].filter((sender) => sender.visit === visit).map(({ unsent }) => unsent())
  const sum = (name: keyof Unsent) => here.reduce((sum, unsent) => sum + unsent[name], 0)
  return { sending: sum('sending'), failed: sum('failed') }
}
