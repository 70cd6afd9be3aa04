import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'

/* Finger movements other than a tap, as real touch events. */

export interface Point {
  x: number
  y: number
}

/** Several fingers on one page. Each step says where all of them are. */
export async function fingers(page: Page) {
  const session = await page.context().newCDPSession(page)
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', points: Point[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: points.map((point, id) => ({ ...point, id })) })
  return {
    down: (...points: Point[]) => send('touchStart', points),
    move: (...points: Point[]) => send('touchMove', points),
    up: () => send('touchEnd', []),
  }
}

/** The middle of an element, once it has stopped moving and nothing covers it. */
export async function middleOf(target: Locator): Promise<Point> {
  await target.tap({ trial: true })
  const { x, y, width, height } = (await target.boundingBox())!
  return { x: x + width / 2, y: y + height / 2 }
}

/** Puts a finger down, waits for `hold` ms, moves it, waits for `rest` ms and lifts it. Without `rest`, it is a fling. */
export async function swipe(target: Locator, { x = 0, y = 0, hold = 0, rest = 0 }: Partial<Point> & { hold?: number; rest?: number }) {
  const page = target.page()
  const from = await middleOf(target)
  const finger = await fingers(page)
  await finger.down(from)
  // Uses the timers of the page. A busy machine delays them as much as the ones that wait for a long press.
  const wait = (ms: number) => ms && page.evaluate((ms) => new Promise((done) => setTimeout(done, ms)), ms)
  await wait(hold)
  const steps = x || y ? 10 : 0
  for (let step = 1; step <= steps; step++) {
    await finger.move({ x: from.x + (x * step) / steps, y: from.y + (y * step) / steps })
    await page.waitForTimeout(16)
  }
  await wait(rest)
  await finger.up()
  // The test driver scrolls to anything that it can't tap yet. That would throw a moving pager back to its last page.
  const glides = (pagers: Element[]) => pagers.some(({ scrollLeft, clientWidth }) => (scrollLeft + 2) % clientWidth > 4)
  if (x) await expect.poll(() => page.locator('.pager').evaluateAll(glides)).toBe(false)
}

export const longPress = (target: Locator) => swipe(target, { hold: 700 })

/** Taps the same place twice, whatever the first tap opens there. */
export async function doubleTap(target: Locator, pause = 0) {
  const { x, y } = await middleOf(target)
  const page = target.page()
  const tap = () => page.touchscreen.tap(x, y)
  // Even a timer without a pause could take so long on a busy machine that these would be two single taps.
  await Promise.all([tap(), pause ? page.waitForTimeout(pause).then(tap) : tap()])
}

/** The user leaves the app for a moment, or until `meanwhile` has finished. */
export async function leaveApp(page: Page, meanwhile?: () => Promise<unknown>) {
  const hide = (hidden: boolean) =>
    page.evaluate((hidden) => {
      Object.defineProperty(document, 'hidden', { configurable: true, value: hidden })
      document.dispatchEvent(new Event('visibilitychange'))
    }, hidden)
  await hide(true)
  await meanwhile?.()
  await hide(false)
}
