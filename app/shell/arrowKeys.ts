/*
 * A set of choices is one stop for the Tab key: at what is chosen, or else its first. Within it the arrows lead on, and
 * Enter or the space bar chooses: some choices write or close their sheet at once. It holds for every radio group and
 * tab list, and for whatever else is marked `data-choices`, such as a month's days.
 */

const SETS = '[role=radiogroup], [role=tablist], [data-choices]'
const CHOSEN = '[aria-checked=true], [aria-selected=true], [aria-pressed=true]'

const choicesOf = (set: Element) => [...set.querySelectorAll<HTMLButtonElement>('button:enabled')].filter((one) => one.offsetParent)

/** Takes all choices but one of each set out of the way, for as long as the browser needs to find the next stop. */
function passSets(from: Element | null) {
  const aside = [...document.querySelectorAll(SETS)].flatMap((set) => {
    const choices = choicesOf(set)
    const stop = choices.find((one) => one === from) ?? choices.find((one) => one.matches(CHOSEN)) ?? choices[0]
    return choices.filter((one) => one !== stop && one.tabIndex === 0)
  })
  for (const one of aside) one.tabIndex = -1
  setTimeout(() => aside.forEach((one) => one.removeAttribute('tabindex')))
}

const STEPS: Partial<Record<string, [x: number, y: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
}

/** The choice above or below, where there are several rows, or else the neighbour in the set's order. */
function beside(from: HTMLElement, choices: HTMLElement[], [x, y]: [number, number]) {
  const place = choices.indexOf(from)
  const rest = x + y > 0 ? choices.slice(place + 1) : choices.slice(0, place).reverse()
  const here = from.getBoundingClientRect()
  const isInColumn = (one: HTMLElement) => {
    const there = one.getBoundingClientRect()
    return (there.top - here.top) * y > 4 && there.left < here.right && there.right > here.left
  }
  return (y && rest.find(isInColumn)) || rest[0]
}

addEventListener(
  'keydown',
  (event) => {
    const from = document.activeElement
    if (event.key === 'Tab') return passSets(from)
    const step = STEPS[event.key]
    const set = step && from instanceof HTMLButtonElement && from.closest(SETS)
    if (!set || event.altKey || event.ctrlKey || event.metaKey) return
    event.preventDefault()
    beside(from, choicesOf(set), step)?.focus()
  },
  true,
)
