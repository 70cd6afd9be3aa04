import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { killablePhone } from './killablePhone'
import { button } from './reading'
import { doubleTap, swipe } from './touch'

const journey = useJourney()

const dialog = (page: Page) => page.getByRole('dialog')

async function addGoal(page: Page, name: string) {
  await button(page, '+ 新建目标').tap()
  await page.getByLabel('目标名称').fill(name)
  // By the second tap, the sheet has gone, and the tap would press what is below it.
  await doubleTap(button(page, '保存'), 100)
  await dialog(page).waitFor({ state: 'detached' })
  return page.getByRole('article').filter({ hasText: name })
}
async function checkIn(day: Locator, status: string, note = '') {
  const sheet = dialog(day.page())
  await day.tap()
  await sheet.getByRole('radio', { name: status }).tap()
  await sheet.getByRole('textbox').fill(note)
  await button(sheet, '确定').tap()
  await sheet.waitFor({ state: 'detached' })
}

test('the last cycle of the year includes the last days of December, and survives a killed browser', async () => {
  const phone = killablePhone(journey)
  async function launch(day: string) {
    const page = await phone.start(`${day}T09:00:00+08:00`)
    await page.goto('/pages/tenday/tendayList')
    return page
  }
  const first = await launch('2026-12-17')
  const goal = await addGoal(first, '早起')
  expect(await button(goal, '第2天 未打卡').isDisabled()).toBe(true)
  await checkIn(button(goal, '今日打卡 ✓'), '最小版本', '七点半')
  await phone.kill()

  const page = await launch('2026-12-27')
  await page.getByText('今天是第 10 天').waitFor()
  expect(await button(page, '下一个').isDisabled()).toBe(true)
  await checkIn(button(page, '今日打卡 ✓'), '顺利完成')
  await button(page, '第10天 完成').waitFor()
  await page.getByText('进度 15%').waitFor()
  expect(await button(page, '今日打卡 ✓').count()).toBe(0)
  await button(page, '第1天 最小版本').tap()
  expect(await dialog(page).getByRole('textbox').inputValue()).toBe('七点半')
  await button(page, '取消').tap()

  // The user comes back to the app in the new year.
  await page.clock.setFixedTime('2027-01-01T09:00:00+08:00')
  await button(page, '全年回顾').tap()
  await button(screen(page, 'tenday/review'), '返回').tap()
  await page.getByText('今天是第 1 天').waitFor()
  await page.getByText('还没有目标').waitFor()
})

test('goals are stored by cycle and summarised in the drawer and the review, and a summary is written and changed', async () => {
  const { page } = await journey.signedIn()
  await page.clock.setFixedTime('2026-01-14T09:00:00+08:00')
  await button(page, '36*10').tap()
  const [list, review, summary] = [screen(page, 'tenday/tendayList'), screen(page, 'tenday/review'), screen(page, 'tenday/summary')]
  await button(list, '下一个').tap()
  await list.getByText('未开始').waitFor()
  await addGoal(page, '以后再说')
  expect([await button(list, '复盘').count(), await button(list, '第1天 未打卡').isDisabled()]).toEqual([0, true])

  await button(list, '2026年 · 36个10天').tap()
  await dialog(page).getByText('第1个10天').tap()
  const [run, read] = [await addGoal(page, '跑步'), await addGoal(page, '读书')]
  await checkIn(button(run, '第1天 未打卡'), '顺利完成')
  await checkIn(button(run, '第10天 未打卡'), '跳过')
  await checkIn(button(run, '第10天 跳过'), '最小版本')
  await checkIn(button(read, '第1天 未打卡'), '顺利完成')
  await button(list, '2026年 · 36个10天').tap()
  await button(page, '第1个10天 1.1 - 1.10 13%').waitFor()
  await page.goBack()
  await button(read, '删除目标').tap()
  await button(page.getByRole('alertdialog'), '确定').tap()
  await read.waitFor({ state: 'detached' })

  await button(list, '全年回顾').tap()
  expect(await review.locator('.summary-card').innerText()).toMatch(/15%\s+目标数\s+2\s+达标周期\s+0/)
  await button(review, '第1个10天').tap()
  await button(page, '查看/编辑复盘').tap()
  // A scroll that begins on the slider leaves it alone.
  await swipe(summary.getByRole('slider'), { y: -100 })
  expect(await summary.getByRole('slider').inputValue()).toBe('70')
  await summary.getByRole('slider').fill('0')
  await summary.getByLabel('做得好的地方').fill('开了个头')
  await button(summary, '保存复盘').tap()
  await summary.waitFor({ state: 'detached' })
  await button(review, '第1个10天').tap()
  await page.getByRole('alertdialog').getByText('开了个头').waitFor()
  await button(page, '查看/编辑复盘').tap()
  expect(await summary.getByRole('slider').inputValue()).toBe('0')
})

test('a summary survives a reload, and if the phone refuses a write, the user is told and the text stays', async () => {
  const { page } = await journey.signedIn()
  await page.goto('/pages/tenday/summary?cycle=12&year=2025')
  await page.getByLabel('其他想法').fill('还没写完')
  await page.reload()
  await page.getByText('2025年 · 4.21 - 4.30').waitFor()
  await page.evaluate(() => {
    const put = IDBObjectStore.prototype.put
    IDBObjectStore.prototype.put = function (...entry) {
      if (this.name !== 'drafts') throw new Error('no room')
      return put.apply(this, entry)
    }
  })
  await button(page, '保存复盘').tap()
  await page.getByText('保存失败').waitFor()
  expect(await page.getByLabel('其他想法').inputValue()).toBe('还没写完')
})

test('if two tabs change a goal and a summary, both changes are kept, and the user is asked about the same field', async () => {
  const { page } = await journey.signedIn()
  await page.goto('/pages/tenday/tendayList')
  await addGoal(page, '跑步')
  const other = await page.context().newPage()
  await other.goto('/pages/tenday/tendayList')
  for (const tab of [page, other]) await button(tab, '编辑目标').tap()
  await page.getByLabel('目标名称').fill('慢跑')
  await other.getByLabel('最小版本（选填）').fill('换上跑鞋')
  for (const tab of [page, other]) await button(tab, '保存').tap()
  await page.getByRole('article').filter({ hasText: '慢跑' }).getByText('最小版本：换上跑鞋').waitFor()

  // Both users change its name. The second one is asked, and the next tap decides.
  for (const [tab, name] of [
    [page, '快走'],
    [other, '散步'],
  ] as const) {
    await button(tab, '编辑目标').tap()
    await tab.getByLabel('目标名称').fill(name)
  }
  for (const tab of [page, other]) await button(tab, '保存').tap()
  await other.getByText('目标名称：这里“散步”，那边“快走”').waitFor()
  await button(other, '保存这里的').tap()
  await page.getByRole('article').filter({ hasText: '散步' }).waitFor()

  for (const tab of [page, other]) await tab.goto('/pages/tenday/summary?cycle=2&year=2025')
  await other.getByLabel('可以改进的').fill('早点睡')
  await page.getByLabel('做得好的地方').fill('每天都去了')
  for (const tab of [page, other]) {
    await button(tab, '保存复盘').tap()
    await tab.getByText('保存成功').waitFor()
  }
  await page.goto('/pages/tenday/summary?cycle=2&year=2025')
  await expect.poll(() => page.getByLabel('做得好的地方').inputValue()).toBe('每天都去了')
  expect(await page.getByLabel('可以改进的').inputValue()).toBe('早点睡')
})
