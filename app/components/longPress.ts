import type { Directive } from 'vue'
import { vibrate } from '@/shell/vibrate'

const HOLD_MS = 450
const SLACK = 10

/**
 * When the finger is lifted, the browser may send a click or open its own menu. That would hit whatever is under the finger by
 * then, such as a sheet that the long press has opened.
 */
function swallowEnd() {
  const ends = ['click', 'contextmenu']
  const swallow = (event: Event) => {
    event.stopPropagation()
    event.preventDefault()
  }
  const leave = () => ends.forEach((type) => removeEventListener(type, swallow, true))
  for (const type of ends) addEventListener(type, swallow, { capture: true, once: true })
  addEventListener('pointerdown', leave, { capture: true, once: true })
}

/** The newest action of each element. Once a record has changed, the one with which its element was first drawn is outdated. */
const actions = new WeakMap<HTMLElement, (() => void) | undefined>()

/**
 * `v-long-press="action"` runs the action when the element is held, by finger or mouse, and ignores the tap at the end of it. A
 * right click does the same.
 */
export const vLongPress: Directive<HTMLElement, (() => void) | undefined> = {
  mounted(element, { value }) {
    if (!value) return
    actions.set(element, value)
    element.toggleAttribute('data-held', true)
    let timer: ReturnType<typeof setTimeout> | undefined
    let start = { x: 0, y: 0 }
    const action = () => {
      vibrate()
      actions.get(element)?.()
    }
    const stop = () => clearTimeout(timer)

    element.addEventListener('pointerdown', (event) => {
      if (event.button) return
      start = event
      stop()
      timer = setTimeout(() => {
        swallowEnd()
        action()
      }, HOLD_MS)
    })
    element.addEventListener('pointermove', ({ x, y }) => {
      if (Math.hypot(x - start.x, y - start.y) > SLACK) stop()
    })
    for (const end of ['pointerup', 'pointercancel', 'pointerleave']) element.addEventListener(end, stop)
    element.addEventListener('contextmenu', (event) => {
      event.preventDefault()
      stop()
      action()
    })
  },
  updated: (element, { value }) => void actions.set(element, value),
}
