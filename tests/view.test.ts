import type { Locator, Page, Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { addDays } from '../model/day'
import { screen, useJourney } from './journey'
import { button, settled } from './reading'
import { doubleTap, longPress, swipe } from './touch'

/** A Thursday, and a leap day. */
const TODAY = '2024-02-29'
const NOW = new Date(`${TODAY}T09:07:00+08:00`)
const journey = useJourney({ clock: () => NOW })

/** The tab of an account with one record of each kind for today. */
async function begin() {
  const { page, token } = await journey.signedIn()
  const ask = journey.asking(token)
  const habit = await ask('updateHabit', { name: '喝水', repeatNum: 3 })
  const target = await ask('updateTarget', { name: '读书', num: 10, step: 2, startTime: TODAY, endTime: '2024-03-01' })
  await ask('appAddSchedule', { name: '晨跑', startTime: '07:00:00', endTime: '07:30:00', startDate: TODAY })
  await ask('updateMatter', { title: '周报', startTime: `${TODAY} `, matterRepeat: { type: 0 } })
  await ask('updateEvent', { eventName: '生日', time: '2020-02-29', remark: 3 })
  await page.clock.install({ time: NOW })
  await tab(page, '视图')
  const view = screen(page, 'nav/view')
  const shown = view.locator('.ring-page:not([inert])')
  const box = (name: string) => shown.getByRole('checkbox', { name })
  await box('喝水').waitFor()
  return { page, ask, habit, target, view, shown, box, mode: (name: string) => view.getByRole('tab', { name }).tap() }
}
const tab = (page: Page, name: string) => button(page.getByRole('navigation'), name).tap()
const textOf = (within: Locator) => expect.poll(async () => (await within.innerText()).replace(/\s+/g, ' '))
/** Taps in a way that can't count as the second half of a double tap. */
async function tapAnew(target: Locator) {
  await target.page().clock.runFor(400)
  await target.tap()
}

test('a habit with three check-ins goes up and down again, by one step for each tap or double tap', async () => {
  const { page, ask, shown, box } = await begin()
  const count = async () => (await ask('listHabit', { searchValue: TODAY }))[0].habitLogs.length
  await doubleTap(box('喝水'))
  await shown.getByText('1/3').waitFor()
  expect(await count()).toBe(1)
  await tapAnew(box('喝水'))
  await shown.getByText('2/3').waitFor()
  await tapAnew(box('喝水'))
  await page.getByText('🎉 今日达标！').waitFor()
  await settled(box('喝水'), true)

  await tapAnew(box('喝水'))
  await page.getByText('已完成 3/3 次，是否撤销最后一次打卡？').waitFor()
  await button(page, '撤销').tap()
  await shown.getByText('2/3').waitFor()
  await longPress(shown.getByRole('heading', { name: '喝水' }))
  await page.getByText('(2条)').waitFor()
  await button(page, '删除').first().tap()
  await button(page, '确定').tap()
  await shown.getByText('1/3').waitFor()
  expect(await count()).toBe(1)
})

test('what is checked here is also checked in the books, the week and the month, and the other way round', async () => {
  const { page, ask, target, shown, box, mode } = await begin()
  const steps = async () =>
    (await ask('listTargetLog', { viewItemId: target })).map((step: { result: number; remark: string }) => step.result + step.remark)
  await box('读书').tap()
  await page.getByPlaceholder('记录一下此刻的感想吧...').fill('两章')
  await button(page, '确定').tap()
  await settled(box('读书'), true)
  await page.clock.runFor(400)
  await doubleTap(box('读书'))
  await page.getByText('是否撤销今日记录的全部进度？').waitFor()
  await button(page, '撤销').tap()
  await settled(box('读书'), false)
  expect(await steps()).toEqual(['0', '2两章'])
  for (const name of ['晨跑', '周报', '生日']) {
    await box(name).tap()
    await settled(box(name), true)
  }

  await tab(page, '事项')
  const inTimeline = screen(page, 'nav/matter').getByRole('checkbox', { name: '完成 晨跑' })
  await settled(inTimeline, true)
  await inTimeline.tap()
  await settled(inTimeline, false)
  await tab(page, '视图')
  await settled(box('晨跑'), false)

  await mode('周')
  const cell = shown.locator(`[data-day="${TODAY}"]`)
  await textOf(cell).toBe('29 周四 今 2/5 喝水 0/3 读书 周报 晨跑 生日')
  await textOf(shown.locator('[data-day="2024-02-28"]')).toBe('28 周三 无任务')
  const todo = shown.getByRole('region', { name: '待办' })
  // A matter that doesn't repeat is done as a whole, wherever it is ticked.
  await textOf(todo).toBe('待办 1/1 周报')
  await todo.getByText('周报').tap()
  await textOf(todo).toBe('待办 0/1 周报')
  await cell.getByText('1/5').waitFor()
  await page.clock.runFor(400)
  await todo.getByText('周报').tap()
  await cell.getByText('2/5').waitFor()
  await shown.locator('[data-day="2024-03-01"]').getByText('喝水').tap()
  await page.getByText('3月1日暂无打卡记录').waitFor()
  await button(page, '关闭').tap()

  await mode('月')
  await textOf(cell).toBe('29 2/5 喝水 (0) 读书 周报 晨跑 生日')
  await cell.getByRole('button', { name: '2月29日' }).tap()
  const sheet = page.getByRole('dialog', { name: '2月29日 周四' })
  await sheet.getByText('生日').tap()
  await page.getByText('取消标记').tap()
  await sheet.getByText('1/5').waitFor()
  await sheet.getByText('周报').tap()
  await page.getByText('查看详情').tap()
  await screen(page, 'tarbar/matterDetail').waitFor()
  await expect.poll(() => page.getByRole('dialog').count()).toBe(0)
})

test('ticked matters keep their places until no more taps come, but not once a sheet or another screen was open', async () => {
  const { page, ask, shown, mode } = await begin()
  for (const title of ['甲', '乙', '丙']) await ask('updateMatter', { title })
  await mode('周')
  const todo = shown.getByRole('region', { name: '待办' })
  await textOf(todo).toBe('待办 0/4 周报 甲 乙 丙')
  await page.clock.pauseAt(NOW.getTime() + 60_000)
  async function tick(name: string) {
    const loaded = page.waitForResponse('**/matter/appList*')
    await todo.getByText(name).tap()
    await (await loaded).finished()
  }
  await tick('周报')
  await page.clock.runFor(1400)
  await textOf(todo).toBe('待办 1/4 周报 甲 乙 丙')
  await page.clock.runFor(200)
  await textOf(todo).toBe('待办 1/4 甲 乙 丙 周报')

  // A tap that was already on its way hits nothing.
  await todo.getByText('甲').tap({ force: true })
  await page.clock.runFor(500)
  await tick('甲')
  await shown.locator(`[data-day="${TODAY}"]`).getByText('喝水').tap()
  await page.clock.runFor(400)
  await button(page, '关闭').tap()
  await textOf(todo).toBe('待办 2/4 乙 丙 周报 甲')

  await page.clock.runFor(400)
  await tick('乙')
  await tab(page, '应用')
  await tab(page, '视图')
  await textOf(todo).toBe('待办 3/4 丙 周报 甲 乙')
})

test('twenty quick swipes end on the right day with its own records, even if the replies arrive in reverse', async () => {
  const { page, ask, view, shown, box } = await begin()
  for (const days of [19, 20]) await ask('updateEvent', { eventName: `${days}天后`, time: addDays(TODAY, days) })
  const held: Route[] = []
  await page.route('**/getView', (route) => void held.push(route))
  for (let i = 0; i < 20; i++) await swipe(view.locator('main'), { x: -160 })
  await expect.poll(() => held.length).toBe(20)
  for (const route of held.reverse()) await route.fulfill({ response: await route.fetch() })
  await page.unroute('**/getView')
  await box('20天后').waitFor()
  expect([await view.locator('h1').innerText(), await shown.getByRole('checkbox').count()]).toEqual(['3/20', 2])
  await button(view, '今天').tap()
  await box('生日').waitFor()
})

test("a failed write is reported, and a tick that couldn't be loaded again isn't shown", async () => {
  const { page, shown, box } = await begin()
  await page.route('**/dayView/**', (route) => route.fulfill({ json: { code: 500, msg: '没有存上' } }))
  await box('生日').tap()
  await page.getByText('没有存上').waitFor()
  await settled(box('生日'), false)
  await page.route('**/getView', (route) => route.fulfill({ json: { code: 500, msg: '读不到' } }))
  await box('晨跑').tap()
  await shown.getByText('读不到').waitFor()
  await page.unroute('**/getView')
  await button(shown, '重新加载').tap()
  await settled(box('晨跑'), true)
})

test('after a failed load, the view and the review show what another device has added once the connection is back', async () => {
  const { page, ask } = await begin()
  for (const [name, path, list, title] of [
    ['视图', 'nav/view', '**/getView', '买菜'],
    ['复盘', 'nav/replay', '**/appMatterReview', '洗碗'],
  ] as const) {
    await tab(page, name)
    await screen(page, path).getByText('周报').first().waitFor()
    await tab(page, '应用')
    await page.route(list, (route) => route.abort())
    const failed = page.waitForEvent('requestfailed')
    await tab(page, name)
    await failed
    await ask('updateMatter', { title, startTime: `${TODAY} `, matterRepeat: { type: 0 } })
    await page.unroute(list)
    await page.clock.runFor(6000)
    await screen(page, path).getByText(title).first().waitFor()
  }
})

test("switches and colours take effect, and don't change the home grid", async () => {
  const { page, view, shown, box, mode } = await begin()
  await button(view, '菜单').tap()
  await button(page, '显示设置').tap()
  const settings = screen(page, 'tarbar/showFuncViewDay')
  await settings.getByRole('switch', { name: '习惯' }).tap()
  await page.getByText('已关闭习惯').waitFor()
  await settings.getByRole('radio', { name: '经典活力' }).tap()
  await settings.getByRole('heading', { name: '目标' }).tap()
  await page.getByRole('radio', { name: '红', exact: true }).tap()
  await button(page, '确定').tap()
  await page.getByText('颜色已更新').waitFor()
  expect(await settings.getByRole('radio', { checked: true }).count()).toBe(0)
  await button(settings, '返回').tap()

  await box('喝水').waitFor({ state: 'detached' })
  const colourOf = (name: string) => box(name).evaluate((box) => getComputedStyle(box).getPropertyValue('--accent'))
  expect(await Promise.all(['读书', '周报', '晨跑'].map(colourOf))).toEqual(['#FF6B6B', '#349BF8', '#45A5F9'])
  await mode('月')
  await textOf(shown.locator(`[data-day="${TODAY}"]`)).toBe('29 0/4 读书 周报 晨跑 生日')
  await page.goto('/')
  await button(screen(page, 'index/index'), '习惯').waitFor()
})

test('if the tab stays open overnight on today, it shows the new day, and a full month opens at today', async () => {
  const { page, ask, view, shown, box, mode } = await begin()
  for (let i = 0; i < 6; i++) await ask('updateMatter', { title: `每天${i}`, startTime: '2024-01-01 ', matterRepeat: { type: 1 } })
  await mode('月')
  await shown.getByText('每天5').first().waitFor()
  const bottomOf = async (part: Locator) => part.evaluate((part) => part.getBoundingClientRect().bottom)
  await expect.poll(() => bottomOf(shown.locator('.today'))).toBeLessThan((await page.getByRole('navigation').boundingBox())!.y)

  await mode('日')
  await box('生日').waitFor()
  await page.clock.fastForward('23:00:00')
  await textOf(view.locator('h1')).toBe('3/1')
  await box('生日').waitFor({ state: 'detached' })
})
