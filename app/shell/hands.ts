/*
 * Whether the user's fingers rest. An answer that takes rows out of a list, or sorts it anew, waits for that: otherwise the
 * next tap would meet another row than the one that he saw.
 */

const REST_MS = 600
/** A finger that lies still for longer holds up nothing. */
const LONGEST_MS = 3000

let touchedAt = -Infinity
let isDown = false

function touch({ type, target }: Event) {
  // Dialogs and sheets lie above the rows.
  if ((target as Element).closest?.('.sheet-layer, #layers')) return
  touchedAt = performance.now()
  isDown = type === 'pointerdown'
}
for (const type of ['pointerdown', 'pointerup', 'touchend', 'touchcancel']) addEventListener(type, touch, { capture: true, passive: true })

/** Until no finger has touched a screen for a moment. */
export async function handsRest() {
  for (;;) {
    const wait = touchedAt + (isDown ? LONGEST_MS : REST_MS) - performance.now()
    if (wait <= 0) return
    await new Promise((done) => setTimeout(done, Math.min(wait, 100)))
  }
}
