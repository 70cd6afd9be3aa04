import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { UNTIL_TOLD } from './slowNetwork'
import { longPress } from './touch'

const journey = useJourney()

test('a new user registers, signs in, and adds, edits, pins and deletes links', async () => {
  const page = await journey.phone()
  await page.goto('/')
  await page.getByRole('button', { name: '注册' }).tap()
  const form = screen(page, 'login/register')
  await form.getByLabel('邮箱').fill('ming@example.cn')
  await form.getByRole('button', { name: '获取验证码' }).tap()
  await expect.poll(() => journey.mails.length).toBe(1)
  // Phones unload the page while the user reads the mail, and copy a blank together with the code.
  await page.reload()
  await form.getByLabel('验证码').fill(` ${/\d{6}/.exec(journey.mails[0]!.text)![0]}`)
  await form.getByLabel('密码', { exact: true }).fill('abc123')
  // The reply gets lost, so the user tries again.
  await page.route('**/serviceUser/registerUser', (route) => route.fetch().then(() => route.abort()), { times: 1 })
  await form.getByRole('button', { name: '注册' }).tap()
  await page.getByText('网络请求失败').waitFor()
  await form.getByRole('button', { name: '注册' }).tap()
  await page.getByText('注册成功').waitFor()

  const signIn = screen(page, 'login/login')
  // The first sign-in screen is still below. The one with the address opens a moment later.
  await expect.poll(() => signIn.getByLabel('邮箱').inputValue()).toBe('ming@example.cn')
  await signIn.getByLabel('密码', { exact: true }).fill('abc123')
  await signIn.getByRole('button', { name: '登 录' }).tap()
  await page.getByText('请勾选登录协议').waitFor()
  await signIn.getByRole('checkbox').tap()
  // This isn't a save, so only the button shows that it takes long.
  let isSaving: boolean | undefined
  await page.route('**/loginMail', async (route) => {
    await page.waitForTimeout(600)
    isSaving = await page.getByText('保存中').isVisible()
    await route.continue()
  })
  await signIn.getByRole('button', { name: '登 录' }).tap()

  await page.getByRole('button', { name: '网址' }).tap()
  const list = screen(page, 'website/listWebsite')
  await list.getByText('还没有收藏网址').waitFor()
  expect(isSaving).toBe(false)
  const editor = screen(page, 'website/addWebsite')
  const add = async (url: string, name: string) => {
    await list.getByRole('button', { name: '添加网址' }).first().tap()
    await editor.getByLabel('网址链接').fill(url)
    await editor.getByLabel('网站名称').fill(name)
    await editor.getByRole('button', { name: '添加网址' }).tap()
    await list.getByText(name).waitFor()
  }
  await add('a.cn/?x=1&y=%2F#top', '甲站')
  await add('b.cn', '乙站')
  await list.getByText('共 2 个网址').waitFor()
  const titles = () => list.getByRole('heading', { level: 2 }).allTextContents()
  expect(await titles()).toEqual(['乙站', '甲站'])

  // The editor shows exactly what was typed.
  await list.getByText('甲站').tap()
  expect(await editor.getByLabel('网址链接').inputValue()).toBe('a.cn/?x=1&y=%2F#top')
  await editor.getByLabel('详细描述').fill('每天都看')
  await editor.getByRole('button', { name: '保存修改' }).tap()
  await expect.poll(titles).toEqual(['乙站', '每天都看'])

  // A long press on the card shows its actions, which stay when the finger is lifted.
  await longPress(list.getByText('每天都看'))
  await page.getByRole('button', { name: '置顶' }).tap()
  await expect.poll(titles).toEqual(['每天都看', '乙站'])

  await list.getByPlaceholder('搜索网址、备注').fill('B.CN')
  await list.getByText('共 1 个网址').waitFor()
  await longPress(list.getByText('乙站'))
  await page.getByRole('button', { name: '删除' }).tap()
  await page.getByRole('alertdialog').getByRole('button', { name: '取消' }).tap()
  await longPress(list.getByText('乙站'))
  await page.getByRole('button', { name: '删除' }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await list.getByText('未找到相关网址').waitFor()

  // After a reload the link is still there, and the back key leads home.
  await page.reload()
  await expect.poll(titles).toEqual(['每天都看'])

  // If the list can't be loaded again after a write, what it shows may be wrong.
  await page.route('**/link/appList**', (route) => route.abort())
  await longPress(list.getByText('每天都看'))
  await page.getByRole('button', { name: '取消置顶' }).tap()
  await page.getByText('刷新失败，看到的可能是旧内容').waitFor()
  await page.goBack()
  await page.getByText('类别').waitFor()
})

test('the sign-in keeps its colours in the night theme', async () => {
  const page = await journey.phone()
  const colours = async () => {
    await page.goto('/pages/login/login')
    await page.getByText('记录美好生活').waitFor()
    return page
      .locator('.sign-in :is(h1, .card)')
      .evaluateAll((parts) => parts.map((part) => [getComputedStyle(part).color, getComputedStyle(part).backgroundColor]))
  }
  const day = await colours()
  await page.evaluate(() => localStorage.setItem('tessaly:themeType', '"night-theme"'))
  expect(await colours()).toEqual(day)
})

test('a guest looks around and is led to the sign-in', async () => {
  const page = await journey.phone()
  await page.goto('/')
  await page.getByRole('button', { name: '暂不登录，先去逛逛' }).tap()
  await page.getByRole('button', { name: '网址' }).tap()
  await page.getByRole('button', { name: '登 录' }).waitFor()
})

test('a save that is refused or never arrives keeps what was typed', async () => {
  const { page } = await journey.signedIn()
  await page.goto('/pages/website/addWebsite')
  const editor = screen(page, 'website/addWebsite')
  await editor.getByRole('button', { name: '添加网址' }).tap()
  await page.getByText('请输入网址').waitFor()
  await editor.getByLabel('网址链接').fill('a.cn')
  await page.context().setOffline(true)
  await editor.getByRole('button', { name: '添加网址' }).tap()
  await page.getByText('保存失败').waitFor()
  expect(await editor.getByLabel('网址链接').inputValue()).toBe('a.cn')
  await page.context().setOffline(false)
  await editor.getByRole('button', { name: '添加网址' }).tap()
  await page.getByText('保存成功').waitFor()
})

test('a link whose deletion got no reply leaves the list once the server can be reached again', async () => {
  const { page, token } = await journey.signedIn()
  await journey.call('updateLink', { url: 'a.cn' }, { token })
  await page.goto('/pages/website/listWebsite')
  const list = screen(page, 'website/listWebsite')
  await page.route('**/link/appDelete/*', (route) => route.fetch().then(() => route.abort()), UNTIL_TOLD)
  await longPress(list.getByText('未命名'))
  await page.getByRole('button', { name: '删除' }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await page.getByText('网络请求失败').waitFor()
  await list.getByText('还没有收藏网址').waitFor()
})

test('after a deletion the links below close up, but not after a search', async () => {
  const { page, token } = await journey.signedIn({ reducedMotion: 'no-preference' })
  for (const info of ['丙站', '乙站', '甲站']) await journey.call('updateLink', { url: 'a.cn', info }, { token })
  await page.goto('/pages/website/listWebsite')
  const moved = await page.evaluateHandle(() => {
    const cards: string[] = []
    const { animate } = Element.prototype
    Element.prototype.animate = function (...how) {
      if (JSON.stringify(how[0]).includes('margin')) cards.push(this.querySelector('h2')!.textContent!)
      return animate.apply(this, how)
    }
    return cards
  })
  const list = screen(page, 'website/listWebsite')
  const search = list.getByPlaceholder('搜索网址、备注')
  await search.fill('丙')
  await list.getByText('共 1 个网址').waitFor()
  await search.fill('')
  await longPress(list.getByText('乙站'))
  await page.getByRole('button', { name: '删除' }).tap()
  // The test driver scrolls to anything that it can't tap yet. While the sheet slides away, that would move the question.
  await page.locator('.sheet-layer').waitFor({ state: 'detached' })
  await page.getByRole('button', { name: '确定' }).tap()
  await list.getByText('共 2 个网址').waitFor()
  expect(await moved.jsonValue()).toEqual(['丙站'])
})
