import { shield } from './hands'

const CLOSING_MS = 250
/** The list is loaded again within this time after the deletion. Later changes have another reason. */
const RELOAD_MS = 3000

/**
 * Call this before a record is deleted. When its row disappears from the page, whatever is below glides up into the gap, and the
 * next cards of a grid to their new places. For a moment, taps on the page hit nothing. The function that it returns says that the
 * deletion has ended. Searches and filters change a list at once, because they don't call this.
 */
export function closeUp(): () => void {
  const page = document.querySelector<HTMLElement>('main:not([inert] *)')
  if (!page) return () => {}
  const placeOf = (element: Element) => {
    const { left, width, height, top, bottom } = element.getBoundingClientRect()
    return { left, width, height, top: top + page.scrollTop, isInSight: bottom > 0 && top < innerHeight }
  }
  const before = new Map<Element, ReturnType<typeof placeOf>>()
  const note = (parent: Element) => {
    for (const element of parent.children) {
      const place = placeOf(element)
      before.set(element, place)
      if (place.isInSight) note(element)
    }
  }
  note(page)

  const removal = new MutationObserver((changes) => {
    const removed = changes.flatMap(({ removedNodes }) => [...removedNodes]).filter((node) => node instanceof Element)
    // The user may have opened another screen in the meantime.
    if (!removed.length || page.matches('[inert] *')) return
    // The finger may already be on its way to the next row, and would hit the one after it. Lower elements are no rows but parts of
    // one, such as a count, and disappear without moving any.
    if (removed.some((row) => (before.get(row)?.height ?? 0) >= 40)) {
      shield('closing', 500)
      removal.disconnect()
    }
    for (const [element, { left, top }] of before) {
      const now = placeOf(element)
      if (!element.isConnected) continue
      const [aside, gap] = [left - now.left, top - now.top]
      // This moves everything below the element, too. So the next ones are only too high if there is another gap.
      const isBelow = !aside && gap > 1
      const isInGrid = now.width > 0 && Math.abs(aside) >= now.width
      if (!isBelow && !isInGrid) continue
      if (matchMedia('(prefers-reduced-motion: reduce)').matches) return removal.disconnect()
      const margin = parseFloat(getComputedStyle(element).marginTop)
      const from = isBelow ? { marginTop: [`${margin + gap}px`, `${margin}px`] } : { translate: [`${aside}px ${gap}px`, '0px 0px'] }
      element.animate(from, { duration: CLOSING_MS, easing: 'ease-out' })
      removal.disconnect()
    }
  })
  removal.observe(page, { childList: true, subtree: true })
  return () => setTimeout(() => removal.disconnect(), RELOAD_MS)
}
