/*
 * What the back key closes before it closes a screen: sheets and dialogs, the newest first, and screens that keep it
 * for themselves for a while. Each has its place from the moment it was made: what a screen itself wants to ask stands
 * below the sheets that open on it. Components ask for it with `useBackKey`, or `useLayer` for what covers the screen.
 */
interface Holder {
  close: () => void
  /** Whether it holds the key just now; always, unless told. */
  isHeld?: () => boolean
  /** The key of the screen that it stands on; a dialog stands above them all. */
  screen?: string
  /** A sheet or dialog, which also has the focus and is closed by Escape. */
  layer?: () => HTMLElement | null
}
const holders = new Set<Holder>()

/** Holds the back key until the answered function is called. */
export function addHolder(holder: Holder): () => void {
  holders.add(holder)
  return () => void holders.delete(holder)
}

/** What stands on a covered screen waits there. */
export const backHolder = (top?: string) =>
  [...holders].findLast(({ screen, isHeld }) => (!screen || screen === top) && (isHeld?.() ?? true))
