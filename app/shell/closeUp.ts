const CLOSING_MS = 250
/** The list is loaded again within this time after the deletion. Later changes have another reason. */
const RELOAD_MS = 3000

/**
 * Call this before a record is deleted. When its row disappears from the page, whatever is below glides up into the gap. The
 * function that it returns says that the deletion has ended. Searches and filters change a list at once, because they don't call this.
 */
export function closeUp(): () => void {
  const page = document.querySelector<HTMLElement>('main:not([inert] *)')
  if (!page || matchMedia('(prefers-reduced-motion: reduce)').matches) return () => {}
  const placeOf = (element: Element) => {
    const { left, top, bottom } = element.getBoundingClientRect()
    return { left, top: top + page.scrollTop, isInSight: bottom > 0 && top < innerHeight }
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
    if (!changes.some(({ removedNodes }) => [...removedNodes].some((node) => node instanceof Element))) return
    for (const [element, { left, top }] of before) {
      const now = placeOf(element)
      const gap = top - now.top
      // This moves everything below the element, too. So the next ones are only too high if there is another gap.
      if (element.isConnected && now.left === left && gap > 1) {
        const margin = parseFloat(getComputedStyle(element).marginTop)
        element.animate({ marginTop: [`${margin + gap}px`, `${margin}px`] }, { duration: CLOSING_MS, easing: 'ease-out' })
        removal.disconnect()
      }
    }
  })
  removal.observe(page, { childList: true, subtree: true })
  return () => setTimeout(() => removal.disconnect(), RELOAD_MS)
}
