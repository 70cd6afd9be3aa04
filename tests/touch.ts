import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'

/* What a finger does beyond a tap, as real touch events. */

export interface Point {
  x: number
  y: number
}

/** Fingers on the glass of one page: each step names where all of them are. */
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

/** The middle of something, once it stands still and nothing lies above it. */
export async function middleOf(target: Locator): Promise<Point> {
  await target.tap({ trial: true })
  const { x, y, width, height } = (await target.boundingBox())!
  return { x: x + width / 2, y: y + height / 2 }
}

/** Puts a finger down, rests for `hold` ms, moves it so far, rests for `rest` ms (without: a fling) and lifts it. */
export async function swipe(target: Locator, { x = 0, y = 0, hold = 0, rest = 0 }: Partial<Point> & { hold?: number; rest?: number }) {
  const page = target.page()
  const from = await middleOf(target)
  const finger = await fingers(page)
  await finger.down(from)
  // By the page's own timers, which a busy machine delays just as it does those that wait for a long press.
  const wait = (ms: number) => ms && page.evaluate((ms) => new Promise((done) => setTimeout(done, ms)), ms)
  await wait(hold)
  const steps = x || y ? 10 : 0
  for (let step = 1; step <= steps; step++) {
    await finger.move({ x: from.x + (x * step) / steps, y: from.y + (y * step) / steps })
    await page.waitForTimeout(16)
  }
  await wait(rest)
  await finger.up()
  // The driver scrolls whatever it can't tap yet, and would throw a pager that still glides back to its last page.
  const glides = (pagers: Element[]) => pagers.some(({ scrollLeft, clientWidth }) => (scrollLeft + 2) % clientWidth > 4)
  if (x) await expect.poll(() => page.locator('.pager').evaluateAll(glides)).toBe(false)
}

export const longPress = (target: Locator) => swipe(target, { hold: 700 })

/** Two taps on the same spot, whatever the first one brings there. */
export async function doubleTap(target: Locator, pause = 0) {
  const { x, y } = await middleOf(target)
  const page = target.page()
  const tap = () => page.touchscreen.tap(x, y)
  await Promise.all([tap(), page.waitForTimeout(pause).then(tap)])
}

/** The user leaves the app for a moment, or for as long as `meanwhile` takes. */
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
