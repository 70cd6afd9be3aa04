/**
 * What the keyboard and screen readers press in a card that takes a tap (`@click`): `v-bind="asButton"` on the card itself, or
 * on its words where it holds further controls, since a button can't hold buttons.
 */
export const asButton = {
  role: 'button',
  tabindex: 0,
  // As the key goes down: when it comes up, the focus may have come back from a menu that it has just closed.
  onKeydown(event: KeyboardEvent) {
    const { key, target, currentTarget } = event
    if (target !== currentTarget || (key !== 'Enter' && key !== ' ')) return
    event.preventDefault()
    if (!event.repeat) (currentTarget as HTMLElement).click()
  },
}
