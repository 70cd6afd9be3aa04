/*
 * What the back key closes before it closes a screen: sheets and dialogs, the newest first, and screens that need the key for a
 * while. The holder that was added last gets the key, so the sheets of a screen close before the screen itself asks anything.
 * Components use `useBackKey`, or `useLayer` for what covers the screen.
 */
interface Holder {
  close: () => void
  /** Whether it needs the back key at the moment. By default it always does. */
  isHeld?: () => boolean
  /** The key of its screen. A dialog has none, since it is above all screens. */
  screen?: string
  /** Only for a sheet or dialog, which also takes the focus and is closed by Escape. */
  layer?: () => HTMLElement | null
}
const holders = new Set<Holder>()

/** Holds the back key until the returned function is called. */
export function addHolder(holder: Holder): () => void {
  holders.add(holder)
  return () => void holders.delete(holder)
}

/** Holders on a covered screen don't get the key. */
export const backHolder = (top?: string) =>
  [...holders].findLast(({ screen, isHeld }) => (!screen || screen === top) && (isHeld?.() ?? true))
