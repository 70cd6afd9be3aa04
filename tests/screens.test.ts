import { expect, test } from 'vitest'
import { isScreen, isTab, routes, tabs } from '../app/pages'
import { putOnPhone } from '../scripts/putOnPhone'
import type { Call } from '../server/call'
import { fillDemo } from '../server/demo'
import { phoneRecords } from '../server/demo/phone'
import { sql } from '../server/store'
import { PHONE, screen, useJourney } from './journey'
import { stumbles } from './sight'

const journey = useJourney()

/** Without an id, these go back by themselves a moment later, and would take the next screen with them. */
const NEED_ID = ['/pages/common/recordReader', '/pages/memo/memoDetail']

test('every address opens its screen, even after a reload, its text can be read by day and at night, and the back key leads home', async () => {
  const { page, id } = await journey.signedIn()
  await fillDemo(journey.house, id)
  await page.evaluate(putOnPhone, phoneRecords(journey.house.books, new Date()))
  const open = [...routes].filter((path) => isScreen(path) && !isTab(path))
  const pages = [page, ...(await Promise.all(Array.from({ length: 5 }, () => page.context().newPage())))]
  await Promise.all(
    pages.map(async (page, turn) => {
      page.on('pageerror', (error) => expect.unreachable(`${page.url()}: ${error.message}`))
      await page.emulateMedia({ colorScheme: turn % 2 ? 'dark' : 'light' })
      for (const path of open.filter((_, i) => i % pages.length === turn)) {
        await page.goto(NEED_ID.includes(path) ? `${path}?id=1` : path)
        await expect.poll(() => page.locator(`[data-path="${path}"]`).innerText(), { message: path }).not.toBe('')
        await expect.poll(() => stumbles(page), { message: path }).toEqual([])
      }
    }),
  )
  const last = open[0]!
  await page.goto(last)
  await page.reload()
  await page.locator(`[data-path="${last}"]`).waitFor()
  await page.goBack()
  await expect.poll(() => page.locator(`[data-path="${last}"]`).count()).toBe(0)
  await page.getByText('类别').waitFor()
}, 300_000)

test("text directly on the page or on a memo's background can also be read in the red theme", async () => {
  const { page, id: user } = await journey.signedIn()
  await fillDemo(journey.house, user)
  await page.evaluate(() => localStorage.setItem('tessaly:themeType', JSON.stringify('jade-theme')))
  for (const [path, kind] of [
    ['habit/countDetail', 'habit'],
    ['memo/memoDetail', 'memo'],
    ['memo/addMemo', 'memo'],
    ['diary/addDiaryFinal', 'diary'],
    ['wish/wishChildLists', 'wish'],
    ['loveTime/loveTime', 'time'],
  ] as const) {
    const { id } = journey.house
      .kind(kind)
      .find({ house: journey.house, store: journey.house.store, user } as Call, sql`"userId" = ${user}`)!
    await page.goto(`/pages/${path}?id=${id}`)
    await page.locator('.jade-theme').first().waitFor()
    await expect.poll(() => screen(page, path).innerText()).not.toBe('')
    await page.waitForLoadState('networkidle')
    await expect.poll(() => stumbles(page), { message: path }).toEqual([])
  }
}, 60_000)

test("the demo records of books on the phone appear on their screens, and don't replace existing records", async () => {
  const { page } = await journey.signedIn()
  const now = new Date('2027-01-01T10:00:00+08:00')
  await page.clock.setFixedTime(now)
  await page.goto('/pages/noteat/noteat')
  await page.getByText('早起型').tap()
  await page.getByText('进食窗口 7:00').waitFor()
  const books = phoneRecords(journey.house.books, now)
  await page.evaluate(putOnPhone, books)
  const shows = async (path: string, text: string) => {
    await page.goto(`/pages/${path}`)
    await expect.poll(() => screen(page, path.split('?')[0]!).innerText()).toContain(text)
  }
  await shows('noteat/noteat', '进食窗口 7:00')
  expect(await page.getByText('已完成').count()).toBe(0)

  await page.evaluate(() => new Promise((onsuccess) => Object.assign(indexedDB.deleteDatabase('tessaly-books'), { onsuccess })))
  await page.evaluate(putOnPhone, books)
  await shows('noteat/noteat', '进食窗口 10:30')
  await page.getByText('未完成').waitFor()
  await shows('tenday/tendayList', '读书 30 页')
  await shows('tenday/review?year=2026', '最佳周期')
  await shows('growth/indexGrowth', '2021-10-')
  await shows('schoolTimetable/listSchoolTimetable', '一教')
  await shows('competition/hisCompetition', '老周')
  await shows('game/otomeDetail?id=otome_games_0', '烟火大会')
  await shows('game/mobileDetail?id=mobile_games_0', '沈砚')
  await shows('work/workCalendar', '夜班')
})

test('tabs keep their state, and the back key asks before it closes the app', async () => {
  const { page } = await journey.signedIn()
  for (const { path, text } of tabs.slice(1)) {
    await page.getByRole('navigation').getByRole('button', { name: text }).tap()
    await page.locator(`[data-path="${path}"]:not(.covered)`).waitFor()
  }
  await page.goBack()
  await page.getByText('再按一次退出应用').waitFor()
  const last = page.locator(`[data-path="${tabs[4].path}"]:not(.covered)`)
  await last.waitFor()
  const question = page.getByRole('button', { name: '确定开启' })
  await page.getByText('密码保护').tap()
  await question.waitFor()
  await page.goBack()
  await question.waitFor({ state: 'detached' })
  await last.waitFor()
})

test('tiles still open after the back key was pressed on the home grid, once or twice', async () => {
  const { page: opener } = await journey.signedIn()
  // As in the installed app, nothing is behind the home grid.
  const [page] = await Promise.all([opener.waitForEvent('popup'), opener.evaluate(() => void open('/'))])
  const tile = page.getByRole('button', { name: '网址' })
  await tile.waitFor()
  const list = screen(page, 'website/listWebsite')
  for (const presses of [1, 2]) {
    for (let press = 0; press < presses; press++) {
      await page.goBack()
      await page.getByText('再按一次退出应用').waitFor()
    }
    await tile.tap()
    await list.waitFor()
    await page.goBack()
    await list.waitFor({ state: 'detached' })
  }
})

test('if the server gets a newer version while the app is open, the app restarts and its screens open again', async () => {
  const { page } = await journey.signedIn()
  const tile = page.getByRole('button', { name: '资产管理' })
  await tile.waitFor()
  await page.locator('script[type=module]').evaluate((start) => start.setAttribute('src', '/assets/older.js'))
  await page.route('**/assets/asset-*.js', (route) => route.fulfill({ status: 404 }), { times: 1 })
  await Promise.all([page.waitForEvent('load'), tile.tap()])
  await tile.tap()
  await page.getByText('暂无资产').waitFor()
})

test('an app that comes back after an hour restarts with a newer version, but never while a screen is open', async () => {
  const { page } = await journey.signedIn()
  await page.waitForResponse(/newVersion-/)
  await page.locator('script[type=module]').evaluate((start) => start.setAttribute('src', '/assets/older.js'))
  await page.getByRole('button', { name: '网址' }).tap()
  await screen(page, 'website/listWebsite').waitFor()
  await page.evaluate(() => {
    const now = Date.now() + 3_700_000
    Date.now = () => now
  })
  const comeBack = () => page.evaluate(() => void document.dispatchEvent(new Event('visibilitychange')))
  await Promise.all([page.waitForResponse((reply) => new URL(reply.url()).pathname === '/'), comeBack()])
  await page.waitForTimeout(500)
  await page.goBack()
  await page.getByRole('button', { name: '网址', exact: true }).waitFor()
  expect(await page.locator('script[src="/assets/older.js"]').count()).toBe(1)
  await Promise.all([page.waitForEvent('load'), comeBack()])
}, 90_000)

test("if a screen can't be loaded, the user is told, and it opens completely once there is a connection", async () => {
  const { page } = await journey.signedIn()
  const tile = page.getByRole('button', { name: '资产管理' })
  await tile.waitFor()
  await page.context().setOffline(true)
  await tile.tap()
  await page.getByText('网络请求失败').waitFor()
  await page.context().setOffline(false)
  await tile.tap()
  await page.getByText('暂无资产').waitFor()
  const sheets = await page.evaluate(() =>
    [...document.querySelectorAll<HTMLLinkElement>('link[rel=stylesheet]')].map(({ sheet }) => !!sheet),
  )
  expect(sheets).not.toContain(false)
})

test('while a screen is being downloaded, a second tap belongs to the first, and the back key calls both off', async () => {
  const { page } = await journey.signedIn()
  let arrive = () => {}
  async function hold(files: string) {
    const arrived = new Promise<void>((done) => (arrive = done))
    await page.route(`**/assets/${files}`, (route) => arrived.then(() => route.continue()))
  }
  await hold('asset-*.js')
  const tile = page.getByRole('button', { name: '资产管理' })
  await tile.tap()
  await page.waitForTimeout(1000)
  await tile.tap()
  arrive()
  const list = page.locator('[data-path="/pages/asset/listAssetPageSize"]')
  await list.getByText('暂无资产').waitFor()
  expect(await list.count()).toBe(1)

  await hold('addAsset-*.js')
  await Promise.all([page.waitForRequest('**/assets/addAsset-*.js'), list.getByRole('button', { name: '添加资产' }).first().tap()])
  await page.goBack()
  arrive()
  await list.waitFor({ state: 'detached' })
  expect([await page.locator('[data-path="/pages/asset/addAsset"]').count(), new URL(page.url()).pathname]).toEqual([0, '/'])
})

test('if a file is missing at the start, the app offers to try again, and a picker without its file says so', async () => {
  const { page } = await journey.signedIn()
  const address = '/pages/tarbar/addTimeLine?time=2026-03-30'
  const name = screen(page, 'tarbar/addTimeLine').getByLabel('日程名称')
  for (const file of ['start-*.js', 'start-*.css', 'addTimeLine-*.js']) {
    await page.route(`**/assets/${file}`, (route) => route.abort())
    await page.goto(address)
    await page.getByText('网络请求失败').first().waitFor()
    await page.unrouteAll()
    await page.getByRole('button', { name: '重试' }).tap()
    await name.waitFor()
  }
  await page.route('**/assets/WheelPicker-*.js', (route) => route.abort())
  await screen(page, 'tarbar/addTimeLine')
    .getByRole('button', { name: /2026-03/ })
    .tap()
  await page.locator('.toast', { hasText: '网络请求失败' }).waitFor()
})

test('a browser that blocks cookies says so instead of showing nothing', async () => {
  const context = await journey.browser.newContext({ baseURL: journey.url, ...PHONE })
  const page = await context.newPage()
  // Chromium refuses access like this.
  await page.addInitScript(() => {
    const get = () => {
      throw new DOMException('Access is denied for this document.', 'SecurityError')
    }
    for (const name of ['localStorage', 'sessionStorage', 'indexedDB']) Object.defineProperty(window, name, { get })
  })
  await page.goto('/')
  await page.getByText('浏览器禁止了 Cookie，允许后才能使用').waitFor()
  await context.close()
})

test('an expired sign-in leads to the sign-in screen', async () => {
  const { page, id } = await journey.signedIn()
  await page.getByRole('button', { name: '网址' }).waitFor()
  await journey.call(
    'deleteUser',
    {},
    { token: (await page.evaluate(() => JSON.parse(localStorage.getItem('tessaly:user')!).accessToken)) as string, id },
  )
  await page.getByRole('button', { name: '网址' }).tap()
  await page.getByRole('button', { name: '登 录' }).waitFor()
  expect(await page.evaluate(() => localStorage.getItem('tessaly:user'))).toBeNull()
})

test('built files are only loaded once, the page is loaded each time, and no other site can show it in a frame', async () => {
  const page = await fetch(journey.url)
  expect(page.headers.get('content-security-policy')).toContain("frame-ancestors 'self'")
  const script = /\/assets\/[\w-]+\.js\b/.exec(await page.text())![0]
  const file = await fetch(journey.url + script)
  // An unread reply can keep its connection busy, and the server waits for that when it closes.
  await file.arrayBuffer()
  const kept = file.headers.get('cache-control')
  expect([page.headers.get('cache-control'), kept]).toEqual(['no-cache', 'public, max-age=31536000, immutable'])
})

test("a long swipe down closes the pop-up, and a shorter one doesn't", async () => {
  const { page } = await journey.signedIn()
  await page.goto('/my-components/popup/my-popup')
  const panel = page.getByText('向下滑动关闭')
  await panel.waitFor()
  const touch = await page.context().newCDPSession(page)
  const swipe = async (distance: number) => {
    await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: 200, y: 300 }] })
    await touch.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x: 200, y: 300 + distance }] })
    await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  }
  await swipe(160)
  await page.waitForTimeout(200)
  expect(await panel.isVisible()).toBe(true)
  await swipe(161)
  await expect.poll(() => panel.count()).toBe(0)
})
