import type { Page } from 'playwright-core'
import type { Call } from '../../server/call'
import { type Account, type Bench, type Measure, callOf, median } from './run'

const TRIES = 5

/** How long the user has to wait, in milliseconds. */
interface Waits {
  opens: number
  searched: number
}

/** Compares a record book of 3,000 long texts with one of thirty, on a phone that is four times slower than this machine. */
export function longList(
  bench: Bench,
  name: string,
  /** Saves a record that is this many days old. 0 is the newest. */
  save: (call: Call, age: number) => void,
  steps: (page: Page, count: number) => Promise<Waits>,
) {
  const accountWith = (count: number) =>
    bench.prepare((house, account) => {
      for (let age = 0; age < count; age++) save(callOf(house, account, age), age)
    })
  const [thirty, thousands] = [accountWith(30), accountWith(3000)]

  async function times(account: Account, count: number) {
    const tries: Waits[] = []
    for (let i = 0; i < TRIES; i++) {
      const page = await bench.phone(account, 4)
      await page.goto('/')
      await page.getByRole('button', { name }).waitFor()
      tries.push(await steps(page, count))
      await page.context().close()
    }
    return (step: keyof Waits) => median(tries.map((times) => times[step]))
  }

  return async (): Promise<Measure[]> => {
    const few = await times(thirty, 30)
    const many = await times(thousands, 3000)
    return (['opens', 'searched'] as const).map((step) => ({
      title: `${name} with 3,000 texts ${step === 'opens' ? 'opens' : 'is searched'}, processor slowed 4 times; with thirty: ${few(step).toFixed()} ms`,
      value: many(step),
      unit: 'ms',
      goal: { most: Math.round(few(step) * 1.3 + 20) },
    }))
  }
}

/** The time from the tap or key press in `act` until the text is on the screen, measured by the page itself. */
export async function timeUntil(page: Page, text: string, act: () => Promise<unknown>): Promise<number> {
  const watch = await page.evaluateHandle((text) => {
    const isShown = () => document.body.textContent.includes(text)
    if (isShown()) throw new Error(`"${text}" is there before anything was done`)
    let start = 0
    for (const name of ['click', 'keydown', 'beforeinput']) addEventListener(name, (event) => (start ||= event.timeStamp), true)
    const time = new Promise<number>((done) => {
      const observer = new MutationObserver(() => {
        if (!isShown()) return
        observer.disconnect()
        requestAnimationFrame(() => setTimeout(() => done(performance.now() - start)))
      })
      observer.observe(document.body, { subtree: true, childList: true, characterData: true })
    })
    return { time }
  }, text)
  await act()
  return watch.evaluate(({ time }) => time)
}
