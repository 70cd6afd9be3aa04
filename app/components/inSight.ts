/**
 * Calls `begin` once a fifth of the element is visible on its page and was painted. Pages beside the current one count as
 * visible, so that they are ready when the user swipes. Returns a function that cancels this.
 */
export function onceInSight(element: Element, begin: () => unknown) {
  const sight = new IntersectionObserver(
    (entries) => {
      if (!entries.some(({ isIntersecting }) => isIntersecting)) return
      sight.disconnect()
      begin()
    },
    { root: element.closest('main'), threshold: 0.2 },
  )
  sight.observe(element)
  return () => sight.disconnect()
}
