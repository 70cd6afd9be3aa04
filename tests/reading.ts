import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'

export const button = (within: Page | Locator, name: string) => within.getByRole('button', { name, exact: true })

/** If a name appears more than once, the last one is on the topmost screen or sheet. */
export const topButton = (within: Page | Locator, name: string | RegExp) => within.getByRole('button', { name, exact: true }).last()

/** A row of a form, by the label at its start. */
export const formRow = (page: Page, label: string) => page.getByRole('button', { name: new RegExp(`^${label}`) })

export const sheet = (page: Page, name: string) => page.getByRole('dialog', { name, exact: true })

/** The text in one line, with single blanks. */
export const textOf = async (part: Locator) => (await part.innerText()).replace(/\s+/g, ' ')

/** Waits until the text is there, even if it is spread over several lines and elements. Write it without blanks. */
export const shows = (part: Locator, text: string) =>
  expect.poll(async () => (await part.innerText()).replace(/\s+/g, ''), { timeout: 20_000 }).toContain(text)

/** Waits until a tick has been saved and can be tapped again. A second tap within 300 ms would count as part of the first. */
export async function settled(box: Locator, checked: boolean) {
  await box.and(box.page().locator(`[aria-checked=${checked}]:not([aria-busy=true])`)).waitFor()
  await box.page().waitForTimeout(300)
}

/**
 * Remembers the toasts of the page from now on. Returns a function that waits for one of them. On a busy machine, a toast may be
 * gone before the test looks for it.
 */
export async function toasts(page: Page) {
  const seen = await page.evaluateHandle(() => {
    const texts = new Set<string | undefined>()
    const note = () => texts.add(document.querySelector('.toast')?.textContent?.trim())
    new MutationObserver(note).observe(document.body, { subtree: true, childList: true, characterData: true })
    return texts
  })
  return (text: string) => expect.poll(() => seen.evaluate((texts) => [...texts]), { timeout: 20_000 }).toContain(text)
}

/** Scrolls until the element is there. A long list only draws and fetches its rows as the user comes near them. */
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
