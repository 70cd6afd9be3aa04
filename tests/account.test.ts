import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { sql } from '../server/store'
import { screen, useJourney } from './journey'
import { UNTIL_TOLD } from './slowNetwork'
import { middleOf, swipe } from './touch'

/** The fake providers confirm whoever the code names. */
const vouch = async (code: string) => ({ openId: `open-${code}`, unionId: `union-${code}` })
let ahead = 0
const journey = useJourney({ providers: { wx: vouch, qq: vouch }, clock: () => new Date(Date.now() + ahead) })

const stored = (page: Page, key: string) => page.evaluate((key) => JSON.parse(localStorage.getItem(`tessaly:${key}`)!), key)
const PNG = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==', 'base64')

async function openProfile(platform = 'browser') {
  const signedIn = await journey.signedIn()
  const { page, token, id } = signedIn
  await page.goto(`/pages/me/meDetail?platform=${platform}`)
  const profile = screen(page, 'me/meDetail')
  await profile.getByLabel('昵称').waitFor()
  return { ...signedIn, profile, detail: async () => (await journey.call('detailUser', {}, { token, id })).data }
}

async function choosePicture(page: Page) {
  const chosen = page.waitForEvent('filechooser')
  await screen(page, 'me/meDetail').getByText('点击更换头像').tap()
  await page.getByRole('button', { name: '从相册选择' }).tap()
  await (await chosen).setFiles({ name: 'a.png', mimeType: 'image/png', buffer: PNG })
  const cutting = screen(page, 'me/avatarFix')
  await cutting.locator('.cropper-view-box').waitFor()
  return cutting
}

test('a profile is edited and left while its picture is being changed, and no typed text is lost', async () => {
  const { page, profile, detail } = await openProfile()
  await profile.getByLabel('昵称').fill('100% 小满')
  await profile.getByPlaceholder('写点什么介绍一下自己吧...').fill('慢慢来')
  await profile.getByRole('button', { name: '职业' }).tap()
  await page.getByText('自主创业').tap()
  await page.getByRole('button', { name: '确定' }).tap()

  const cutting = await choosePicture(page)
  // The profile is loaded again, and what the user has typed stays.
  const anew = page.waitForResponse(/serviceUser\/detail/)
  await cutting.getByRole('button', { name: '上传' }).tap()
  await page.getByText('修改成功').waitFor()
  await expect.poll(() => cutting.count()).toBe(0)
  await anew
  expect(await profile.getByLabel('昵称').inputValue()).toBe('100% 小满')

  await profile.getByRole('button', { name: '返回' }).tap()
  await page.getByText('保存成功').waitFor()
  expect(await detail()).toMatchObject({ name: '100% 小满', info: '慢慢来', job: 2, birth: '', avatar: expect.stringMatching(/\.jpg$/) })

  // Without a connection, it is saved later.
  await page.goto('/pages/me/meDetail')
  await profile.getByLabel('昵称').fill('小满')
  await page.context().setOffline(true)
  await profile.getByRole('button', { name: '返回' }).tap()
  await page.getByText('资料未保存').waitFor()
  await page.context().setOffline(false)
  await expect.poll(detail).toMatchObject({ name: '小满', info: '慢慢来' })
})

test("if a picture can't be stored, the user is told why and can send it again", async () => {
  const { page, detail } = await openProfile()
  await page.clock.install()
  const cutting = await choosePicture(page)
  const send = cutting.getByRole('button', { name: '上传' })
  const replies = [
    [{ status: 413 }, '上传失败（413）'],
    [{ body: '<html>' }, '服务器返回格式异常'],
    [{ json: { code: 500, fileName: '/a.jpg', msg: '图片空间已用完' } }, '图片空间已用完'],
    [undefined, '上传失败，请检查网络'],
  ] as const
  for (const [reply, text] of replies) {
    await page.route('**/common/upload', (route) => (reply ? route.fulfill(reply) : route.abort()), reply ? { times: 1 } : UNTIL_TOLD)
    await send.tap()
    await page.getByText(text).waitFor()
  }
  // The server never answers, so the user waits for at most half a minute.
  await page.route('**/common/upload', () => {}, { times: 1 })
  await send.tap()
  await page.getByText('正在上传...').waitFor()
  await page.clock.runFor(30_000)
  await page.getByText('上传超时，请检查网络后重试').waitFor()
  expect((await detail()).avatar).toBe('')
  await send.tap()
  await page.getByText('修改成功').waitFor()
  expect((await detail()).avatar).toMatch(/\.jpg$/)
})

test("only a user who confirms an existing way to sign in can add or remove one, and the last one can't be removed", async () => {
  const { page, profile, detail } = await openProfile()
  await page.evaluate(() => {
    window.tessalyPlugins = {
      SignIn: { isInstalled: () => true, signIn: async () => ({ code: 'ming' }), userInfo: async () => ({ nickName: '小明' }) },
    }
  })
  await profile.getByText('至少需要绑定两种登录方式才可解绑').waitFor()
  expect(await profile.getByRole('button', { name: '解绑' }).count()).toBe(0)

  const dialog = page.getByRole('alertdialog')
  async function mailedCode() {
    const count = journey.mails.length
    await dialog.getByRole('button', { name: '获取验证码' }).tap()
    await expect.poll(() => journey.mails.length).toBe(count + 1)
    return /\d{6}/.exec(journey.mails.at(-1)!.text)![0]
  }
  await profile.getByRole('button', { name: '绑定微信' }).tap()
  const first = await mailedCode()
  await dialog.getByLabel('验证码').fill(first === '111111' ? '222222' : '111111')
  const confirm = dialog.getByRole('button', { name: '确认绑定' })
  await confirm.tap()
  await page.getByText('验证码错误或已失效').waitFor()
  expect(await detail()).toMatchObject({ unionId: null })
  await dialog.getByLabel('验证码').fill(first)
  await confirm.tap()

  // The provider confirms the user with one tap.
  await profile.getByRole('button', { name: '解绑邮箱' }).tap()
  await dialog.getByRole('button', { name: '确认解绑' }).tap()
  await page.getByText('解绑成功').waitFor()
  expect(await detail()).toMatchObject({ mail: null, unionId: 'union-ming' })

  await profile.getByRole('button', { name: '绑定邮箱' }).tap()
  await dialog.getByLabel('邮箱').fill('xiao.man@example.cn')
  const code = await mailedCode()
  await dialog.getByLabel('密码', { exact: true }).fill('abc123')
  await confirm.tap()
  await page.getByText('请输入验证码').waitFor()
  await dialog.getByLabel('验证码').fill(code)
  // The reply gets lost, so the user tries again with the same code.
  await page.route('**/serviceUser/bindMail', (route) => route.fetch().then(() => route.abort()), { times: 1 })
  await confirm.tap()
  await page.getByText('网络请求失败').waitFor()
  await confirm.tap()
  await profile.getByText('xiao.man@example.cn').waitFor()
  expect(await profile.getByRole('button', { name: '解绑' }).count()).toBe(2)

  // A browser has no provider to ask, so the mailed code is used instead.
  ahead += 60_000
  await page.evaluate(() => (window.tessalyPlugins = {}))
  await profile.getByRole('button', { name: '解绑微信' }).tap()
  await dialog.getByLabel('验证码').fill(await mailedCode())
  await dialog.getByRole('button', { name: '确认解绑' }).tap()
  await expect.poll(detail).toMatchObject({ mail: 'xiao.man@example.cn', unionId: null })
})

test("a sign-out ends the token and keeps the phone's settings, and deleting an account needs two confirmations and leaves nothing behind", async () => {
  const { page, profile, token, id } = await openProfile('android')
  const widget: unknown[] = []
  await page.exposeFunction('widgetGets', (token: string) => widget.push(token))
  await page.evaluate(() => {
    localStorage.setItem('tessaly:remindSound', '{"habit":1}')
    window.tessalyPlugins = { Habit: { setToken: Reflect.get(window, 'widgetGets') } }
  })
  await profile.getByRole('button', { name: '退出登录' }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await page.getByRole('button', { name: '登 录' }).waitFor()
  expect(await stored(page, 'user')).toBeNull()
  expect(await stored(page, 'remindSound')).toEqual({ habit: 1 })
  await expect.poll(async () => (await journey.call('listLink', {}, { token })).code).toBe(300)
  expect(widget).toEqual([''])

  const other = await openProfile()
  await other.profile.getByRole('button', { name: '注销账号' }).tap()
  await other.page.getByRole('button', { name: '继续' }).tap()
  await other.page.getByRole('button', { name: '确认注销' }).tap()
  await other.page.getByText('请勾选确认注销').waitFor()
  await other.page.getByRole('checkbox').tap()
  await other.page.getByRole('button', { name: '确认注销' }).tap()
  await other.page.getByRole('button', { name: '登 录' }).waitFor()
  const accounts = journey.house.store.all<{ userId: number }>(sql`SELECT "userId" FROM "signIn" WHERE "userId" IN (${id}, ${other.id})`)
  expect(accounts).toEqual([{ userId: id }])
})

/** What the phone still has of its last user: the child whose grades were shown, and what hasn't reached the server yet. */
const leftOnPhone = (page: Page) =>
  page.evaluate(async () => {
    const opening = indexedDB.open('tessaly')
    await new Promise((done) => (opening.onsuccess = done))
    const asked = opening.result.transaction('drafts').objectStore('drafts').getAllKeys()
    await new Promise((done) => (asked.onsuccess = done))
    opening.result.close()
    return [...Object.keys(localStorage), ...(asked.result as string[])].filter((key) => /grade|draft|unsent/.test(key)).length
  })

test.each([
  ['ended on another phone', 3],
  ['deleted', 0],
  ['deleted on another phone', 0],
] as const)('the next user of the phone finds nothing of an account whose sign-in was %s', async (how, left) => {
  const { page, profile, token, id } = await openProfile()
  await page.goto('/pages/diary/addDiary')
  await page.locator('[contenteditable=true]').fill('只有我知道')
  await expect.poll(() => leftOnPhone(page)).toBe(1)
  await page.evaluate((id) => {
    localStorage.setItem('tessaly:grade_selected_person_name', '"小宝"')
    localStorage.setItem(`tessaly:study_unsent_${id}`, '[{"planId":1,"time":"2026-03-14","achieve":"背完单词"}]')
  }, id)
  if (how === 'deleted') {
    await page.goto('/pages/me/meDetail')
    await profile.getByRole('button', { name: '注销账号' }).tap()
    await page.getByRole('button', { name: '继续' }).tap()
    await page.getByRole('checkbox').tap()
    await page.getByRole('button', { name: '确认注销' }).tap()
  } else {
    await journey.call(how === 'deleted on another phone' ? 'deleteUser' : 'signOut', {}, { token, id })
    await page.goto('/pages/grade/listGrade')
  }
  await page.getByRole('button', { name: '登 录' }).waitFor()
  await expect.poll(() => leftOnPhone(page)).toBe(left)
})

test("what one user leaves open in a second tab isn't saved for the next user", async () => {
  const { page } = await journey.signedIn()
  const left = await page.context().newPage()
  await left.goto('/pages/diary/addDiaryFinal')
  await left.locator('[contenteditable=true]').fill('只有我知道')
  await page.bringToFront()
  await journey.changeAccount(page)
  await left.getByRole('button', { name: '日记' }).tap()
  await left.getByText('今天还没有写日记').first().waitFor()
})

test('the user sorts the record books and switches one off for the home grid', async () => {
  const { page } = await journey.signedIn()
  const tiles = () => screen(page, 'index/index').locator('.tile').allTextContents()
  await expect.poll(async () => (await tiles()).slice(0, 4)).toEqual(['习惯', '目标', '愿望清单', '记事件'])
  await page.getByRole('button', { name: '功能模块' }).tap()
  const list = screen(page, 'me/meFunction')
  await list.getByRole('switch', { name: '目标' }).tap()

  const handle = (place: number) => list.locator('.drag-handle').nth(place)
  // A scroll that begins on a handle sorts nothing.
  await swipe(handle(3), { y: -60, rest: 250 })
  await swipe(handle(3), { y: (await middleOf(handle(0))).y - (await middleOf(handle(3))).y - 15, hold: 350, rest: 250 })
  await page.getByText('排序已保存').waitFor()
  await list.getByRole('button', { name: '返回' }).tap()
  await expect.poll(async () => (await tiles()).slice(0, 3)).toEqual(['记事件', '习惯', '愿望清单'])

  await page.getByRole('button', { name: '功能模块' }).tap()
  await list.getByRole('switch', { name: '习惯' }).waitFor()
  await page.context().setOffline(true)
  await list.getByRole('switch', { name: '习惯' }).tap()
  await page.getByText('网络请求失败').waitFor()
  expect(await list.getByRole('switch', { name: '习惯' }).getAttribute('aria-checked')).toBe('true')
})

test('reminder switches are stored on the phone, and the theme and settings with the account', async () => {
  const { page, token } = await journey.signedIn()
  const settings = async () => (await journey.call('listUserSet', {}, { token })).data[0]
  await page.goto('/pages/me/theme')
  await page.getByRole('radio', { name: '鹅黄模式' }).tap()
  await page.getByText('已切换到鹅黄模式').waitFor()
  // With the phone's dark mode, the night's background and light text stay until the next screen.
  await page.emulateMedia({ colorScheme: 'dark' })
  await page.locator('.phone.night-theme').waitFor()
  await expect.poll(() => page.evaluate(() => document.documentElement.style.getPropertyValue('--page'))).toBe('#2A2A2A')

  await page.goto('/pages/me/remindSound')
  await page.locator('.phone.yellow-theme').waitFor()
  const sounds = screen(page, 'me/remindSound')
  await sounds.getByRole('switch', { name: '习惯打卡声音' }).tap()
  await sounds.getByRole('switch', { name: '本地日历提醒' }).tap()
  await page.getByText('这台设备上不再响铃').waitFor()
  await page.getByRole('button', { name: '确定' }).tap()
  expect(await stored(page, 'remindSound')).toEqual({ habit: 1, target: 0, calendarReminder: 0 })
  await sounds.getByRole('button', { name: '返回' }).tap()
  await expect.poll(settings).toMatchObject({ theme: 3, notice: 1, warnBell: 0, warnShake: 0 })
})
