import { resolve } from 'node:path'
import { type Browser, type BrowserContext, type BrowserContextOptions, type Page, chromium } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect } from 'vitest'
import type { House } from '../server/house'
import { type TestHouse, openTestHouse } from '../server/testHouse'

/*
 * A journey uses the built app in a real browser with the real server, as a user would. Each file has its own server and browser.
 */
export interface Journey extends TestHouse {
  url: string
  browser: Browser
  /** Opens a new phone. If the page reports an error or tries something forbidden, the journey fails. */
  phone(options?: BrowserContextOptions): Promise<Page>
  /** Opens a phone with a new account that is signed in. */
  signedIn(options?: BrowserContextOptions): Promise<{ page: Page; token: string; id: number }>
  /** Signs the user out, and signs somebody else in on the same phone. Then the home grid is open. */
  changeAccount(page: Page): Promise<void>
  /** Opens another phone of the same account. */
  secondPhone(account: { token: string; id: number }): Promise<Page>
}

export const PHONE: BrowserContextOptions = {
  viewport: { width: 390, height: 844 },
  hasTouch: true,
  isMobile: true,
  locale: 'zh-CN',
  timezoneId: 'Asia/Shanghai',
  reducedMotion: 'reduce',
  permissions: ['clipboard-read', 'clipboard-write'],
  // A journey gets the app's files from the server, and changes some replies. How the phone stores the files has its own journeys.
  serviceWorkers: 'block',
}

/** All journeys begin on the same day, so that they pass on any day. `TODAY=2028-02-29 npm test` chooses another one. */
const ahead = Date.parse(`${process.env.TODAY ?? '2027-01-12'}T10:00:00+08:00`) - Date.now()
function moveClock(ms: number) {
  const { now } = Date
  Date.now = () => now() + ms
  globalThis.Date = new Proxy(Date, {
    construct: (real, given, made) => Reflect.construct(real, given.length ? given : [real.now()], made),
  })
}
moveClock(ahead)
export const onTheDay = (context: BrowserContext) => context.addInitScript(moveClock, ahead)
/** The same for a program that runs in its own process. */
export const startOnTheDay = ['--import', `data:text/javascript,${encodeURIComponent(`(${moveClock})(${ahead})`)}`]

export function useJourney(parts: Partial<House> = {}): Journey {
  const journey = {} as Journey
  const errors: string[] = []

  beforeAll(async () => {
    Object.assign(journey, await openTestHouse({ clock: () => new Date(), ...parts }, resolve('dist/app')))
    journey.url = await journey.app.listen({ port: 0, host: '127.0.0.1' })
    // Chromium may ask a page for its next frame before the previous one is ready. On a rare occasion, the page then waited forever.
    const args = ['--disable-main-frame-before-activation']
    journey.browser = await chromium.launch({ executablePath: process.env.CHROMIUM, args })
  })
  // If a test only fails once, this is all that is left of it.
  afterEach(async ({ task }) => {
    const [error] = task.result?.errors ?? []
    const page = error && journey.browser.contexts().at(-1)?.pages().at(-1)
    const text = await page?.locator('body').innerText({ timeout: 2000 }).catch(String)
    if (text) error!.message += `\nThe page ${page!.url()} says: ${text.replace(/\s+/g, ' ').slice(0, 600)}`
  })
  afterAll(async () => {
    await journey.browser?.close()
    await journey.close?.()
    expect(errors).toEqual([])
  })

  journey.phone = async (options) => {
    const context = await journey.browser.newContext({
      baseURL: journey.url,
      ...PHONE,
      ...options,
    })
    await onTheDay(context)
    // If the page's policy forbids something, that isn't an exception, and the browser only prints a message. It also does so for
    // event handlers in a text that is just being cleaned, where they can't run. A draft that can't be stored only leads to a
    // message, too.
    context.on('console', (message) => {
      const text = message.text()
      if (/Content Security Policy|draft not written/.test(text) && !/inline event handler/.test(text))
        errors.push(`${message.page()?.url()}: ${text}`)
    })
    context.setDefaultTimeout(20_000)
    context.setDefaultNavigationTimeout(40_000)
    const page = await context.newPage()
    page.on('pageerror', (error) => errors.push(`${page.url()}: ${error.message}`))
    return page
  }
  async function phoneOf({ token, id }: { token: string; id: number }, options?: BrowserContextOptions) {
    const page = await journey.phone(options)
    await page.addInitScript(
      ([id, accessToken]) => {
        // This only happens once, because a sign-out must last.
        if (!sessionStorage.getItem('prepared')) localStorage.setItem('tessaly:user', JSON.stringify({ id, accessToken, name: '小明' }))
        sessionStorage.setItem('prepared', '1')
      },
      [id, token] as const,
    )
    await page.goto('/')
    return page
  }
  journey.secondPhone = phoneOf
  journey.changeAccount = async (page) => {
    const mail = 'hong@example.cn'
    await journey.call('getMailCode', { mail })
    await journey.call('registerUser', { mail, password: 'abc123', code: /\d{6}/.exec(journey.mails.at(-1)!.text)![0] })
    const tap = (name: string) => page.getByRole('button', { name, exact: true }).tap()
    await tap('我的')
    await page.locator('button.profile').tap()
    await tap('退出登录')
    await tap('确定')
    const signIn = screen(page, 'login/login')
    await signIn.getByLabel('邮箱').fill(mail)
    await signIn.getByLabel('密码', { exact: true }).fill('abc123')
    await signIn.getByRole('checkbox').tap()
    await tap('登 录')
    await screen(page, 'index/index').getByRole('button', { name: '日记' }).waitFor()
  }
  journey.signedIn = async (options) => {
    const { token, id } = journey.account()
    return { page: await phoneOf({ token, id }, options), token, id }
  }
  return journey
}

/** An open screen by its address. The screens below it keep their contents, so always say which one you mean. */
export const screen = (page: Page, path: string) => page.locator(`[data-path="/pages/${path}"]`).last()
