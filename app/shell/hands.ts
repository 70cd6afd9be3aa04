/*
 * Whether the user's fingers rest. An answer that takes rows out of a list, or sorts it anew, waits for that: otherwise the
 * next tap would meet another row than the one that he saw.
 */

const REST_MS = 600
/** A finger that lies still for longer holds up nothing. */
const LONGEST_MS = 3000

let busy: Promise<void> | undefined
let rest = () => {}
let timer: ReturnType<typeof setTimeout> | undefined

function touch({ type, target }: Event) {
  // Dialogs and sheets lie above the rows.
  if ((target as Element).closest?.('.sheet-layer, #layers')) return
  busy ??= new Promise((done) => {
    rest = () => {
      busy = undefined
      done()
    }
  })
  clearTimeout(timer)
  timer = setTimeout(rest, type === 'pointerdown' ? LONGEST_MS : REST_MS)
}
for (const type of ['pointerdown', 'pointerup', 'touchend', 'touchcancel']) addEventListener(type, touch, { capture: true, passive: true })

/** Until no finger has touched a screen for a moment. */
export async function handsRest(): Promise<void> {
  if (!busy) return
  await busy
  return handsRest()
}
