import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { ANDROID_WIDGETS } from '../app/shell/plugins'
import { fillDemo } from '../server/demo'
import { useJourney } from './journey'
import { button } from './reading'

const journey = useJourney()

/** The demo account on a phone whose widgets remember each call as "plug-in.call". */
async function phoneWithWidgets(platform: string, plugins: readonly string[]) {
  const { page, id } = await journey.signedIn()
  await fillDemo(journey.house, id)
  const calls = new Set<string>()
  await page.exposeFunction('noteCall', (call: string) => calls.add(call))
  await page.addInitScript((plugins) => {
    const { noteCall } = window as unknown as { noteCall(call: string): void }
    const recorder = (plugin: string) => new Proxy({}, { get: (_, call) => () => noteCall(`${plugin}.${String(call)}`) })
    window.tessalyPlugins = Object.fromEntries(plugins.map((plugin) => [plugin, recorder(plugin)]))
  }, plugins)
  await page.goto(`/?platform=${platform}`)
  return { page, calls }
}

async function visit(page: Page, tile: string, meanwhile: () => Promise<unknown>) {
  await button(page, tile).tap()
  await meanwhile()
  await page.goBack()
  await expect.poll(() => page.locator('.phone > .screen').count()).toBe(0)
}

const FEEDS = {
  习惯: 'Habit',
  目标: 'Target',
  心情: 'Mood',
  记事件: 'MarkTimes',
  存钱罐: 'SaveMoney',
  纪念日: 'MemorialDay',
  记便便: 'Poop',
  记体重: 'Weight',
  记三餐: 'Eat',
  记睡眠: 'Sleep',
  记喝水: 'Drink',
  收纳储物: 'Space',
  记账: 'Bill',
  排班: 'WorkCalendar',
  积分奖惩: 'ScorePoints',
  记阅读: 'Read',
}

test('on an iPhone, the screen of each tile updates its widget', async () => {
  const { page, calls } = await phoneWithWidgets('ios', ['TimelineWidget'])
  const fed = (feed: string) => expect.poll(() => [...calls]).toContain(`TimelineWidget.sync${feed}Data`)
  for (const [tile, feed] of Object.entries(FEEDS)) await visit(page, tile, () => fed(feed))
  await button(page.getByRole('navigation'), '事项').tap()
  await fed('')
}, 180_000)

test('on Android, all widgets get the sign-in on the home screen, and their books refresh them', async () => {
  const { page, calls } = await phoneWithWidgets('android', ANDROID_WIDGETS)
  await expect.poll(() => [...calls]).toEqual(ANDROID_WIDGETS.map((plugin) => `${plugin}.setToken`))
  const refreshed = { 习惯: 'Habit', 积分奖惩: 'Points', 排班: 'Calendarlibrary', 记喝水: 'Drink', 纪念日: 'Event' }
  for (const [tile, plugin] of Object.entries(refreshed))
    await visit(page, tile, () => expect.poll(() => [...calls]).toContain(`${plugin}.refreshData`))
}, 120_000)

test('a newer version is offered on the home screen, but not above a book that was opened in the meantime', async () => {
  const { page } = await journey.signedIn()
  let answer!: () => void
  const isOpen = new Promise<void>((done) => (answer = done))
  await page.route('**/icon/appList?type=11', async (route) => {
    await isOpen
    await route.fulfill({ json: { code: 200, msg: '', data: [{ name: '99.0.0' }] } })
  })
  await page.goto('/')
  await button(page, '网址').tap()
  await page.locator('.phone > .screen').waitFor()
  const told = page.waitForResponse(/icon\/appList/)
  answer()
  await told
  // The question would appear within this time.
  await page.waitForTimeout(300)
  expect(await page.getByText('更新内容').count()).toBe(0)
  await page.goBack()
  await page.getByText('更新内容').waitFor()
})
