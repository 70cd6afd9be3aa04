import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'

export const button = (within: Page | Locator, name: string) => within.getByRole('button', { name, exact: true })

/** Where a name stands more than once, the last is that of the screen or sheet on top. */
export const topButton = (within: Page | Locator, name: string | RegExp) => within.getByRole('button', { name, exact: true }).last()

/** A form's row, by the label that it begins with. */
export const formRow = (page: Page, label: string) => page.getByRole('button', { name: new RegExp(`^${label}`) })

export const sheet = (page: Page, name: string) => page.getByRole('dialog', { name, exact: true })

/** The text on one line, with single blanks. */
export const textOf = async (part: Locator) => (await part.innerText()).replace(/\s+/g, ' ')

/** Waits until the text stands there, however it is spread over lines and elements: write it without blanks. */
export const shows = (part: Locator, text: string) =>
  expect.poll(async () => (await part.innerText()).replace(/\s+/g, ''), { timeout: 20_000 }).toContain(text)

/** Waits until a tick that writes at once is written, and takes the next tap: a second one within 300 ms counts as part of the first. */
export const settled = (box: Locator, checked: boolean) =>
  box.and(box.page().locator(`[aria-checked=${checked}][aria-busy=false]`)).waitFor()

/** Notes the page's toasts from now on, and answers a wait for one of them: on a busy machine it is gone before it is looked for. */
export async function toasts(page: Page) {
  const seen = await page.evaluateHandle(() => {
    const texts = new Set<string | undefined>()
    const note = () => texts.add(document.querySelector('.toast')?.textContent?.trim())
    new MutationObserver(note).observe(document.body, { subtree: true, childList: true, characterData: true })
    return texts
  })
  return (text: string) => expect.poll(() => seen.evaluate((texts) => [...texts]), { timeout: 20_000 }).toContain(text)
}

/** Scrolls on until the part stands there: a long list draws and fetches its rows as the user comes near them. */
export const scrollTo = (list: Locator, part: Locator) =>
  expect
    .poll(
      async () => {
        await list.locator('main').evaluateAll((pages) => pages.forEach((page) => page.scrollBy(0, page.clientHeight / 2)))
        return part.isVisible()
      },
      { timeout: 20_000 },
    )
    .toBe(true)
