/*
 * In a set of choices the Tab key only stops once, at the chosen one or else at the first. The arrow keys move within the set,
 * and Enter or the space bar chooses, because some choices are saved or close their sheet at once. This works for every radio
 * group and tab list, and for other elements with `data-choices`, such as the days of a month.
 */

const SETS = '[role=radiogroup], [role=tablist], [data-choices]'
const CHOSEN = '[aria-checked=true], [aria-selected=true], [aria-pressed=true]'

const choicesOf = (set: Element) => [...set.querySelectorAll<HTMLButtonElement>('button:enabled')].filter((one) => one.offsetParent)

/** Makes the Tab key skip all choices but one of each set, just until the browser has found the next stop. */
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

/** The choice above or below if there are several rows, or else the next one in the set. */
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
