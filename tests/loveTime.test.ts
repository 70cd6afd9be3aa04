import type { Locator, Page, Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { killablePhone, whenKept } from './killablePhone'
import { textOf } from './reading'
import { leaveApp, longPress, swipe } from './touch'
import { UNTIL_TOLD } from './slowNetwork'

const journey = useJourney()

const at = (page: Page, moment: string) => page.clock.setFixedTime(`2026-${moment.replace(' ', 'T')}+08:00`)
const button = (within: Page | Locator, name: string | RegExp) => within.getByRole('button', { name }).last()
const card = (page: Page, text: string) => page.locator('.ring-page:not([inert]) .item').filter({ hasText: text })

async function dayPage(moment: string, records: object[] = []) {
  const { page, token } = await journey.signedIn()
  for (const record of records) await journey.call('updateTime', { itemType: 'time', ...record }, { token })
  await at(page, moment)
  await button(page, '记时间').tap()
  const stored = async (queryDay: string) => (await journey.call('listTimeList', { queryDay }, { token })).data
  return { page, token, stored }
}

test('a timer continues after a reload, with the page closed and past midnight, and each part of its record is counted once', async () => {
  const first = await dayPage('05-02 22:00:20')
  let { page } = first
  await button(page, '记录时间').tap()
  await page.getByText('暂无活动，请先添加习惯、目标或日程').waitFor()
  await button(page, '添加').tap()
  await page.getByLabel('分类名称').fill('夜读')
  await button(page, '保存分类').tap()
  await button(page.getByRole('dialog'), '夜读').tap()
  await page.getByText('开始计时：夜读').waitFor()

  await at(page, '05-02 23:02:25')
  await page.reload()
  await page.getByText('1时02分05秒').waitFor()
  await button(page, '记录时间').tap()
  await button(page, /夜读.*计时中/).tap()
  await page.getByText('该活动正在计时中').waitFor()

  const phone = page.context()
  await page.close()
  page = await phone.newPage()
  await at(page, '05-03 01:00:10')
  await page.goto('/pages/loveTime/loveTime')
  await page.getByText('2时59分50秒').waitFor()
  await button(page, '完成夜读').tap()
  // The reply is lost and the timer goes on, but there is still only one record.
  await page.route('**/time/appUpdate', (route) => route.fetch().then(() => route.abort()), UNTIL_TOLD)
  await button(page, '保存记录').tap()
  await page.getByText('网络请求失败').waitFor()
  await page.locator('.toast').waitFor({ state: 'detached' })
  await button(page, '取消').tap()
  await at(page, '05-03 01:30:10')
  await button(page, '完成夜读').tap()
  await page.getByLabel('备注（可选）').fill('第三章')
  await phone.setOffline(true)
  await button(page, '保存记录').tap()
  await page.getByText('网络请求失败').waitFor()
  await phone.setOffline(false)
  await button(page, '保存记录').tap()
  await expect.poll(() => textOf(card(page, '夜读'))).toBe("00:00 01:30 夜读 自定义 跨天 1h30' 第三章")
  await page.getByRole('timer').waitFor({ state: 'detached' })
  expect(await first.stored('2026-05-02')).toMatchObject([{ startTime: '2026-05-02 22:00:20', endTime: '2026-05-03 01:30:10' }])

  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await swipe(card(page, '夜读'), { x: 170 })
  await expect.poll(() => textOf(card(page, '夜读'))).toBe('22:00 24:00 夜读 自定义 跨天 2h 第三章')
  await button(page, '切换视图').tap()
  await button(page, '周视图').tap()
  await button(page.getByRole('group', { name: '2026-05-02' }), '夜读 22:00 跨').waitFor()
  await longPress(button(page.getByRole('group', { name: '2026-05-03' }), '夜读 00:00 跨'))
  await button(page.getByRole('alertdialog', { name: '删除记录' }), '取消').tap()

  await button(page, '统计').tap()
  const count = screen(page, 'loveTime/count')
  await count.getByText("日统计已记录 1h30'，完整度 6%，夜读占比最高，未记录 22h30'。").waitFor()
  await count.getByRole('tab', { name: '周' }).tap()
  await count.getByText("周统计已记录 3h30'，完整度 2%").waitFor()
})

test("gaps are filled in by hand, overlaps need a confirmation, and editing a note doesn't change the times", async () => {
  const { page, token, stored } = await dayPage('05-03 15:00:00', [
    { name: '睡觉', startTime: '2026-05-02 23:00:00', endTime: '2026-05-03 02:00:00' },
    { name: '电话', startTime: '2026-05-03 10:00:10', endTime: '2026-05-03 10:00:50' },
    { name: '午饭', startTime: '2026-05-03 12:00:00', endTime: '2026-05-03 13:00:00' },
  ])
  await journey.call('updateTarget', { name: '读十本书', num: 10, step: 1 }, { token })
  await card(page, '电话').getByRole('button').tap()
  await page.getByPlaceholder('添加备注...').fill('很短')
  await button(page, '保存修改').tap()
  await page.getByText('保存成功').waitFor()
  expect((await stored('2026-05-03'))[0]).toMatchObject({
    remark: '很短',
    startTime: '2026-05-03 10:00:10',
    endTime: '2026-05-03 10:00:50',
  })
  await page.getByText('1时0分').waitFor()
  await button(page, '关闭').tap()

  await card(page, '未记录').nth(1).getByRole('button').tap()
  await button(page, '保存记录').tap()
  await page.getByText('请选择活动').waitFor()
  await button(page, '选择活动').tap()
  await page.getByRole('tab', { name: '目标' }).tap()
  await button(page, '读十本书').tap()
  await page.getByRole('group', { name: '结束时间' }).getByText('01分').tap()
  await page.getByText('2时1分').waitFor()
  await button(page, '保存记录').tap()
  await page.getByText('该时段与已有记录「电话 10:00-10:00、午饭 12:00-13:00」重叠，确定保存吗？').waitFor()
  await button(page, '仍然保存').tap()
  await expect.poll(() => textOf(card(page, '读十本书'))).toBe("10:00 12:01 读十本书 目标 2h1'")
  await page.goBack()
  await page.getByRole('dialog').waitFor({ state: 'detached' })

  // This also works for a record that started the evening before.
  await card(page, '未记录').first().getByRole('button').tap()
  await page.getByRole('group', { name: '开始时间' }).getByText('01时').tap()
  await button(page, '选择活动').tap()
  await page.getByRole('tab', { name: '目标' }).tap()
  await button(page, '读十本书').tap()
  await button(page, '保存记录').tap()
  await page.getByText('该时段与已有记录「睡觉 23:00-02:00」重叠，确定保存吗？').waitFor()
  await button(page.getByRole('alertdialog'), '取消').tap()
  await page.goBack()
  await button(page.getByRole('alertdialog', { name: '还没有保存' }), '离开').tap()
  await page.getByRole('dialog').waitFor({ state: 'detached' })

  await longPress(card(page, '电话').getByRole('button'))
  await button(page.getByRole('alertdialog'), '删除').tap()
  await card(page, '电话').waitFor({ state: 'detached' })
  expect(await stored('2026-05-03')).toMatchObject([{ name: '读十本书', itemType: 'target', remark: '' }, { name: '午饭' }])
})

test('a sheet that is open on two phones saves the times that it shows, and a reload keeps the hour that it continues with', async () => {
  const account = await journey.signedIn()
  const meeting = { itemType: 'time', name: '开会', startTime: '2026-05-03 10:00:00', endTime: '2026-05-03 11:00:00' }
  await journey.call('updateTime', meeting, account)
  const [phone, tablet] = [account.page, await journey.secondPhone(account)]
  for (const [page, end, length] of [
    [phone, '12时', '2时0分'],
    [tablet, '01分', '1时1分'],
  ] as const) {
    await at(page, '05-03 15:00:00')
    await page.goto('/pages/loveTime/loveTime')
    await card(page, '开会').getByRole('button').tap()
    await page.getByRole('group', { name: '结束时间' }).getByText(end).tap()
    await page.getByText(length).waitFor()
  }
  await button(phone, '保存修改').tap()
  await button(phone, '保存记录').waitFor()
  await phone.reload()
  await button(phone, '保存记录').waitFor()

  await tablet.getByPlaceholder('添加备注...').fill('周会')
  await button(tablet, '保存修改').tap()
  await button(tablet, '用那边的').tap()
  await button(tablet, '保存记录').waitFor()
  const { data } = await journey.call('listTimeList', { queryDay: '2026-05-03' }, account)
  expect(data).toMatchObject([{ endTime: '2026-05-03 12:00:00', remark: '周会' }])
})

test("a record of no length isn't saved, and a study entry is edited in its own book", async () => {
  const { page, token, stored } = await dayPage('05-03 15:00:00')
  await journey.call('updateHabit', { name: '练字' }, { token })
  await button(page, '记录时间').tap()
  await button(page, '练字').tap()
  await button(page, '完成练字').tap()
  await page.getByText('计时不足1分钟（当前0秒），是否继续保存？').waitFor()
  await button(page, '保存').tap()
  await button(page, '保存记录').tap()
  await page.getByText('结束时间需大于开始时间').waitFor()
  await button(page.getByRole('dialog'), '取消').tap()
  await button(page, '取消练字').tap()
  await button(page, '取消计时').tap()
  await page.getByRole('timer').waitFor({ state: 'detached' })
  expect(await stored('2026-05-03')).toEqual([])

  const times = { startTime: '2026-05-03 00:00:00', endTime: '2026-05-03 01:00:00' }
  const study = { id: 'plan-4', itemType: 'plan', itemId: 2, itemLogId: 4, name: '背单词', ...times }
  await page.route('**/time/appList', (route) => route.fulfill({ json: { code: 200, msg: '', data: [study] } }))
  await page.reload()
  await longPress(card(page, '学习计划').getByRole('button'))
  await page.getByText('请在学习计划中管理该记录').waitFor()
  await card(page, '学习计划').getByRole('button').tap()
  await screen(page, 'studyPlan/studyCalTime').waitFor()
})

test("after coming back, the app shows today, even if loading is slow, and a day that can't be loaded isn't shown as empty", async () => {
  const { page } = await dayPage('05-03 15:00:00')
  const title = (text: string) => page.getByRole('heading', { name: text }).waitFor()
  await card(page, '未记录').waitFor()
  await page.getByRole('button', { name: '5月1日' }).tap()
  await button(page, '分类').tap()
  await page.getByText('暂无自定义分类').waitFor()

  // Both the change of the day and the return to the app ask the server. The first reply arrives after the second request was sent.
  const held: Route[] = []
  await page.route('**/time/appList', (route) => void held.push(route))
  await page.goBack()
  await expect.poll(() => held.length).toBe(2)
  await Promise.all([page.waitForEvent('requestfinished', (request) => request === held[0]!.request()), held[0]!.continue()])
  await page.evaluate(() => new Promise((done) => setTimeout(done, 100)))
  await held[1]!.continue()
  await page.unroute('**/time/appList')
  await title('5月3日')

  await page.context().setOffline(true)
  await swipe(card(page, '未记录'), { x: -170 })
  await page.getByText('加载失败').waitFor()
  await title('5月3日')

  // In the morning, the first load may fail, too.
  const failed = page.waitForEvent('requestfailed', (request) => request.url().endsWith('/time/appList'))
  await leaveApp(page, () => at(page, '05-04 07:00:00'))
  await failed
  const loaded = page.waitForEvent('requestfinished', (request) => request.url().endsWith('/time/appList'))
  await page.context().setOffline(false)
  await loaded
  await title('5月4日')
})

test("timers continue after the browser was killed, a note comes back for its own timer, and a saved timer doesn't come back", async () => {
  const account = journey.account()
  for (const name of ['练字', '听书']) await journey.call('updateHabit', { name }, account)
  const phone = killablePhone(journey, account)
  async function launch(moment: string) {
    const page = await phone.start(`2026-${moment}+08:00`)
    await page.goto('/pages/loveTime/loveTime')
    return page
  }
  let page = await launch('05-31T23:30:00')
  for (const name of ['练字', '听书']) {
    await button(page, '记录时间').tap()
    await button(page.getByRole('dialog'), name).tap()
    await page.getByText(`开始计时：${name}`).waitFor()
  }
  await phone.kill()

  page = await launch('06-01T00:45:05')
  await expect.poll(() => page.getByRole('timer').allInnerTexts()).toEqual(['1时15分05秒', '1时15分05秒'])
  await button(page, '完成练字').tap()
  const note = () => page.getByLabel('备注（可选）')
  await note().fill('两页')
  await page.reload()
  expect(await note().inputValue()).toBe('两页')
  // The reloaded page writes the draft to the disk again.
  await whenKept(page, '两页')
  await phone.kill()

  page = await launch('06-01T01:00:00')
  await button(page, '完成听书').tap()
  expect(await note().inputValue()).toBe('')
  await button(page, '取消').tap()
  // Only what was typed comes back. The timer has continued since.
  await button(page, '完成练字').tap()
  await button(page, '恢复').tap()
  await button(page, '保存记录').tap()
  await page.getByText('记录成功').waitFor()
  // It disappears from the screen once it has been deleted from the disk.
  await expect.poll(() => page.getByRole('timer').count()).toBe(1)
  await phone.kill()

  page = await launch('06-01T01:15:00')
  await expect.poll(() => page.getByRole('timer').allInnerTexts()).toEqual(['1时45分00秒'])
  await expect.poll(() => textOf(card(page, '练字'))).toBe('00:00 01:00 练字 习惯 跨天 1h 两页')
})

test('the first suggestion can be saved without changes, even after a reload', async () => {
  const { page, token, stored } = await dayPage('05-03 15:20:30')
  await journey.call('updateMatter', { title: '写周报' }, { token })
  async function chooseMatter() {
    await button(page, '选择活动').tap()
    await page.getByRole('tab', { name: '四象限' }).tap()
    await button(page.getByRole('dialog', { name: '选择活动' }), '写周报').tap()
  }
  await button(page, '记录时间').tap()
  await page.getByRole('tab', { name: '手动' }).tap()
  await page.getByPlaceholder('添加备注...').fill('初稿')
  await page.reload()
  await chooseMatter()
  await button(page, '保存记录').tap()
  await page.getByText('保存成功').waitFor()
  await button(page, '关闭').tap()
  const picture = card(page, '写周报').locator('img')
  await expect.poll(() => picture.evaluate((img: HTMLImageElement) => img.naturalWidth)).toBeGreaterThan(0)

  await at(page, '05-03 16:00:10')
  await card(page, '未记录').last().getByRole('button').tap()
  // An activity that is created for the record is chosen in it.
  await button(page, '选择活动').tap()
  await button(page.getByRole('dialog', { name: '选择活动' }), '添加').tap()
  await page.getByLabel('分类名称').fill('写作')
  await button(page, '保存分类').tap()
  await button(page, '写作').waitFor()
  // If the start is turned past the end and back, the end comes back with it.
  const hours = page.getByRole('group', { name: '开始时间' }).locator('.van-picker-column').first()
  for (const hour of ['16', '15']) {
    await hours.getByText(hour).tap()
    await hours.locator('.van-picker-column__item--selected', { hasText: hour }).waitFor()
  }
  await button(page, '保存记录').tap()
  await expect
    .poll(() => stored('2026-05-03'))
    .toMatchObject([
      { startTime: '2026-05-03 14:20:00', endTime: '2026-05-03 15:20:00', remark: '初稿' },
      { startTime: '2026-05-03 15:20:00', endTime: '2026-05-03 16:00:00', name: '写作' },
    ])

  // Looking at a tab isn't an unsaved change, so the next visit starts without a question.
  await button(page, '关闭').tap()
  await button(page, '记录时间').tap()
  await page.getByRole('tab', { name: '手动' }).tap()
  for (const path of ['/', '/pages/loveTime/loveTime']) await page.goto(path)
  await button(page, '记录时间').tap()
  await button(page.getByRole('dialog'), '写周报').tap()
  await page.getByText('开始计时：写周报').waitFor()
})
