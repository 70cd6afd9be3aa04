import type { Directive } from 'vue'

// scrollIntoView would also scroll the screen that is still sliding in.
function show(row: HTMLElement, behavior: ScrollBehavior = 'instant') {
  const marked = row.querySelector<HTMLElement>('[aria-checked=true], [aria-selected=true]')
  if (marked) row.scrollTo({ left: marked.offsetLeft - (row.clientWidth - marked.offsetWidth) / 2, behavior })
}

/** Opens a row of choices at its marked one, and with the choice as its value follows it. */
export const vShowMarked: Directive<HTMLElement, unknown> = {
  mounted: (row) => show(row),
  updated: (row, { value, oldValue }) => value !== oldValue && show(row, 'smooth'),
}
