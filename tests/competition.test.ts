import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { killablePhone } from './killablePhone'
import { button } from './reading'
import { doubleTap } from './touch'

const journey = useJourney()

const team = (page: Page, name: string) => screen(page, 'competition/listCompetition').getByRole('group', { name })

async function start(page: Page) {
  await page.getByLabel('队伍A').fill('红队')
  await page.getByLabel('队伍B').fill(' ')
  expect(await button(page, '开始比赛').isDisabled()).toBe(true)
  await page.getByLabel('队伍B').fill('蓝队')
  await button(page, '开始比赛').tap()
}
async function score(page: Page, red: number, blue: number) {
  for (let i = 0; i < red + blue; i++) await button(team(page, i < red ? '红队' : '蓝队'), '加一分').tap()
}
async function end(page: Page, how: string) {
  await button(page, how).tap()
  await button(page, '确认结束').tap()
}

test('a match is scored, ends in a draw and is in the history, even if the browser is killed during and after it', async () => {
  const phone = killablePhone(journey, journey.account())
  async function launch() {
    const page = await phone.start('2025-03-07T23:30:00Z')
    await page.goto('/')
    await page.getByRole('button', { name: '记比赛' }).tap()
    return page
  }
  let page = await launch()
  await start(page)
  expect(await button(team(page, '红队'), '减一分').isDisabled()).toBe(true)
  await score(page, 1, 1)
  await button(page, '结束本局').tap()
  await page.getByText('双方分数相同，不能结束本局').waitFor()
  await score(page, 2, 0)
  await button(team(page, '红队'), '减一分').tap()
  await end(page, '结束本局')
  await page.getByText('当前局: 2 / 3').waitFor()
  // The history is read after all earlier writes.
  await button(page, '历史记录').tap()
  await page.getByText('暂无比赛记录').waitFor()
  await phone.kill()

  page = await launch()
  await page.getByText('第1局 2 - 1').waitFor()
  await score(page, 0, 1)
  await end(page, '结束本局')
  await score(page, 1, 1)
  await end(page, '结束比赛')
  await button(page, '关闭').tap()
  // The point was a mistake. Without it, the game continues as before.
  await button(team(page, '红队'), '减一分').tap()
  await score(page, 1, 0)
  await end(page, '结束比赛')
  await doubleTap(button(page, '保存记录'))
  await page.getByText('比赛记录已保存').waitFor()
  expect(await page.getByLabel('队伍A').inputValue()).toBe('红队')
  await phone.kill()

  page = await launch()
  await button(page, '历史记录').tap()
  await page.getByRole('button', { name: '红队 vs 蓝队 2025-03-08 07:30 · 乒乓球 3 - 3' }).tap()
  await expect.poll(() => page.getByRole('dialog').innerText()).toMatch(/获胜队伍:\s+平局[^]*第3局\s+1 - 1$/)
}, 120_000)

test('after clearing the history, only new matches are in it, and a match continues after leaving the screen, unless it is cancelled', async () => {
  const { page } = await journey.signedIn()
  const history = screen(page, 'competition/hisCompetition')
  await page.getByRole('button', { name: '记比赛' }).tap()
  await start(page)
  await end(page, '提前结束')
  await button(page, '保存记录').tap()
  await button(page, '历史记录').tap()
  await history.getByText('0 - 0').waitFor()
  await button(page, '清空记录').tap()
  await button(page, '确认清空').tap()
  await history.getByText('暂无比赛记录').waitFor()
  await button(history, '返回').tap()

  await button(page, '开始比赛').tap()
  await score(page, 0, 2)
  await end(page, '提前结束')
  await button(page, '保存记录').tap()
  await button(page, '开始比赛').tap()
  await end(page, '提前结束')
  await button(page, '新比赛').tap()
  expect(await page.getByLabel('队伍A').inputValue()).toBe('')
  await start(page)
  await score(page, 0, 1)
  await button(page, '返回').tap()
  await screen(page, 'competition/listCompetition').waitFor({ state: 'detached' })
  await page.getByRole('button', { name: '记比赛' }).tap()
  await end(page, '提前结束')
  await page.getByRole('dialog').getByText('第1局 0 - 1').waitFor()
  await button(page, '新比赛').tap()
  await button(page, '不保存').tap()
  await button(page, '历史记录').tap()
  await expect.poll(() => history.locator('.record-value').allInnerTexts()).toEqual(['0 - 2'])
})
