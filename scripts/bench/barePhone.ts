import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Readable, Writable } from 'node:stream'
import { type Account, CHROMIUM, PHONE, signInScript } from './run'

const FLAGS = `--headless --remote-debugging-pipe --no-first-run --disable-background-networking --disable-component-update --disable-sync
  --disable-extensions --disable-field-trial-config --disable-backgrounding-occluded-windows --disable-renderer-backgrounding`.split(/\s+/)

/**
 * A signed-in phone without monitoring. A test driver makes the page copy every request, which for a long text takes as long as a
 * key press. This one only sends commands.
 */
export async function barePhone(account: Account, slower: number) {
  const folder = mkdtempSync(join(tmpdir(), 'tessaly-phone-'))
  // Changes outside the window aren't drawn, so a key press there would seem to take a second.
  const flags = [...FLAGS, `--window-size=600,${PHONE.height + 300}`, ...(process.getuid?.() === 0 ? ['--no-sandbox'] : [])]
  const browser = spawn(CHROMIUM, [...flags, `--user-data-dir=${folder}`], { stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'] })

  const waiting = new Map<number, (reply: { result: any; error?: { message: string } }) => void>()
  let unread = ''
  ;(browser.stdio[4] as Readable).setEncoding('utf8').on('data', (text: string) => {
    const messages = (unread + text).split('\0')
    unread = messages.pop()!
    for (const reply of messages.map((message) => JSON.parse(message))) waiting.get(reply.id)?.(reply)
  })
  let sessionId: string | undefined
  const send = (method: string, params: object = {}) =>
    new Promise<any>((done, fail) => {
      const id = waiting.size + 1
      waiting.set(id, ({ result, error }) => (error ? fail(new Error(`${method}: ${error.message}`)) : done(result)))
      ;(browser.stdio[3] as Writable).write(`${JSON.stringify({ id, method, params, sessionId })}\0`)
    })

  const { targetId } = await send('Target.createTarget', { url: 'about:blank' })
  sessionId = (await send('Target.attachToTarget', { targetId, flatten: true })).sessionId
  await send('Page.enable')
  await send('Page.bringToFront')
  await send('Page.addScriptToEvaluateOnNewDocument', { source: signInScript(account) })
  await send('Emulation.setDeviceMetricsOverride', { ...PHONE, deviceScaleFactor: 1, mobile: true })
  await send('Emulation.setTouchEmulationEnabled', { enabled: true })
  await send('Emulation.setFocusEmulationEnabled', { enabled: true })
  await send('Emulation.setCPUThrottlingRate', { rate: slower })

  return {
    send,
    /** Runs a function in the page and returns its result. */
    async run<T>(code: () => T): Promise<Awaited<T>> {
      const { result, exceptionDetails } = await send('Runtime.evaluate', {
        expression: `(${code})()`,
        awaitPromise: true,
        returnByValue: true,
      })
      if (exceptionDetails) throw new Error(result.description)
      return result.value
    },
    async close() {
      sessionId = undefined
      await Promise.all([once(browser, 'close'), void send('Browser.close')])
      rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}
export type BarePhone = Awaited<ReturnType<typeof barePhone>>
