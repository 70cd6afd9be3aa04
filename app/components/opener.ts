/**
 * What the keyboard and screen readers press in a card that takes a tap (`@click`): `v-bind="opener"` on the card itself, or
 * on its words where it holds further controls, since a button can't hold buttons.
 */
export const opener = {
  role: 'button',
  tabindex: 0,
  onKeyup({ key, target, currentTarget }: KeyboardEvent) {
    if (key === 'Enter' && target === currentTarget) (currentTarget as HTMLElement).click()
  },
}
