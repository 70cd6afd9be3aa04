/** Whether the tapped layer still opens: such a tap is the second half of the double tap that opened it. */
export const isOpening = ({ target }: MouseEvent) => (target as Element).matches('.layer-enter-active')
