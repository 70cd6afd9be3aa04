import { watch } from 'vue'
import { topScreen } from './router'

/*
 * Whether the user is touching the screen. A reply that removes rows from a list or sorts it waits until the touch has ended.
 * Otherwise the next tap could hit another row than the one that was aimed at.
 */

const REST_MS = 1500
/** A finger that stays still for longer than this doesn't delay anything. */
const LONGEST_MS = 3000

let busy: Promise<void> | undefined
let rest = () => {}
let timer: ReturnType<typeof setTimeout> | undefined
/** Also counts dialogs and sheets. */
let touchedAt = performance.now()

function touch({ type, target }: Event) {
  touchedAt = performance.now()
  // Dialogs and sheets cover the rows, and what is typed in a search replaces them anyway.
  if ((target as Element).closest?.('.sheet-layer, #layers, .search')) return rest()
  busy ??= new Promise((done) => {
    rest = () => {
      busy = undefined
      done()
    }
  })
  clearTimeout(timer)
  timer = setTimeout(rest, type === 'pointerdown' || type === 'touchmove' ? LONGEST_MS : REST_MS)
}
for (const type of ['pointerdown', 'touchmove', 'pointerup', 'touchend', 'touchcancel'])
  addEventListener(type, touch, { capture: true, passive: true })

// Nobody has touched the rows of another screen yet.
watch(topScreen, () => rest())

/** Waits until no finger has touched the screen for a moment, or for `calmMs`. */
export async function handsRest(calmMs = 0): Promise<void> {
  const left = touchedAt + calmMs - performance.now()
  if (!busy && left <= 0) return
  await (busy ?? new Promise((done) => setTimeout(done, left)))
  return handsRest(calmMs)
}

const shields = new Map<string, ReturnType<typeof setTimeout>>()
/** For a moment, a tap on the screen hits nothing, because the finger may have been on its way before the screen changed. */
export function shield(name = 'shielded', ms = 300) {
  const phone = document.querySelector('.phone')!
  phone.classList.add(name)
  clearTimeout(shields.get(name))
  shields.set(
    name,
    setTimeout(() => phone.classList.remove(name), ms),
  )
}

/** The same for rows that have just moved and may still glide. The rest of the screen stays free, and rows can be scrolled. */
export function shieldRows() {
  // Whoever has just touched a dialog, a sheet or the search isn't about to tap a row.
  if (performance.now() - touchedAt > 1000) shield('moved', 500)
}
