import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { button } from './reading'
import { longPress, swipe } from './touch'

/* Tries the shared controls with a finger and with a mouse, each on a screen that has it. */

const journey = useJourney()
const DESKTOP = { viewport: { width: 1280, height: 800 }, hasTouch: false, isMobile: false }

test('a pager follows the finger, and its tabs change after the swipe', async () => {
  const { page } = await journey.signedIn()
  await page.goto('/pages/nav/matter')
  const tab = screen(page, 'nav/matter')
  const inView = () => tab.locator('.pager').evaluate((pager) => pager.scrollLeft / pager.clientWidth)
  await tab.getByText('暂无安排').tap()
  await tab.getByRole('tab', { name: '四象限' }).tap()
  await expect.poll(inView).toBe(1)
  await swipe(tab.getByRole('region', { name: 'Ⅲ' }), { x: 260 })
  await expect.poll(inView).toBe(0)
  await expect.poll(() => tab.getByRole('tab', { name: '四象限' }).getAttribute('aria-selected')).toBe('false')
  await swipe(tab.getByText('暂无安排'), { x: -300 })
  await expect.poll(inView).toBe(1)
})

test('the date wheels keep the day, or use the last day of a shorter month, and a wheel that is still turning can be confirmed', async () => {
  const { page } = await journey.signedIn()
  await page.goto('/pages/tarbar/addTimeLine?time=2026-03-30')
  const start = screen(page, 'tarbar/addTimeLine').getByRole('button', { name: /2026-0/ })
  const wheels = page.getByRole('dialog')
  for (const [month, day] of [
    ['04月', '2026-04-30'],
    ['02月', '2026-02-28'],
  ] as const) {
    await start.tap()
    await wheels.getByText(month).tap()
    await wheels.getByRole('button', { name: '确定' }).tap()
    await expect.poll(() => start.innerText()).toContain(day)
    await wheels.waitFor({ state: 'detached' })
  }

  await start.tap()
  // The wheel is still turning, however slow the machine is.
  await page.addStyleTag({ content: '.van-picker-column__wrapper { transition-duration: 60s !important }' })
  await swipe(wheels.getByText('28日'), { y: 90 })
  await wheels.getByRole('button', { name: '确定' }).tap()
  await expect.poll(() => start.innerText()).not.toContain('2026-02-28')
})

test("the browser's search finds rows of a long list that haven't been scrolled to yet", async () => {
  const { page, token } = await journey.signedIn(DESKTOP)
  for (let n = 1; n <= 60; n++) await journey.call('updateMemo', { title: `第${n}条`, content: '<p>字</p>' }, { token })
  await page.goto('/pages/memo/listMemo')
  await page.getByText('第60条').waitFor()
  expect(await page.getByText('第1条', { exact: true }).count()).toBe(0)
  // The focus leaves the page, for example to the browser's search field.
  await page.evaluate(() => document.body.appendChild(document.createElement('iframe')).contentWindow!.focus())
  await page.getByText('第1条', { exact: true }).waitFor()
})

test('a long list continues when the rest arrives while the user is at its end', async () => {
  const { page, token } = await journey.signedIn()
  for (let n = 1; n <= 100; n++) await journey.call('updateMemo', { title: `第${n}条`, content: '<p>字</p>' }, { token })
  let arrive = () => {}
  const late = new Promise<void>((done) => (arrive = done))
  let asked = 0
  await page.route('**/memo/appList*', async (route) => {
    if (asked++) await late
    await route.continue()
  })
  await page.goto('/pages/memo/listMemo')
  const list = screen(page, 'memo/listMemo')
  const rowsAtEnd = async () => {
    await list.locator('.long-list-end').evaluate(async (end) => {
      end.scrollIntoView()
      for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame)
    })
    return list.getByText(/^第\d+条$/).count()
  }
  await expect.poll(rowsAtEnd).toBe(40)
  expect(await rowsAtEnd()).toBe(40)
  arrive()
  await expect.poll(rowsAtEnd).toBe(100)
})

test('a tab disappears immediately when another one is opened', async () => {
  const { page } = await journey.signedIn({ reducedMotion: 'no-preference' })
  const home = screen(page, 'index/index')
  await home.getByText('类别').waitFor()
  const whenCovered = await home.evaluateHandle((home) => ({
    visibility: new Promise((done) =>
      new MutationObserver(() => done(getComputedStyle(home).visibility)).observe(home, { attributes: true }),
    ),
  }))
  await page.getByRole('navigation').getByRole('button', { name: '我的' }).tap()
  expect(await whenCovered.evaluate(({ visibility }) => visibility)).toBe('hidden')
})

const isInSight = (part: Locator) =>
  part.evaluate((part) => {
    const { x, y, width, height } = part.getBoundingClientRect()
    return part.contains(document.elementFromPoint(x + width / 2, y + height / 2))
  })

test.each([DESKTOP, { viewport: { width: 320, height: 568 } }])(
  'the sign-in shows its button and its check box on $viewport',
  async (options) => {
    const page = await journey.phone(options)
    await page.goto('/')
    for (const part of [page.getByRole('checkbox'), page.getByRole('button', { name: '登 录' })])
      await expect.poll(() => isInSight(part)).toBe(true)
  },
)

test('a sheet can be pulled down by its head, asks first if something was typed, and closes before the screen does', async () => {
  const { page } = await journey.signedIn()
  await page.goto('/pages/recipe/materials')
  const library = screen(page, 'recipe/materials')
  const sheet = page.getByRole('dialog', { name: '新增主材' })
  const question = page.getByRole('alertdialog', { name: '还没有保存' })
  const open = () => library.getByRole('button', { name: '添加主材' }).last().tap()
  const pull = (y: number) => swipe(sheet.getByRole('heading', { name: '新增主材' }), { y, rest: 100 })
  await open()
  await pull(40)
  await pull(150)
  await sheet.waitFor({ state: 'detached' })
  await open()
  await sheet.getByPlaceholder('请输入主材名称').fill('盐')
  await pull(150)
  await question.getByRole('button', { name: '继续编辑' }).tap()
  await question.waitFor({ state: 'detached' })
  await page.goBack()
  await question.getByRole('button', { name: '离开' }).tap()
  await sheet.waitFor({ state: 'detached' })
  await library.getByPlaceholder('搜索主材名称...').waitFor()
})

test('after a change, a long press is about the record as it is now', async () => {
  const { page, token } = await journey.signedIn()
  await journey.call('updateBook', { name: '边城', author: '沈从' }, { token })
  await page.goto('/pages/read/bookShelf')
  const [shelf, editor] = [screen(page, 'read/bookShelf'), screen(page, 'read/addBook')]
  await button(shelf, '网格').tap()
  for (const author of ['沈从', '沈从文']) {
    await longPress(shelf.getByText('边城'))
    await page.getByText('编辑书籍').last().tap()
    await expect.poll(() => editor.getByLabel('作者').inputValue()).toBe(author)
    await editor.getByLabel('作者').fill('沈从文')
    await button(editor, '保存书籍').tap()
    await editor.waitFor({ state: 'detached' })
  }
})

test('a picture and a colour that were tapped stay if the sheet is closed beside it, and only then count as typed', async () => {
  const { page } = await journey.signedIn()
  const sheet = page.getByRole('dialog')
  async function closeBeside() {
    await sheet.tap({ trial: true })
    // Within this time, it would be the second half of the double tap that has opened the sheet.
    await page.waitForTimeout(300)
    await page.touchscreen.tap(195, 20)
    await sheet.waitFor({ state: 'detached' })
  }
  const [list, plan] = [screen(page, 'saveMoney/saveMoneyList'), screen(page, 'saveMoney/addSaveMoney')]
  await page.goto('/pages/saveMoney/saveMoneyList')
  await button(list, '创建计划').tap()
  const look = button(plan, '选择图标')
  const shown = () => look.evaluate((tile) => [tile.querySelector('img')?.getAttribute('src'), tile.style.getPropertyValue('--colour')])
  await look.locator('img').waitFor()
  const suggested = await shown()
  await look.tap()
  await closeBeside()
  await button(plan, '返回').tap()
  await plan.waitFor({ state: 'detached' })

  await button(list, '创建计划').tap()
  await look.tap()
  for (const name of ['图标', '颜色']) await sheet.getByRole('radiogroup', { name }).getByRole('radio').nth(2).tap()
  await closeBeside()
  const chosen = await shown()
  expect(chosen.filter((part, i) => part && part !== suggested[i])).toHaveLength(2)

  await page.goto('/pages/wish/addWish')
  await page.getByRole('button', { name: '选择颜色' }).tap()
  await sheet.getByRole('radio').nth(20).tap()
  const colour = await sheet.locator('.chosen').getAttribute('style')
  await closeBeside()
  expect(await page.getByRole('button', { name: '选择颜色' }).locator('i').first().getAttribute('style')).toBe(colour)
})

test("the browser's own menu, which some browsers open after a long press, doesn't cover the sheet, and the next tap works", async () => {
  const { page, token } = await journey.signedIn()
  await journey.call('updateLink', { url: 'a.cn' }, { token })
  await page.goto('/pages/website/listWebsite')
  await longPress(page.getByText('a.cn').first())
  const sheet = page.getByRole('dialog')
  const isPrevented = () => sheet.evaluate((it) => !it.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true })))
  expect(await isPrevented()).toBe(true)
  await button(sheet, '取消').tap()
  await sheet.waitFor({ state: 'detached' })
})

test('with the keyboard, a sheet opens once, closes with Escape and returns the focus, and a cleared field keeps it', async () => {
  const { page, token } = await journey.signedIn(DESKTOP)
  await journey.call('updateLink', { url: 'a.cn' }, { token })
  await page.goto('/pages/website/listWebsite')
  const more = screen(page, 'website/listWebsite').getByRole('button', { name: '更多' })
  await more.focus()
  await page.keyboard.press('Enter')
  await page.getByRole('dialog').waitFor()
  await page.keyboard.press('Enter')
  expect(await page.getByRole('dialog').count()).toBe(1)
  await page.keyboard.press('Escape')
  await expect.poll(() => page.getByRole('dialog').count()).toBe(0)
  await expect.poll(() => more.evaluate((button) => button === document.activeElement)).toBe(true)

  const search = page.getByRole('searchbox')
  await search.fill('b')
  await page.getByRole('button', { name: '清除', exact: true }).click()
  await page.keyboard.type('a')
  expect(await search.inputValue()).toBe('a')
})

test('with a mouse, a schedule gets the last colour, the week can be dragged, and a link is deleted with a right click', async () => {
  const { page, token } = await journey.signedIn(DESKTOP)
  await journey.call('updateLink', { url: 'a.cn' }, { token })
  await page.getByRole('navigation').getByRole('button', { name: '事项' }).click()
  const tab = screen(page, 'nav/matter')
  await tab.getByRole('button', { name: '添加日程' }).click()
  const editor = screen(page, 'tarbar/addTimeLine')
  await editor.getByLabel('日程名称').fill('写作')
  const colours = editor.getByRole('radiogroup', { name: '颜色' })
  const last = colours.getByRole('radio').last()
  await colours.hover()
  await page.mouse.wheel(0, 4000)
  await expect.poll(() => isInSight(last)).toBe(true)
  await last.click()
  await editor.getByRole('button', { name: '保存', exact: true }).click()
  await tab.getByText('写作').waitFor()

  await tab.locator('.ring').hover()
  await page.mouse.down()
  await page.mouse.move(400, (await tab.locator('.ring').boundingBox())!.y + 30, { steps: 10 })
  await page.mouse.up()
  await tab.getByText('暂无安排').waitFor()

  await page.getByRole('navigation').getByRole('button', { name: '应用' }).click()
  await page.getByRole('button', { name: '网址' }).click()
  await page.getByText('a.cn').first().click({ button: 'right' })
  for (const name of ['删除', '确定']) await page.getByRole('button', { name }).click()
  await page.getByText('还没有收藏网址').waitFor()
})

test('with the keyboard, a set of choices is one stop, the wheels turn and say their value, and hidden pages never get the focus', async () => {
  const { page, token } = await journey.signedIn()
  for (const [name, type] of Object.entries({ 餐饮: 1, 交通: 1, 工资: 0 })) await journey.call('updateBillType', { name, type }, { token })
  await page.clock.setFixedTime(new Date('2026-03-30T10:00:00+08:00'))
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key)
  }
  const focused = (role: 'tab' | 'button' | 'radio' | 'slider', name: string) =>
    expect.poll(() => page.getByRole(role, { name }).evaluateAll((found) => found.some((one) => one === document.activeElement))).toBe(true)

  await page.goto('/pages/bill/addBill')
  await button(page, '餐饮').waitFor()
  await page.getByRole('tab', { name: '支出' }).focus()
  await press('Tab')
  await focused('button', '餐饮')
  await press('ArrowRight', 'ArrowDown', 'Tab')
  await focused('button', '选择账户')
  await button(page, '1').focus()
  expect(await page.getByRole('tab', { name: '支出' }).getAttribute('aria-selected')).toBe('true')

  await page.goto('/pages/tarbar/addTimeLine?time=2026-03-30')
  const start = page.getByRole('button', { name: /2026-0/ })
  await start.tap()
  await button(page, '确定').focus()
  await press('Tab', 'Tab', 'ArrowUp', 'Tab')
  await focused('slider', '开始日期 日')
  await expect.poll(() => page.getByRole('slider', { name: '开始日期 日' }).getAttribute('aria-valuetext')).toBe('28日')
  await press('PageUp')
  await button(page, '确定').press('Enter')
  await expect.poll(() => start.innerText()).toContain('2026-02-18')

  await page.goto('/pages/mood/listMood')
  await page.getByRole('button', { name: '3月30日 周一，今天' }).focus()
  await press('ArrowUp', 'ArrowRight')
  await focused('button', '3月24日 周二')
  await button(page, '上一个月').press('Enter')
  await page.getByRole('button', { name: '2月24日 周二' }).waitFor()
})

test('a card works as a button for Enter and the space bar, its menu opens once, and the chosen screen comes to the front', async () => {
  const { page, token } = await journey.signedIn(DESKTOP)
  const today = new Date().toLocaleDateString('sv', { timeZone: 'Asia/Shanghai' })
  await journey.call('updateGirth', { time: today, waistline: 70 }, { token })
  await page.goto('/pages/bodyCircumference/listBodyCircumference')
  const card = screen(page, 'bodyCircumference/listBodyCircumference').getByRole('button', { name: today })
  const menu = page.getByRole('dialog')
  for (const key of ['Enter', ' ']) {
    await card.press(key)
    await button(menu, '取消').press(key)
    await menu.waitFor({ state: 'detached' })
    await expect.poll(() => card.evaluate((card) => card === document.activeElement)).toBe(true)
  }
  await card.press('Enter')
  await menu.getByRole('button', { name: '编辑' }).press('Enter')
  await screen(page, 'bodyCircumference/addBodyCircumference').waitFor()
  await menu.waitFor({ state: 'detached' })
})

test('a new screen names the window, moves the focus to its heading, and returns it afterwards', async () => {
  const { page } = await journey.signedIn()
  const focused = () => page.evaluate(() => document.activeElement?.textContent)
  await page.getByRole('button', { name: '网址' }).tap()
  await expect.poll(focused).toBe('网址收藏')
  expect(await page.title()).toBe('网址收藏 · Tessaly')
  await page.goBack()
  await expect.poll(focused).toBe('网址')
  expect(await page.title()).toBe('Tessaly')
})

test('keys can scroll a screen that has just opened, although its heading has the focus', async () => {
  const { page } = await journey.signedIn({ ...DESKTOP, viewport: { width: 800, height: 400 } })
  await page.getByRole('button', { name: '记运动' }).press('Enter')
  await page.locator('h1:focus', { hasText: '记运动' }).waitFor()
  await page.getByText('今天没有计划').waitFor()
  await page.keyboard.press('PageDown')
  const main = screen(page, 'sport/listSport').getByRole('main')
  await expect.poll(() => main.evaluate(({ scrollTop }) => scrollTop)).toBeGreaterThan(100)
})

test('digits from a real keyboard reach the number pad, but not while a note is being typed', async () => {
  const { page } = await journey.signedIn({ ...DESKTOP, locale: 'de-DE' })
  await page.goto('/pages/bill/addBill')
  const amount = page.getByRole('status', { name: '金额' })
  await amount.waitFor()
  await page.keyboard.type('12,5+3.01')
  await page.keyboard.press('Backspace')
  await page.keyboard.type('=')
  await expect.poll(() => amount.innerText()).toContain('15.5')
  await page.getByLabel('备注').fill('')
  await page.keyboard.type('2026')
  expect(await page.getByLabel('备注').inputValue()).toBe('2026')
  expect(await amount.innerText()).toContain('15.5')
})

test('the controls of a form can be reached if the phone shows everything at twice its size', async () => {
  const { page } = await journey.signedIn({ viewport: { width: 195, height: 422 } })
  for (const [path, role, name] of [
    ['habit/addHabit', 'button', '增加'],
    ['me/remindSound', 'switch', '习惯打卡声音'],
  ] as const) {
    await page.goto(`/pages/${path}`)
    const control = screen(page, path).getByRole(role, { name })
    const right = () => control.evaluate((element) => element.getBoundingClientRect().right)
    await expect.poll(right, { message: path }).toBeLessThanOrEqual(195)
  }
})
