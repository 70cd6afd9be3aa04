/** The last two taps on the page, with the time at which the user made them, because a busy phone may handle them late. */
let taps: Pick<MouseEvent, 'target' | 'timeStamp'>[] = []
addEventListener('click', ({ target, timeStamp }) => (taps = [...taps.slice(-1), { target, timeStamp }]), { capture: true })

/** Whether the layer that was tapped is still opening. Such a tap is the second half of the double tap that has opened it. */
export function isOpening({ target, timeStamp }: MouseEvent) {
  const layer = target as Element
  const [before] = taps
  const isSecondHalf = !!before && timeStamp - before.timeStamp < 300 && !layer.contains(before.target as Element)
  return isSecondHalf || layer.matches('.layer-enter-active') || layer.getAnimations().length > 0
}
