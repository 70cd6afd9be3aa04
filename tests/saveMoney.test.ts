import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { pickDay } from './picking'
import { button, formRow } from './reading'
import { doubleTap, longPress } from './touch'

const journey = useJourney()
const tile = (detail: Locator, day: string) => detail.locator(`button:has([datetime="${day}"])`)

test('a rising plan is made, checked into, changed to months, archived and restored', async () => {
  const { page } = await journey.signedIn()
  await page.clock.setFixedTime('2026-01-31T10:00:00+08:00')
  await button(page, '存钱罐').tap()
  const list = screen(page, 'saveMoney/saveMoneyList')
  const editor = screen(page, 'saveMoney/addSaveMoney')
  const detail = screen(page, 'saveMoney/saveMoneyBookDetail')
  await button(list, '创建计划').tap()
  await editor.getByLabel('计划名称').fill('旅行 & 100% #1')
  await editor.getByRole('tab', { name: '递增' }).tap()
  await editor.getByLabel('初始金额').fill('1')
  await button(editor, '创建计划').tap()
  await page.getByText('请选择开始日期').waitFor()
  await pickDay(formRow(page, '开始日期'))
  await editor.getByText('¥66,795').waitFor()
  await button(editor, '创建计划').tap()

  await list.getByText('旅行 & 100% #1').tap()
  for (const day of ['2026-01-31', '2026-02-01', '2026-02-02']) await tile(detail, day).tap()
  await detail.getByText('实际 6').waitFor()
  await tile(detail, '2026-02-01').tap()
  await detail.getByText('¥66,791').waitFor()
  await button(detail, '返回').tap()

  await longPress(list.getByText('已存 ¥4'))
  await button(page, '编辑计划').tap()
  await editor.getByRole('tab', { name: '按月' }).tap()
  await editor.getByText('¥78').waitFor()
  await button(editor, '保存修改').tap()
  await list.getByText('5.13%').tap()
  await tile(detail, '2026-03-03').getByText('第2月').waitFor()
  await tile(detail, '2026-01-31').getByText('实际 4').tap()
  await page.getByText('这一期已存入 ¥4').waitFor()
  await button(page, '取消').tap()
  await button(detail, '返回').tap()

  await longPress(list.getByText('已存 ¥4'))
  await button(page, '归档计划').tap()
  await list.getByText('还没有存钱计划').waitFor()
  await button(list, '归档箱').tap()
  const archive = screen(page, 'saveMoney/archiveMoneyBookList')
  await archive.getByText('已存 ¥4').tap()
  expect(await tile(detail, '2026-03-03').isDisabled()).toBe(true)
  await button(detail, '返回').tap()
  await longPress(archive.getByText('已存 ¥4'))
  await button(page, '取消归档').tap()
  await archive.getByText('归档箱空空如也').waitFor()
})

test('a free deposit outlasts a failed save, is stored once, moved and deleted; the widget follows', async () => {
  const { page, token } = await journey.signedIn()
  await journey.call('updateSavePlan', { name: '备用金', planType: 3, targetAmount: 100 }, { token })
  await page.addInitScript('tessalyPlugins = { TimelineWidget: { syncSaveMoneyData: (sent) => (window.sent = sent) } }')
  await page.clock.setFixedTime('2026-03-14T10:00:00+08:00')
  await page.goto('/pages/saveMoney/saveMoneyList?platform=ios')
  await page.getByText('备用金').tap()
  const sent = await page.evaluate<{ data: string; token: string }>('sent')
  expect([sent.token, JSON.parse(sent.data)]).toMatchObject([
    token,
    { allTarget: 100, plans: [{ name: '备用金', haveAmount: 0, planType: 3 }] },
  ])

  const detail = screen(page, 'saveMoney/saveMoneyBookDetail')
  const sheet = page.getByRole('dialog', { name: '记录存款' })
  await button(detail, '添加记录').tap()
  await sheet.getByLabel('存入金额').fill('150')
  await page.route('**/saveMoney/appUpdate', (route) => route.fulfill({ json: { code: 500, msg: '稍后再试' } }), { times: 1 })
  await button(sheet, '保存记录').tap()
  await page.getByText('稍后再试').waitFor()
  await doubleTap(button(sheet, '保存记录'))
  await detail.getByText('¥-50').waitFor()
  await tile(detail, '2026-03-14').tap()
  await pickDay(formRow(page, '存入日期'), 13)
  await button(sheet, '保存记录').tap()
  await tile(detail, '2026-03-13').getByText('累计 150').tap()
  await button(sheet, '删除记录').tap()
  await button(page, '删除').tap()
  await detail.getByText('¥0', { exact: true }).waitFor()
})

test('a week of free amounts takes a quick amount, and 0 empties it', async () => {
  const { page, token } = await journey.signedIn()
  const plan = { name: '零钱', planType: 1, planWay: 2, targetAmount: 500, startDate: '2026-03-01', endDate: '2026-03-31' }
  const { data: id } = await journey.call('updateSavePlan', plan, { token })
  await page.goto(`/pages/saveMoney/saveMoneyBookDetail?id=${id}`)
  const week = tile(screen(page, 'saveMoney/saveMoneyBookDetail'), '2026-03-08')
  await week.tap()
  await page.getByRole('radio', { name: '¥200' }).tap()
  await button(page, '确认存入').tap()
  await week.getByText('累计 200').tap()
  await page.getByRole('textbox', { name: '存入金额' }).fill('0')
  await button(page, '确认存入').tap()
  await week.getByText('累计 -').waitFor()
})

test('the second half of a double tap does not undo a check-in that is stored already', async () => {
  const { page, token } = await journey.signedIn()
  const plan = { name: '零钱', dayAmount: 10, targetAmount: 30, startDate: '2026-03-01', endDate: '2026-03-03' }
  const { data: id } = await journey.call('updateSavePlan', plan, { token })
  await page.clock.install({ time: '2026-03-01T10:00:00+08:00' })
  await page.goto(`/pages/saveMoney/saveMoneyBookDetail?id=${id}`)
  const detail = screen(page, 'saveMoney/saveMoneyBookDetail')
  const first = tile(detail, '2026-03-01')
  await first.waitFor()
  await page.clock.pauseAt('2026-03-01T11:00:00+08:00')
  await first.tap()
  await first.getByText('实际 10').waitFor()
  await detail.getByText('33.33%').waitFor()
  await first.tap({ force: true })
  await page.clock.resume()
  await tile(detail, '2026-03-02').tap()
  await tile(detail, '2026-03-02').getByText('实际 20').waitFor()
})

test('months into a daily plan, today stands in sight below the summary, and the first day can still be reached', async () => {
  const { page, token } = await journey.signedIn()
  const plan = { name: '零钱', dayAmount: 10, targetAmount: 3650, startDate: '2026-01-01', endDate: '2026-12-31' }
  const { data: id } = await journey.call('updateSavePlan', plan, { token })
  await page.clock.setFixedTime('2026-05-20T10:00:00+08:00')
  await page.goto(`/pages/saveMoney/saveMoneyBookDetail?id=${id}`)
  const detail = screen(page, 'saveMoney/saveMoneyBookDetail')
  const today = (await tile(detail, '2026-05-20').boundingBox())!
  expect(today.y + today.height).toBeLessThan(844)
  expect((await detail.getByText('已存金额').boundingBox())!.y).toBeGreaterThan(0)
  for (const earlier of [135, 126, 90]) await button(detail, `更早的 ${earlier} 期`).tap()
  await tile(detail, '2026-01-01').tap()
  await tile(detail, '2026-01-01').getByText('实际 10').waitFor()
})
