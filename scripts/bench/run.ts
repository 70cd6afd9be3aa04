import { type ChildProcess, execFileSync, spawn } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { Agent, request } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { type Browser, type Page, chromium } from 'playwright-core'
import { type OperationName, operationPath, operations } from '../../model/operations'
import { dayOf, momentOf } from '../../model/day'
import type { Call } from '../../server/call'
import type { House } from '../../server/house'
import { openHouse } from '../../server/openHouse'
import { createAccount } from '../../server/account/account'
import { readSettings } from '../../server/settings'
import { issueToken } from '../../server/account/signIn'
import type { Book } from '../../server/book'
import { fillDemo } from '../../server/demo'
import { sql } from '../../server/store'

export interface Measure {
  title: string
  value: number
  unit: string
  /** The limit that the figure should meet. */
  goal: { most: number } | { least: number }
}
export interface Account {
  id: number
  token: string
}

/** A request as it is sent. */
export interface Sent {
  method: string
  /** Includes the query. */
  path: string
  body?: string
}

// The records are created for the current day in the server's time zone, before any server has been opened.
process.env.TZ = readSettings({}).timeZone

export const CHROMIUM = process.env.CHROMIUM!
export const PHONE = { width: 390, height: 844 }
/** A script that signs the account in. It must run before the page's own scripts. */
export const signInScript = ({ id, token }: Account) =>
  `localStorage.setItem('tessaly:user', '${JSON.stringify({ id, accessToken: token, name: '小满' })}')`

/** A call for writing records as the account would today, or would have written them a number of days ago. */
export function callOf(house: House, { id: user }: Account, ago = 0): Call {
  const now = new Date(Date.now() - ago * 86_400_000)
  return { house, store: house.store, user, now, moment: momentOf(now), today: dayOf(now), input: {}, list: [] } as unknown as Call
}

/** What the tests of a record book use: a running server with its own data folder, and a browser. */
export interface Bench {
  /** Creates an account. `fill` writes its records directly into the database, before the server starts. */
  prepare(fill: (house: House, account: Account) => void): Account
  /** Creates an account with the demo records of the book for this many days. */
  prepareDemo(book: Book, days: number): Promise<Account>
  start(): Promise<void>
  /** Sends a request from outside, and measures how long the reply takes. */
  send(account: Account, sent: Sent): Promise<{ ms: number; text: string }>
  /** The memory of the server in MB. */
  memory(): number
  /** The time that 95 out of 100 requests don't exceed, after a few to warm up. */
  p95(account: Account, sent: Sent): Promise<number>
  /** Opens a signed-in phone. `slower` says how many times slower than this machine it is. */
  phone(account: Account, slower?: number): Promise<Page>
  url: string
  close(): Promise<void>
}

export function asking(name: OperationName, data: object = {}): Sent {
  const operation = operations[name]
  const path = `/prod-api/${operationPath(operation)}`
  return operation.verb === 'GET'
    ? { method: 'GET', path: `${path}?${new URLSearchParams(data as Record<string, string>)}` }
    : { method: 'POST', path, body: JSON.stringify(data) }
}

export const median = (values: number[]) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!

/** Counts the JavaScript that a page fetches from now on, in KB of compressed data. */
export function countScripts(page: Page, counts = (_path: string) => true) {
  const files = new Set<string>()
  page.on('request', (request) => {
    const { pathname } = new URL(request.url())
    if (pathname.endsWith('.js') && counts(pathname)) files.add(pathname)
  })
  return () => [...files].reduce((sum, path) => sum + gzipSync(readFileSync(`dist/app${path}`)).length, 0) / 1024
}

/** Opens the home grid, and waits until the app has fetched everything else. The reminders of the day come last. */
export async function openHome(page: Page) {
  await Promise.all([page.waitForResponse(/calendarEvent\/appDay/), page.goto('/')])
}

export function openBench(): Bench {
  const dataDir = mkdtempSync(join(tmpdir(), 'tessaly-bench-'))
  const agent = new Agent({ keepAlive: true, maxSockets: 64 })
  let server: ChildProcess | undefined
  let browser: Browser | undefined

  const bench: Bench = {
    url: '',
    prepare(fill) {
      const house = openHouse(readSettings({ DATA_DIR: dataDir }))
      const { store } = house
      const account = store.transaction(() => {
        const id = createAccount({ house, store, user: 0, now: new Date() }, '小满')
        const account = { id, token: issueToken(store, id, new Date()) }
        fill(house, account)
        return account
      })
      store.close()
      return account
    },
    async prepareDemo(book, days) {
      const account = bench.prepare(() => {})
      const house = openHouse(readSettings({ DATA_DIR: dataDir }))
      // All records are written to the disk at once.
      house.store.run(sql`BEGIN`)
      await fillDemo(house, account.id, { days, books: [book] })
      house.store.run(sql`COMMIT`)
      house.store.close()
      return account
    },
    async start() {
      const { store } = openHouse(readSettings({ DATA_DIR: dataDir }))
      // The demo records cover ten years, so the server's days have passed, and the sign-ins would have expired.
      store.run(sql`UPDATE "token" SET "usedOn" = (SELECT count(*) FROM "houseDay")`)
      store.close()
      server = spawn(process.execPath, ['dist/server/main.mjs'], {
        env: { ...process.env, DATA_DIR: dataDir, PORT: '0', HOST: '127.0.0.1' },
        stdio: ['ignore', 'pipe', 'inherit'],
      })
      bench.url = await new Promise((done) =>
        server!.stdout!.on('data', (text) => {
          const port = /localhost:(\d+)/.exec(String(text))?.[1]
          if (port) done(`http://127.0.0.1:${port}`)
        }),
      )
    },
    send({ token }, { method, path, body }) {
      const start = performance.now()
      return new Promise((done, fail) => {
        const sent = request(bench.url + path, { method, agent, headers: { token, 'content-type': 'application/json' } }, (reply) => {
          const parts: Buffer[] = []
          reply.on('data', (part) => parts.push(part))
          reply.on('end', () => done({ ms: performance.now() - start, text: Buffer.concat(parts).toString() }))
        })
        sent.on('error', fail)
        sent.end(body)
      })
    },
    memory: () => Number(execFileSync('ps', ['-o', 'rss=', '-p', String(server!.pid)])) / 1024,
    async p95(account, sent) {
      const times: number[] = []
      for (let i = 0; i < 220; i++) {
        const { ms, text } = await bench.send(account, sent)
        if (!text.startsWith('{"code":200')) throw new Error(`${sent.path}: ${text.slice(0, 200)}`)
        if (i >= 20) times.push(ms)
      }
      return times.sort((a, b) => a - b)[Math.floor(times.length * 0.95)]!
    },
    async phone(account, slower = 1) {
      browser ??= await chromium.launch({ executablePath: CHROMIUM })
      const context = await browser.newContext({
        viewport: PHONE,
        isMobile: true,
        hasTouch: true,
        locale: 'zh-CN',
        baseURL: bench.url,
      })
      await context.addInitScript(signInScript(account))
      const page = await context.newPage()
      if (slower > 1) await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: slower })
      return page
    },
    async close() {
      await browser?.close()
      agent.destroy()
      server?.kill()
      rmSync(dataDir, { recursive: true, force: true })
    },
  }
  return bench
}
