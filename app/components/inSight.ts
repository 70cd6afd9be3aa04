/**
 * Calls `begin` when a fifth of the element has come into sight on the page that it scrolls in, after that was painted.
 * Pages that stand side by side count as seen, so that a swipe finds them ready. Answers how to give it up.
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
