import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { button, shows } from './reading'
import { UNTIL_TOLD } from './slowNetwork'
import { doubleTap, leaveApp, longPress, swipe } from './touch'

const NOW = new Date('2026-03-04T10:00:00+08:00')
const journey = useJourney({ clock: () => NOW })

const homeOf = (page: Page) => screen(page, 'score/listMainScore')
const cell = (page: Page, task: string, name: string) => button(homeOf(page).getByRole('group', { name: task }), name)
const balances = (page: Page, text: string) => shows(homeOf(page).locator('.summary-card'), text)
async function mark(page: Page, task: string, name: string, choice: string) {
  await cell(page, task, name).tap()
  await button(page, choice).tap()
}
function gate() {
  let open!: () => void
  const opened = new Promise<void>((done) => (open = done))
  return { open, opened }
}
async function phone() {
  const account = await journey.signedIn()
  await account.page.clock.setFixedTime(NOW)
  return account
}

test('a parent creates an activity and marks the week, and the child joins on another phone and exchanges points for a prize', async () => {
  const [{ page: parent, token }, { page: child }] = await Promise.all([phone(), phone()])
  const list = screen(parent, 'score/leftActivityList')
  await button(parent, '积分奖惩').tap()
  await parent.getByPlaceholder('请输入活动名称').fill('暑假 & 100%')
  await doubleTap(button(parent, '创建'))

  const tasks = screen(parent, 'score/activityChooseScoreList')
  await list.getByText('任务配置').tap()
  for (const [name, score] of Object.entries({ 刷牙: '05', 作业: '20' })) {
    await button(tasks, '添加任务').tap()
    await parent.getByPlaceholder('请输入任务名称').fill(name)
    await parent.getByPlaceholder('请输入分数').fill(score)
    await doubleTap(button(parent, '保存'))
    // What is created here belongs to the activity.
    await tasks.getByRole('checkbox', { name, checked: true }).waitFor()
  }
  // The choice is still there after a reload. A second tap doesn't undo the first one while that is being saved.
  await parent.reload()
  for (const name of ['刷牙', '作业']) {
    await doubleTap(tasks.getByRole('checkbox', { name }))
    await tasks.getByRole('checkbox', { name, checked: false }).waitFor()
  }
  // A tap immediately after a double tap would count as its second half.
  await parent.waitForTimeout(400)
  const slow = gate()
  await parent.route(/pointsEvents\/appUpdate/, (route) => slow.opened.then(() => route.continue()))
  for (const name of ['刷牙', '作业']) await tasks.getByRole('checkbox', { name }).tap()
  slow.open()
  await expect.poll(async () => (await journey.asking(token)('listEventsList'))[0].pointsId).toMatch(/^\d+,\d+$/)
  await parent.goto('/pages/score/leftActivityList')

  const prizes = screen(parent, 'score/activityChooseGoodsList')
  await list.getByText('奖品配置').tap()
  await button(prizes, '添加奖品').tap()
  await parent.getByPlaceholder('请输入奖品名称').fill('冰淇淋')
  await parent.getByPlaceholder('请输入所需积分').fill('30')
  await button(parent, '增加').tap()
  await button(parent, '保存').tap()
  await prizes.getByRole('checkbox', { checked: true }).waitFor()
  await button(prizes, '返回').tap()
  await shows(list, '我创建的活动1暑假&100%当前显示人员管理0人任务配置2项奖品配置1个')
  await button(list, '邀请').tap()
  await parent.getByText('识别码已复制').waitFor()
  const code = await parent.evaluate(() => navigator.clipboard.readText())

  await button(child, '积分奖惩').tap()
  await button(child, '取消').tap()
  await button(child, '功能菜单').tap()
  await child.getByText('参与他人的活动').tap()
  await child.getByRole('searchbox').fill('AAAAAAAA')
  await button(child, '搜索').tap()
  await child.getByText('未找到活动').waitFor()
  await child.getByRole('searchbox').fill(` ${code} `)
  await button(child, '搜索').tap()
  await button(child, '加入').tap()
  await button(child, '返回首页').tap()
  await cell(child, '刷牙', '周一 未记录').tap()
  await child.getByText('非活动创建者，无法操作').waitFor()
  expect(await button(child, '排序').count()).toBe(0)

  await parent.goto('/pages/score/listMainScore')
  await mark(parent, '作业', '周一 未记录', '√ 加分')
  await mark(parent, '作业', '周二 未记录', '× 减分')
  await mark(parent, '作业', '周二 减分', '√ 加分')
  await mark(parent, '刷牙', '周二 未记录', '√ 加分')
  await mark(parent, '刷牙', '周二 加分', '○ 清空')
  await mark(parent, '刷牙', '周三 未记录', '× 减分')
  await balances(parent, '2026.03.02-2026.03.08第1周总剩余35排序周得分35奖励+40惩罚-5')

  // The parent's editor is open with the old stock while the child exchanges points.
  await parent.goto('/pages/score/leftGoodsList')
  await longPress(parent.getByText('冰淇淋'))
  await button(parent, '编辑').tap()
  await parent.getByPlaceholder('请输入奖品名称').fill('甜筒')
  const shop = screen(child, 'score/personGoodsList')
  await button(child, '个人中心').tap()
  await button(child, '兑换物品').tap()
  await child.route(/appExchange$/, (route) => route.fetch().then(() => route.abort()), UNTIL_TOLD)
  for (const told of ['网络请求失败', '兑换成功', '积分不足']) {
    await button(shop, '兑换').tap()
    await button(child, '确认兑换').tap()
    await child.getByText(told).waitFor()
  }
  await shows(shop, '剩余1')
  await button(parent, '保存').tap()
  await shows(screen(parent, 'score/leftGoodsList'), '甜筒x1')

  await button(shop, '返回').tap()
  await parent.goto('/pages/score/listMainScore')
  await balances(child, '总剩余5周得分35奖励+40惩罚-5')
  await balances(parent, '总剩余5排序周得分35奖励+40惩罚-5')
  await button(child, '个人中心').tap()
  await button(child, '得分记录').tap()
  await shows(screen(child, 'score/personGetScoreList'), '共3条记录刷牙2026-03-04-5作业2026-03-03+20')
  await button(parent, '个人中心').tap()
  await button(parent, '兑换记录').tap()
  await shows(screen(parent, 'score/personGoodsExchangeRecords'), '1次兑换记录甜筒2026-03-0410:00:00-30')

  await child.goto('/pages/score/leftActivityList')
  await button(child, '退出活动').tap()
  await button(child, '退出').tap()
  await child.getByText('暂无活动').waitFor()
}, 180_000)

test('a mark belongs to the child and the week that were chosen last', async () => {
  const { page, token } = await phone()
  const call = journey.asking(token)
  const eventsId = await call('updateEvents', { name: '暑假', pointsId: await call('updateLeftScore', { name: '刷牙', score: 5 }) })
  const [, personId] = [
    await call('updateLeftPerson', { eventsId, name: '朵朵' }),
    await call('updateLeftPerson', { eventsId, name: '乐乐' }),
  ]
  await page.goto('/pages/score/listMainScore')
  await swipe(cell(page, '刷牙', '周一 未记录'), { x: 200 })
  await leaveApp(page)
  const slow = gate()
  await page.route(/pointsPerson\/appChecked/, (route) => slow.opened.then(() => route.continue()))
  await button(page, '朵朵').tap()
  await page.getByRole('dialog').getByText('乐乐').tap()
  await button(page, '确定').tap()
  const marked = mark(page, '刷牙', '周日 未记录', '√ 加分')
  await page.waitForTimeout(500)
  slow.open()
  await marked
  await cell(page, '刷牙', '周日 加分').waitFor()
  expect(await call('appExchangeList', { eventsId, personId, type: 0 })).toMatchObject([{ time: '2026-03-01' }])
})

test('a mark is saved in the week that is shown, whatever the replies do, and the order and the widget follow', async () => {
  const { page, token } = await phone()
  const call = journey.asking(token)
  const tasks = [await call('updateLeftScore', { name: '刷牙', score: 5 }), await call('updateLeftScore', { name: '作业', score: 20 })]
  const eventsId = await call('updateEvents', { name: '暑假', pointsId: tasks.join() })
  const personId = await call('updateLeftPerson', { eventsId, name: '朵朵' })
  await call('updateRecords', { eventsId, personId, pointsId: tasks[0], time: '2026-03-02', score: 5 })
  await page.addInitScript(() => {
    window.tessalyPlugins = {
      TimelineWidget: { syncScorePointsData: (sent) => sessionStorage.setItem('fed', (sent as { data: string }).data) },
    }
  })

  // Having no connection isn't the same as having no activity.
  await page.route(/appByCheck/, (route) => route.abort(), { times: 1 })
  await page.goto('/pages/score/listMainScore?platform=ios')
  await button(page, '重新加载').tap()
  await cell(page, '刷牙', '周一 加分').waitFor()

  const slow = gate()
  await page.route(/appPointsList/, (route) => slow.opened.then(() => route.abort()), { times: 1 })
  await swipe(cell(page, '作业', '周二 未记录'), { x: 200 })
  await balances(page, '2026.02.23-2026.03.01')
  expect(await cell(page, '刷牙', '周一 未记录').isDisabled()).toBe(true)
  slow.open()
  await button(page, '重新加载').tap()
  await mark(page, '作业', '周日 未记录', '√ 加分')
  await balances(page, '总剩余25回本周排序周得分20')
  expect(await call('appExchangeList', { eventsId, personId, type: 0 })).toMatchObject([{ time: '2026-03-02' }, { time: '2026-03-01' }])
  await button(page, '回本周').tap()
  await cell(page, '刷牙', '周一 加分').waitFor()

  // A cell can't be changed again while the first change is being saved, because there would be nothing to clear yet.
  const late = gate()
  await page.route(/pointsRecord\/appUpdate/, (route) => late.opened.then(() => route.continue()), { times: 1 })
  await doubleTap(cell(page, '作业', '周三 未记录'))
  await button(page, '√ 加分').tap()
  await expect.poll(() => cell(page, '作业', '周三 未记录').isDisabled()).toBe(true)
  late.open()
  await mark(page, '作业', '周三 加分', '○ 清空')
  await cell(page, '作业', '周三 未记录').waitFor()

  // If the week can't be loaded after that, the marks are still right and can be changed. The totals follow later.
  await page.route(/appPointsList/, (route) => route.abort(), { times: 2 })
  await mark(page, '作业', '周三 未记录', '√ 加分')
  await mark(page, '作业', '周三 加分', '× 减分')
  await cell(page, '作业', '周三 减分').waitFor()
  await balances(page, '总剩余25排序周得分5')
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await balances(page, '总剩余5排序周得分-15')
  await mark(page, '作业', '周三 减分', '○ 清空')
  await cell(page, '作业', '周三 未记录').waitFor()

  await button(page, '排序').tap()
  await swipe(page.locator('.drag-handle').first(), { y: 90, hold: 100, rest: 400 })
  await shows(page.locator('.drag-list'), '作业刷牙')
  await button(page, '完成').tap()
  await page.getByText('排序已保存').waitFor()
  const fed = async () => JSON.parse((await page.evaluate(() => sessionStorage.getItem('fed')))!)
  await expect.poll(fed, { timeout: 20_000 }).toMatchObject({
    weekRange: '2026.03.02 - 2026.03.08',
    weekIndex: 1,
    residueScore: 25,
    total: 5,
    personId,
    roleStatus: 1,
    tasks: [
      { name: '作业', completedDays: 0 },
      { name: '刷牙', completedDays: 1, totalDays: 7 },
    ],
  })
})
