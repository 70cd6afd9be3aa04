import { mkdtempSync, readFileSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type BrowserContext, type BrowserContextOptions, type Page, chromium } from 'playwright-core'
import { expect, onTestFinished } from 'vitest'
import { type Journey, PHONE, onTheDay } from './journey'

function commandOf(pid: string): string {
  try {
    return readFileSync(`/proc/${pid}/cmdline`, 'utf8')
  } catch {
    return ''
  }
}

/** A phone for one test whose storage is on the disk, so its browser can be killed and started again. */
export function killablePhone({ url }: Pick<Journey, 'url'>, account?: { token: string; id: number }, options?: BrowserContextOptions) {
  const folder = mkdtempSync(join(tmpdir(), 'tessaly-phone-'))
  let running: BrowserContext | undefined
  onTestFinished(async () => {
    await running?.close()
    rmSync(folder, { recursive: true, force: true, maxRetries: 10 })
  })

  return {
    /** Returns a blank page. With `now`, the clock of the phone is stopped at that time. */
    async start(now?: string): Promise<Page> {
      running = await chromium.launchPersistentContext(folder, { executablePath: process.env.CHROMIUM, baseURL: url, ...PHONE, ...options })
      await onTheDay(running)
      if (now) await running.clock.setFixedTime(now)
      // This is needed at each start, because a killed browser may not have saved it.
      if (account)
        await running.addInitScript(
          (user) => localStorage.setItem('tessaly:user', user),
          JSON.stringify({ id: account.id, accessToken: account.token }),
        )
      return running.pages()[0]!
    },
    async kill() {
      const closed = running!.waitForEvent('close')
      for (const pid of readdirSync('/proc'))
        if (/^\d+$/.test(pid) && commandOf(pid).includes(`--user-data-dir=${folder}`))
          try {
            process.kill(Number(pid), 'SIGKILL')
          } catch {
            // It has ended with its parent.
          }
      await closed
      running = undefined
    },
  }
}

/** Waits until a draft with this text is on the disk, so that the app can be killed. */
export const whenKept = (page: Page, text: string) =>
  expect
    .poll(() =>
      page.evaluate(
        () =>
          new Promise<string>((done) => {
            const opened = indexedDB.open('tessaly')
            opened.onsuccess = () => {
              const drafts = opened.result.transaction('drafts').objectStore('drafts').getAll()
              drafts.onsuccess = () => {
                opened.result.close()
                done(JSON.stringify(drafts.result))
              }
            }
          }),
      ),
    )
    .toContain(text)
