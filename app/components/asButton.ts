/**
 * Makes a card with `@click` a button for the keyboard and for screen readers: `v-bind="asButton"`. Put it on the card itself, or
 * on its text if the card has other controls, because a button can't contain buttons.
 */
export const asButton = {
  role: 'button',
  tabindex: 0,
  // This reacts when the key goes down. When it comes up, the focus may have returned from a menu that the key has just closed.
  onKeydown(event: KeyboardEvent) {
    const { key, target, currentTarget } = event
    if (target !== currentTarget || (key !== 'Enter' && key !== ' ')) return
    event.preventDefault()
    if (!event.repeat) (currentTarget as HTMLElement).click()
  },
}
