/** Whether the tapped layer still opens: such a tap is the second half of the double tap that opened it. */
export function isOpening({ target }: MouseEvent) {
  const layer = target as Element
  return layer.matches('.layer-enter-active') || layer.getAnimations().length > 0
}
