import type { Directive } from 'vue'

// scrollIntoView would also scroll a screen that is still sliding in.
function show(row: HTMLElement, behavior: ScrollBehavior = 'instant') {
  const marked = row.querySelector<HTMLElement>('[aria-checked=true], [aria-selected=true]')
  if (marked) row.scrollTo({ left: marked.offsetLeft - (row.clientWidth - marked.offsetWidth) / 2, behavior })
}

/** Fades the edge of the row behind which there are more choices. */
function fade(row: HTMLElement) {
  const end = row.scrollWidth - row.clientWidth
  const side = (goesOn: boolean) => (goesOn ? 'transparent' : '#000')
  row.style.webkitMaskImage =
    end > 1 ? `linear-gradient(90deg, ${side(row.scrollLeft > 1)}, #000 20px calc(100% - 20px), ${side(row.scrollLeft < end - 1)})` : ''
}

/** A mouse only has a vertical wheel. At the end of the row it scrolls the page again. */
function turn(row: HTMLElement, event: WheelEvent) {
  if (event.ctrlKey || Math.abs(event.deltaX) >= Math.abs(event.deltaY)) return
  const before = row.scrollLeft
  row.scrollLeft += event.deltaY
  if (row.scrollLeft !== before) event.preventDefault()
}

/**
 * Scrolls a row of choices to the chosen one. If the choice is passed as the value, the row also follows its changes. The mouse
 * wheel scrolls the row, too. It measures after all other changes of the frame, because the browser would otherwise have to
 * calculate the layout of the whole screen twice.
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
