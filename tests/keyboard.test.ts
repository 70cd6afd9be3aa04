import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'

/* These browsers have no on-screen keyboard, so the tests do to the window what a keyboard would. */

const journey = useJourney()
const [WIDTH, HEIGHT, KEYBOARD] = [390, 844, 336]

const makesWindowSmaller = (page: Page) => page.setViewportSize({ width: WIDTH, height: HEIGHT - KEYBOARD })
const liesOverWindow = (scale: number) => (page: Page) =>
  page.evaluate(
    ([height, scale]) => {
      Object.assign(window.visualViewport!, { offsetTop: 0, scale, height: height / scale })
      window.visualViewport!.dispatchEvent(new Event('resize'))
    },
    [HEIGHT - KEYBOARD, scale] as const,
  )

test.each([
  ['makes the window smaller, as on Android', makesWindowSmaller],
  ['covers a part of the window, as on an iPhone', liesOverWindow(1)],
  ['covers a part of a page that the iPhone has enlarged', liesOverWindow(1.07)],
])('the note and the buttons of a sheet stay visible when the keyboard %s', async (_title, raise) => {
  const { page } = await journey.signedIn()
  await page.addInitScript(() => Object.defineProperty(window, 'visualViewport', { value: new EventTarget() }))
  await page.goto('/pages/sleep/listSleep')
  await screen(page, 'sleep/listSleep').getByText('手动补录').tap()
  const note = page.getByRole('dialog').locator('textarea')
  await note.tap()
  await raise(page)
  const feet = () =>
    Promise.all([note, page.getByRole('button', { name: '保存记录' })].map((part) => part.evaluate((it) => it.getBoundingClientRect())))
  await expect
    .poll(async () => {
      const [field, save] = await feet()
      return field!.top > 0 && field!.bottom <= save!.top && save!.bottom <= HEIGHT - KEYBOARD
    })
    .toBe(true)
})

test('a question with a text field stays above the keyboard', async () => {
  const { page } = await journey.signedIn()
  await page.addInitScript(() => Object.defineProperty(window, 'visualViewport', { value: new EventTarget() }))
  await page.goto('/pages/nav/me')
  await page.getByRole('switch').tap()
  const question = page.getByRole('alertdialog', { name: '设置应用密码' })
  await question.getByRole('textbox').tap()
  await liesOverWindow(1)(page)
  await expect.poll(() => question.evaluate((it) => it.getBoundingClientRect().bottom)).toBeLessThan(HEIGHT - KEYBOARD)
})

test('without a keyboard, a sheet that is longer than the window opens at its top', async () => {
  const { page } = await journey.signedIn()
  await page.goto('/pages/sport/sportTypes')
  await page.getByRole('button', { name: '新增运动类型' }).tap()
  const sheet = page.getByRole('dialog', { name: '新增运动类型' })
  const scrolled = await sheet.evaluate(async (it) => {
    for (let i = 0; i < 3; i++) await new Promise(requestAnimationFrame)
    return [it.scrollTop, it.scrollHeight > it.clientHeight]
  })
  expect(scrolled).toEqual([0, true])
})
