import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'

const journey = useJourney()

test('the Me tab shows unread notices, copies the account, and shares the page that the server names', async () => {
  const { page } = await journey.signedIn()
  await page.route('**/getAppUnRead*', (route) => route.fulfill({ json: { code: 200, data: 2 } }))
  await page.route('**/commonInfo/appList*', (route) =>
    route.fulfill({ json: { code: 200, data: [{ info2: 'https://example.com/app' }] } }),
  )
  await page.addInitScript(() => {
    const cards: object[] = []
    // The first attempt is refused.
    window.tessalyPlugins = { Share: { share: (card, done) => done(cards.push(card) > 1) } }
    Object.assign(window, { cards })
  })
  const info = page.waitForResponse('**/commonInfo/appList*')
  await page.goto('/pages/nav/me')
  const me = screen(page, 'nav/me')
  await me.getByRole('button', { name: '2条未读通知' }).waitFor()
  await me.getByText('微信公众号').tap()
  await page.getByText('已复制').waitFor()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('TessalyApp')

  await me.getByText('邀请好友').tap()
  await info
  const sheet = page.getByRole('dialog', { name: '分享到' })
  await sheet.getByRole('button', { name: '朋友圈' }).tap()
  await page.getByText('分享失败').waitFor()
  await sheet.getByRole('button', { name: 'QQ' }).tap()
  await page.getByText('分享成功').waitFor()
  await expect.poll(() => sheet.count()).toBe(0)
  const card = { title: 'Tessaly', summary: '记录让生活更美好！', href: 'https://example.com/app', imageUrl: '/static/logo.png' }
  expect(await page.evaluate(() => (window as unknown as { cards: object[] }).cards)).toEqual([
    { ...card, provider: 'weixin', scene: 'WXSceneTimeline' },
    { ...card, provider: 'qq' },
  ])
})
