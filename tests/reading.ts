import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'

export const button = (within: Page | Locator, name: string) => within.getByRole('button', { name, exact: true })

/** Waits until the text stands there, however it is spread over lines and elements: write it without blanks. */
export const shows = (part: Locator, text: string) =>
  expect.poll(async () => (await part.innerText()).replace(/\s+/g, ''), { timeout: 20_000 }).toContain(text)
