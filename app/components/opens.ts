import type { Directive } from 'vue'

const CONTROLS = 'button, a, input, [role=checkbox], [role=button]'
const buttons = new WeakMap<HTMLElement, HTMLElement>()

function unmark(button: HTMLElement) {
  button.removeAttribute('role')
  button.removeAttribute('tabindex')
  button.onkeyup = null
}

/** What a screen reader calls a button can't hold buttons: of a card with controls it is the words, marked `opens`, or else the heading. */
function mark(card: HTMLElement, { value = true }: { value?: boolean }) {
  const before = buttons.get(card)
  const holdsControls = [...card.querySelectorAll(CONTROLS)].some((control) => control !== before)
  const words = () => [...card.querySelectorAll<HTMLElement>('.opens, h2')].find((part) => !part.querySelector(CONTROLS))
  const button = !value ? undefined : holdsControls ? words() : card
  if (before === button) return
  if (before) unmark(before)
  buttons.delete(card)
  if (!button) return
  buttons.set(card, button)
  button.setAttribute('role', 'button')
  button.tabIndex = 0
  button.onkeyup = (event) => event.target === button && event.key === 'Enter' && card.click()
}

/**
 * `v-opens` on a card that takes a tap (`@click`) lets the keyboard and screen readers press it too. `v-opens="false"` is
 * a card that does nothing.
 */
export const vOpens: Directive<HTMLElement, boolean | undefined> = { mounted: mark, updated: mark }
