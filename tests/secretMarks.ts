import { readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { format } from 'node:util'
import type { Page } from 'playwright-core'
import { onTestFinished, vi } from 'vitest'
import type { Journey } from './journey'

/**
 * Watches every place that a secret must never reach. Returns a function that searches for marks, and names the places where it
 * finds one.
 */
export function watchForMarks(journey: Journey, page: Page) {
  const addresses: string[] = []
  const log: string[] = []
  page.on('request', (request) => addresses.push(request.url()))
  page.on('console', (message) => log.push(message.text()))
  for (const level of ['log', 'warn', 'error'] as const) {
    const spy = vi.spyOn(console, level).mockImplementation((...words) => void log.push(format(...words)))
    onTestFinished(() => spy.mockRestore())
  }

  return async (...marks: string[]) => {
    const { entries } = await (await page.context().newCDPSession(page)).send('Page.getNavigationHistory')
    const files = readdirSync(journey.house.settings.dataDir, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile())
    const places = {
      folder: files.map(({ parentPath, name }) => readFileSync(join(parentPath, name), 'utf8')).join(),
      log: log.join(),
      addresses: decodeURIComponent(addresses.join()),
      history: decodeURIComponent(JSON.stringify(entries)) + (await page.evaluate(() => JSON.stringify(history.state))),
      storage: JSON.stringify([await page.context().storageState({ indexedDB: true }), await page.evaluate(() => ({ ...sessionStorage }))]),
    }
    return Object.entries(places).flatMap(([place, text]) => (marks.some((mark) => text.includes(mark)) ? place : []))
  }
}
