import { writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { button, shows } from './reading'
import { doubleTap } from './touch'

const journey = useJourney()
const PNG = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==', 'base64')

test('feedback with a picture is sent once and appears in the history', async () => {
  const { page } = await journey.signedIn()
  await page.goto('/pages/me/meServiceHis')
  const history = screen(page, 'me/meServiceHis')
  await history.getByRole('button', { name: '去反馈' }).tap()
  const form = screen(page, 'me/meService')
  await form.getByRole('button', { name: '提交反馈' }).tap()
  await page.getByText('请输入问题描述').waitFor()
  await form.getByLabel('问题描述').fill('  字太小了 ')
  const chosen = page.waitForEvent('filechooser')
  await form.getByRole('button', { name: '添加图片' }).tap()
  const picture = join(tmpdir(), 'tessaly-journey.png')
  writeFileSync(picture, PNG)
  await (await chosen).setFiles(picture)
  await form.getByText('已上传 1/1 张').waitFor()
  await doubleTap(form.getByRole('button', { name: '提交反馈' }))
  await history.getByText('字太小了').waitFor()
  expect(await history.getByText('字太小了').count()).toBe(1)
  await expect
    .poll(() =>
      history
        .getByRole('button', { name: '第1张图片' })
        .locator('img')
        .evaluate((image: HTMLImageElement) => image.naturalWidth),
    )
    .toBe(1)
})

test('the history of feedback is loaded page by page and by state', async () => {
  const { page, token } = await journey.signedIn()
  for (let i = 1; i <= 23; i++) await journey.call('updateUserSuggest', { issue: `第${i}条` }, { token })
  await page.goto('/pages/me/meServiceHis')
  const history = screen(page, 'me/meServiceHis')
  await expect
    .poll(
      async () => {
        await history.locator('main').evaluate((list) => list.scrollTo(0, list.scrollHeight))
        return history.locator('article').count()
      },
      { timeout: 20_000 },
    )
    .toBe(23)
  await shows(history, '没有更多了')
  await history.getByRole('radio', { name: '全部 23' }).waitFor()
  await history.getByRole('radio', { name: '已处理' }).tap()
  await shows(history, '没有这个状态的反馈')
})

test('on Android, the app explains why it needs the album until that is allowed, and a refusal opens nothing', async () => {
  const { page } = await journey.signedIn()
  await page.addInitScript('tessalyPlugins = { Permissions: { has: (name) => name === window.held } }')
  await page.goto('/pages/me/meService?platform=android')
  let opened = 0
  page.on('filechooser', () => opened++)
  const why = page.getByRole('alertdialog', { name: '存储权限说明' })
  for (const answer of ['取消', '继续']) {
    await button(page, '添加图片').tap()
    await why.waitFor()
    expect(opened).toBe(0)
    await button(why, answer).tap()
    await why.waitFor({ state: 'detached' })
  }
  await expect.poll(() => opened).toBe(1)
  await page.evaluate('window.held = "android.permission.WRITE_EXTERNAL_STORAGE"')
  await button(page, '添加图片').tap()
  await expect.poll(() => opened).toBe(2)
})

test('a desktop browser is signed in by the phone that scans its code', async () => {
  const desktop = await journey.phone({ viewport: { width: 1280, height: 800 }, isMobile: false, hasTouch: false })
  let uuid = ''
  await desktop.route('**/appQrCode', async (route) => {
    const response = await route.fetch()
    uuid = (await response.json()).data.uuid
    await route.fulfill({ response })
  })
  await desktop.goto('/')
  await desktop.getByAltText('登录二维码').waitFor()

  const { page } = await journey.signedIn()
  await page.goto('/pages/me/meWinScan')
  await page.evaluate((text) => {
    window.tessalyPlugins = { Scanner: { scan: (_options, done) => done(text) } }
  }, `tessaly://login?uuid=${uuid}`)
  await screen(page, 'me/meWinScan').getByRole('button', { name: '点击扫码' }).tap()
  await page.getByRole('button', { name: '确认登录' }).tap()
  await page.getByText('你已成功登录电脑端').waitFor()
  await desktop.getByText('类别').waitFor()
})

test('notices are marked as read, and the manual, agreements and contacts open', async () => {
  const { page } = await journey.signedIn()
  await page.goto('/pages/me/news')
  const news = screen(page, 'me/news')
  await news.getByLabel('未读').waitFor()
  await news.getByText('欢迎使用 Tessaly').tap()
  await screen(page, 'me/newsDetail').getByText('系统通知').waitFor()
  await page.goBack()
  await expect.poll(() => news.getByLabel('未读').count()).toBe(0)
  await page.goto('/pages/me/userManualList')
  await screen(page, 'me/userManualList').getByText('网址').tap()
  await screen(page, 'me/userManual').getByText('长按卡片').waitFor()
  await page.goto('/pages/me/about')
  await screen(page, 'me/about').getByText('检查更新').tap()
  await page.getByText('当前已是最新版本').waitFor()
  await screen(page, 'me/about').getByText('隐私政策').tap()
  await screen(page, 'me/agreement').getByText('密码只保存其摘要').waitFor()
})
