import type { Directive } from 'vue'

// scrollIntoView would also scroll the screen that is still sliding in.
function show(row: HTMLElement, behavior: ScrollBehavior = 'instant') {
  const marked = row.querySelector<HTMLElement>('[aria-checked=true], [aria-selected=true]')
  if (marked) row.scrollTo({ left: marked.offsetLeft - (row.clientWidth - marked.offsetWidth) / 2, behavior })
}

/** A mouse has only the upright wheel. At the row's end it moves the page again. */
function turn(row: HTMLElement, event: WheelEvent) {
  if (event.ctrlKey || Math.abs(event.deltaX) >= Math.abs(event.deltaY)) return
  const before = row.scrollLeft
  row.scrollLeft += event.deltaY
  if (row.scrollLeft !== before) event.preventDefault()
}

/** Opens a row of choices at its marked one, and with the choice as its value follows it. The mouse's wheel moves the row. */
export const vShowMarked: Directive<HTMLElement, unknown> = {
  mounted(row) {
    show(row)
    row.addEventListener('wheel', (event) => turn(row, event), { passive: false })
  },
  updated: (row, { value, oldValue }) => value !== oldValue && show(row, 'smooth'),
}
