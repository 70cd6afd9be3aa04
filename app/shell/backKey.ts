/*
 * What the back key closes before it closes a screen: sheets and dialogs, the newest first, and screens
 * that keep it for themselves for a while. Components ask for it with `useBackKey`.
 */
interface Holder {
  close: () => void
  /** The key of the screen that it stands on; a dialog stands above them all. */
  screen?: string
}
const holders = new Set<Holder>()

/** Holds the back key until the answered function is called. */
export function addHolder(holder: Holder): () => void {
  holders.add(holder)
  return () => void holders.delete(holder)
}

/** What stands on a covered screen waits there. */
export const backHolder = (top?: string) => [...holders].findLast(({ screen }) => !screen || screen === top)?.close
