interface Tap {
  event: MouseEvent
  /** The sheet on which it was made. */
  sheet: Element | null
}
/** The last two taps on the page, by when they were made: a busy phone may handle them late. */
let taps: Tap[] = []
const isDouble = (before: Tap | undefined, { timeStamp }: MouseEvent) => !!before && timeStamp - before.event.timeStamp < 300

addEventListener(
  'click',
  (event) => {
    const before = taps.at(-1)
    taps = [...taps.slice(-1), { event, sheet: (event.target as Element).closest('.sheet-layer') }]
    // A screen's own sheet goes at once. The second half of the double tap that closed it presses nothing below.
    // A key's click has no place.
    if (!event.detail || !isDouble(before, event) || !before!.sheet || before!.sheet.isConnected) return
    const { clientX, clientY } = before!.event
    if (Math.hypot(event.clientX - clientX, event.clientY - clientY) > 30) return
    event.stopPropagation()
    event.preventDefault()
  },
  { capture: true },
)

/** Whether the tapped layer still opens: such a tap is the second half of the double tap that opened it. */
export function isOpening(event: MouseEvent) {
  const layer = event.target as Element
  const [before] = taps
  const isSecondHalf = isDouble(before, event) && !layer.contains(before!.event.target as Element)
  return isSecondHalf || layer.matches('.layer-enter-active') || layer.getAnimations().length > 0
}
