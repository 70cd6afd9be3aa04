/*
 * What the back key closes before it closes a screen: sheets and dialogs, the newest first, and screens
 * that keep it for themselves for a while.
 */
const holders: (() => void)[] = []

/** Calls `close` instead of going back, until the answered function is called. */
export function holdBack(close: () => void): () => void {
  holders.push(close)
  return () => {
    const place = holders.lastIndexOf(close)
    if (place >= 0) holders.splice(place, 1)
  }
}

export const backHolder = () => holders.at(-1)
