import type { Directive } from 'vue'

// scrollIntoView would also scroll the screen that is still sliding in.
function show(row: HTMLElement, behavior: ScrollBehavior = 'instant') {
  const marked = row.querySelector<HTMLElement>('[aria-checked=true], [aria-selected=true]')
  if (marked) row.scrollTo({ left: marked.offsetLeft - (row.clientWidth - marked.offsetWidth) / 2, behavior })
}

/** Fades the row at an edge beyond which it goes on. */
function fade(row: HTMLElement) {
  const end = row.scrollWidth - row.clientWidth
  const side = (goesOn: boolean) => (goesOn ? 'transparent' : '#000')
  row.style.webkitMaskImage =
    end > 1 ? `linear-gradient(90deg, ${side(row.scrollLeft > 1)}, #000 20px calc(100% - 20px), ${side(row.scrollLeft < end - 1)})` : ''
}

/** A mouse has only the upright wheel. At the row's end it moves the page again. */
function turn(row: HTMLElement, event: WheelEvent) {
  if (event.ctrlKey || Math.abs(event.deltaX) >= Math.abs(event.deltaY)) return
  const before = row.scrollLeft
  row.scrollLeft += event.deltaY
  if (row.scrollLeft !== before) event.preventDefault()
}

/**
 * Opens a row of choices at its marked one, and with the choice as its value follows it. The mouse's wheel moves the row.
 * It measures once the frame's other changes stand: in between, the browser would lay the whole screen out for it, and again
 * for them.
 */
export const vShowMarked: Directive<HTMLElement, unknown> = {
  mounted(row) {
    requestAnimationFrame(() => show(row))
    new ResizeObserver(() => fade(row)).observe(row)
    row.addEventListener('scroll', () => fade(row), { passive: true })
    row.addEventListener('wheel', (event) => turn(row, event), { passive: false })
  },
  updated(row, { value, oldValue }) {
    requestAnimationFrame(() => {
      fade(row)
      if (value !== oldValue) show(row, 'smooth')
    })
  },
}
