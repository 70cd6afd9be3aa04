import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { sql } from '../server/store'
import { screen, useJourney } from './journey'
import { leaveApp } from './touch'

const journey = useJourney()
const PIN = '246801'

const lock = (page: Page) => page.locator('[data-path="/pages/common/lock"]')
const me = (page: Page) => screen(page, 'nav/me')
const openMe = (page: Page) => page.getByRole('navigation').getByRole('button', { name: '我的' }).tap()

async function setPin(page: Page, pin = PIN) {
  await openMe(page)
  await me(page).getByRole('switch', { name: '密码保护' }).tap()
  await page.getByRole('textbox', { name: '应用密码' }).fill(pin)
  await page.getByRole('button', { name: '确定开启' }).tap()
}
/** A phone whose app is locked after the lock was set up on the Me tab. */
async function lockable() {
  const phone = await journey.signedIn()
  await setPin(phone.page)
  await phone.page.getByText('设置成功').waitFor()
  return phone
}
async function unlock(page: Page, pin = PIN) {
  await lock(page).getByLabel('密码').pressSequentially(pin)
  await page.getByRole('status').getByText('欢迎回来').waitFor()
  expect(await lock(page).count()).toBe(0)
}

test("a PIN locks the app, is never stored on the phone, and can't be bypassed with an address", async () => {
  const { page, id, token } = await journey.signedIn()
  await setPin(page, '246')
  await page.getByText('请输入4-6位数字').waitFor()
  await page.getByRole('button', { name: '取消' }).tap()
  expect(await me(page).getByRole('switch').getAttribute('aria-checked')).toBe('false')
  await setPin(page)
  await page.getByText('设置成功').waitFor()
  await me(page).getByText('立即').waitFor()
  expect(await page.evaluate(() => JSON.stringify({ ...localStorage, ...sessionStorage }))).not.toContain(PIN)
  const sealed = journey.house.store.one<{ lockPassword: string }>(sql`SELECT "lockPassword" FROM "serviceUser" WHERE "id" = ${id}`)!
  expect(sealed.lockPassword).toBeTruthy()
  expect(sealed.lockPassword).not.toContain(PIN)

  await journey.call('updateLink', { url: 'secret.example' }, { token })
  const secondTab = await page.context().newPage()
  for (const [window, address] of [
    [page, '/pages/common/lock'],
    [page, '/pages/login/login'],
    [secondTab, '/pages/website/listWebsite'],
  ] as const) {
    await window.goto(address)
    await lock(window).getByText('应用已锁定').waitFor()
    for (let i = 0; i < 3; i++) {
      await window.evaluate(() => history.back())
      await window.waitForTimeout(100)
    }
    // Nothing below it was even drawn.
    expect(await window.locator('[data-path]').evaluateAll((screens) => screens.map((screen) => screen.dataset.path))).toEqual([
      '/pages/common/lock',
    ])
  }

  await secondTab.close()
  await page.goto('/pages/website/listWebsite')
  await lock(page).getByLabel('密码').pressSequentially('111111')
  await page.getByText('密码错误，请重试').waitFor()
  await expect.poll(() => lock(page).getByLabel('密码').inputValue()).toBe('')
  await unlock(page)
  await screen(page, 'website/listWebsite').getByText('secret.example').first().waitFor()

  await page.goBack()
  await openMe(page)
  await me(page).getByRole('switch').tap()
  await page.getByText('已关闭').waitFor()
  await page.reload()
  await me(page).getByText('小明').waitFor()
})

test("the screens below the lock can't remove it", async () => {
  const { page } = await lockable()
  await page.getByRole('navigation').getByRole('button', { name: '应用' }).tap()
  await page.getByRole('button', { name: '网址' }).tap()
  const list = screen(page, 'website/listWebsite')
  const editor = screen(page, 'website/addWebsite')
  await list.getByRole('button', { name: '添加网址' }).tap()
  await editor.getByLabel('网址链接').fill('a.cn')
  await editor.getByRole('button', { name: '添加网址' }).tap()
  // The app is locked when the screen would go back after saving.
  await page.getByText('保存成功').waitFor()
  await leaveApp(page)
  await page.waitForTimeout(1000)
  expect(await lock(page).isVisible()).toBe(true)
  expect(await editor.isVisible()).toBe(false)
  await page.goBack()
  await unlock(page)
  // It was saved once, and isn't left open to be saved again.
  await list.getByText('共 1 个网址').waitFor()
  await expect.poll(() => editor.count()).toBe(0)

  // The sign-in expires while the app is locked.
  let expire = () => {}
  const expired = new Promise<void>((done) => (expire = done))
  await page.route('**/link/appList*', async (route) => {
    await expired
    await route.fulfill({ json: { code: 300, msg: '登录失效' } })
  })
  const asked = page.waitForRequest('**/link/appList*')
  await list.getByText('a.cn').first().tap()
  await editor.getByLabel('网址链接').waitFor()
  await page.goBack()
  await asked
  await leaveApp(page)
  expire()
  await expect.poll(() => page.evaluate(() => localStorage.getItem('tessaly:user'))).toBeNull()
  await page.waitForTimeout(300)
  expect(await lock(page).isVisible()).toBe(true)
  expect(await page.getByRole('button', { name: '登 录' }).isVisible()).toBe(false)
  await unlock(page)
  await page.getByRole('button', { name: '登 录' }).waitFor()
})

test('a widget opens its screen once, and only after the PIN', async () => {
  const { page } = await lockable()
  const tap = (path: string, section = '') =>
    page.evaluate(
      (link) => {
        window.tessalyArguments = link
        dispatchEvent(new Event('newintent'))
      },
      `vidodezizo://widget/open?path=${encodeURIComponent(path)}&section=${section}`,
    )
  const list = screen(page, 'website/listWebsite')
  await leaveApp(page)
  await tap('/pages/website/listWebsite')
  await page.waitForTimeout(1500)
  expect(await list.count()).toBe(0)
  await unlock(page)
  await list.waitFor()

  // The app is locked between the tap and the screen.
  await tap('/pages/me/theme?from=widget')
  await leaveApp(page)
  await page.waitForTimeout(1200)
  await unlock(page)
  await screen(page, 'me/theme').waitFor()
  await page.goBack()
  await tap('/pages/me/theme?from=widget')
  await tap('/pages/website/addWebsite?url=<b>x</b>')
  await page.waitForTimeout(1500)
  await expect.poll(() => page.locator('[data-path]:not(.covered)').last().getAttribute('data-path')).toBe('/pages/website/listWebsite')

  // This is a part of the screen that is already open.
  await page.goBack()
  await page.getByRole('navigation').getByRole('button', { name: '事项' }).tap()
  const quadrants = screen(page, 'nav/matter').getByRole('tab', { name: '四象限' })
  await quadrants.waitFor()
  await tap('/pages/nav/matter', 'quadrant')
  await expect.poll(() => quadrants.getAttribute('aria-selected')).toBe('true')
})

test('on iOS, the widget plug-in reports the screen once and gets the token once', async () => {
  const { page, token, id } = await journey.signedIn()
  await page.addInitScript(() => {
    let link: object = { path: '/pages/me/theme', time: 1 }
    const calls: unknown[] = []
    const recorder = (name: string) => (data: object, done: (answer: unknown) => void) => {
      if (name === 'clearPendingWidgetDeepLink') link = {}
      if (name !== 'getPendingWidgetDeepLink') calls.push([name, data])
      done(link)
    }
    const names = ['getPendingWidgetDeepLink', 'clearPendingWidgetDeepLink', 'updateAuth']
    window.tessalyPlugins = { TimelineWidget: Object.fromEntries(names.map((name) => [name, recorder(name)])) }
    Object.assign(window, { calls })
  })
  await page.goto('/?platform=ios')
  await screen(page, 'me/theme').waitFor()
  await leaveApp(page)
  await page.waitForTimeout(1000)
  expect(await page.evaluate(() => (window as unknown as { calls: unknown[] }).calls)).toEqual([
    ['updateAuth', { token, userId: String(id) }],
    ['clearPendingWidgetDeepLink', {}],
  ])
  expect(await screen(page, 'me/theme').count()).toBe(1)
})

test('if the PIN was forgotten, only the account that has set the lock can open it', async () => {
  const page = await journey.phone()
  const register = async (mail: string) => {
    await journey.call('getMailCode', { mail })
    const code = /\d{6}/.exec(journey.mails.at(-1)!.text)![0]
    await journey.call('registerUser', { mail, password: 'abc123', code })
  }
  await register('ming@example.cn')
  await register('hong@example.cn')
  await page.goto('/')
  const signIn = screen(page, 'login/login')
  await signIn.getByLabel('邮箱').fill('ming@example.cn')
  await signIn.getByLabel('密码', { exact: true }).fill('abc123')
  await signIn.getByRole('checkbox').tap()
  await signIn.getByRole('button', { name: '登 录' }).tap()
  await setPin(page)
  await page.getByText('设置成功').waitFor()
  // The phone stays locked after the user was signed out. The next user doesn't see what it remembers of the previous one.
  await page.evaluate(() => {
    localStorage.removeItem('tessaly:user')
    localStorage.setItem('tessaly:grade_selected_person_name', '"小宝"')
  })
  await page.reload()
  await lock(page).getByRole('button', { name: '忘记密码?' }).tap()
  await lock(page).getByRole('button', { name: '重新登录' }).tap()
  for (const [mail, answer] of [
    ['hong@example.cn', '请用开启密码保护的账号登录'],
    ['ming@example.cn', '密码保护已关闭'],
  ] as const) {
    await lock(page).getByLabel('邮箱').fill(mail)
    await lock(page).getByLabel('密码').fill('abc123')
    await lock(page).getByRole('button', { name: '登录并关闭密码保护' }).tap()
    await page.getByText(answer).waitFor()
  }
  expect(await page.evaluate(() => localStorage.getItem('tessaly:grade_selected_person_name'))).toBeNull()
  await page.reload()
  await openMe(page)
  await me(page).getByText('ming').waitFor()
})

test('the lock of an account that was deleted elsewhere opens with the PIN, or by deleting everything on the phone', async () => {
  async function orphaned() {
    const { page, token, id } = await lockable()
    await page.evaluate(async () => {
      localStorage.setItem('tessaly:loveTimeViewMode', '"list"')
      const opening = indexedDB.open('tessaly-kept-by-hand')
      await new Promise((done) => (opening.onsuccess = done))
      opening.result.close()
    })
    await journey.call('deleteUser', {}, { token, id })
    await leaveApp(page)
    return page
  }
  async function left(page: Page) {
    await page.reload()
    await page.getByRole('button', { name: '登 录' }).waitFor()
    return page.evaluate(async () => [
      localStorage.getItem('tessaly:loveTimeViewMode'),
      (await indexedDB.databases()).some(({ name }) => name === 'tessaly-kept-by-hand'),
    ])
  }

  const owner = await orphaned()
  await lock(owner).getByLabel('密码').pressSequentially(PIN)
  await expect.poll(() => owner.evaluate(() => localStorage.getItem('tessaly:app_lock_password')), { timeout: 20_000 }).toBeNull()
  expect(await left(owner)).toEqual(['"list"', true])

  const finder = await orphaned()
  await lock(finder).getByRole('button', { name: '忘记密码?' }).tap()
  await lock(finder).getByRole('button', { name: '清除数据' }).tap()
  await finder.getByRole('button', { name: '登 录' }).waitFor()
  expect(await left(finder)).toEqual([null, false])
})

test('the lock is removed with its account', async () => {
  const { page } = await lockable()
  await me(page).getByText('小明').tap()
  for (const name of ['注销账号', '继续']) await page.getByRole('button', { name }).tap()
  await page.getByRole('checkbox').tap()
  await page.getByRole('button', { name: '确认注销' }).tap()
  await page.getByRole('button', { name: '登 录' }).waitFor()
  await page.reload()
  await page.getByRole('button', { name: '登 录' }).waitFor()
  expect(await lock(page).count()).toBe(0)
})
