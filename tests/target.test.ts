import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { pickDay } from './picking'
import { button, formRow, scrollTo, sheet } from './reading'
import { doubleTap } from './touch'

const journey = useJourney()
const NOW = '2026-03-14T21:00:00+08:00'
const MARCH = { startTime: '2026-03-01', endTime: '2026-03-31' }

test('a first target goes up in tenths to its end and down again, and a step gets a note and another time', async () => {
  const { page } = await journey.signedIn()
  await page.clock.setFixedTime(NOW)
  await button(page, '目标').tap()
  const list = screen(page, 'target/listTarget')
  await button(list, '创建第一个目标').tap()
  const editor = screen(page, 'target/addTarget')
  await editor.getByLabel('目标名称').fill('跑步 & 走路 #1')
  await editor.getByLabel('目标总量').fill('1')
  await editor.getByRole('textbox', { name: '每次增量' }).fill('0.1')
  await pickDay(formRow(page, '开始时间'), 14)
  // The picker starts with a day that can be saved.
  await pickDay(formRow(page, '结束时间'))
  await button(editor, '保存目标').tap()

  const stepSheet = sheet(page, '更新进度')
  for (let n = 1; n <= 10; n++) {
    await button(list, '增加进度').tap()
    await button(stepSheet, '确定').tap()
    await list.getByText(`${n / 10}/1`).waitFor()
    await stepSheet.waitFor({ state: 'detached' })
  }
  await list.getByRole('tab', { name: /已完成\s*1/ }).tap()
  await button(list, '增加进度').tap()
  await page.getByText('目标已完成').waitFor()

  // If a step doesn't arrive, it stays in the form, and a double tap only saves one.
  await button(list, '减少进度').tap()
  await stepSheet.getByRole('textbox', { name: '增量' }).fill('0.25')
  await stepSheet.getByLabel('记录心得').fill('记多了')
  await page.route('**/targetLog/appUpdate', (route) => route.fulfill({ json: { code: 500, msg: '稍后再试' } }), { times: 1 })
  await button(stepSheet, '确定').tap()
  await page.getByText('稍后再试').waitFor()
  // The step is shown, although the list can't be loaded again.
  await page.route(/target\/appList/, (route) => route.abort())
  await doubleTap(button(stepSheet, '确定'))
  await list.getByRole('tab', { name: /进行中\s*1/ }).tap()
  await list.getByText('0.75/1').tap()

  const detail = screen(page, 'target/targetDetail')
  await detail.getByText('11条').waitFor()
  expect(await detail.locator('.summary-card').innerText()).toMatch(/进行中[^]*0\.75[^]*75%[^]*剩余\s+0\.25[^]*剩余 31 天/)
  const steps = detail.getByRole('listitem')
  expect(await steps.first().innerText()).toMatch(/^11\s+−0\.25\s+75%\s+记多了/)
  await button(steps.first(), '编辑备注').tap()
  await page.getByLabel('记录心得').fill('其实是昨天')
  await pickDay(formRow(page, '记录时间'), 13)
  await button(page, '保存').tap()
  await scrollTo(detail, steps.nth(10))
  await expect.poll(() => steps.last().innerText()).toMatch(/^1\s+−0\.25\s+-25%\s+其实是昨天[^]*2026-03-13 21:00:00/)
  expect(await steps.first().innerText()).toMatch(/^11\s+\+0\.1\s+75%/)

  await button(detail, '更多').tap()
  await page.getByText('编辑目标').tap()
  expect(await editor.getByLabel('目标名称').inputValue()).toBe('跑步 & 走路 #1')
  await editor.getByLabel('目标总量').fill('1.5')
  await button(editor, '保存目标').tap()
  await detail.locator('.summary-card').getByText('50%').waitFor()
})

test('12 of 10 is completed in the list, the detail and the archive, and the target is restored and deleted', async () => {
  const { page, token } = await journey.signedIn()
  const { data: viewItemId } = await journey.call('updateTarget', { name: '读书', num: 10, step: 12, ...MARCH }, { token })
  await journey.call('updateTargetLog', { viewItemId }, { token })
  await button(page, '目标').tap()
  const [list, detail, archive] = [screen(page, 'target/listTarget'), screen(page, 'target/targetDetail'), screen(page, 'target/archive')]
  async function act(action: string) {
    await button(detail, '更多').tap()
    await page.getByRole('dialog').getByText(action).tap()
  }
  expect(await list.locator('article').innerText()).toMatch(/12\/10\s+已完成\s+120%/)
  await list.getByText('读书').tap()
  expect(await detail.locator('.summary-card').innerText()).toMatch(/读书\s+已完成[^]*100%[^]*剩余\s+0\s/)
  await act('归档目标')
  await page.getByText('已归档', { exact: true }).waitFor()
  await button(detail, '返回').tap()
  await list.getByText('还没有目标').waitFor()

  await button(list, '目标归档').tap()
  expect(await archive.locator('article').innerText()).toMatch(/已完成\s+12\/10\s+120%/)
  expect(await archive.locator('dl').innerText()).toMatch(/已完成\s+1\s+未完成\s+0/)
  await archive.getByText('读书').tap()
  await act('取消归档')
  await page.getByText('已取消归档').waitFor()
  await act('删除目标')
  await button(page.getByRole('alertdialog'), '删除').tap()
  await archive.getByText('暂无归档目标').waitFor()
  expect((await journey.call('listTarget', {}, { token })).data).toEqual([])
})

test('the widget gets the current targets', async () => {
  const { page, token } = await journey.signedIn()
  await journey.call('updateTarget', { name: '读书', num: 10, step: 2, ...MARCH, endTime: '2026-03-14' }, { token })
  await journey.call('updateTarget', { name: '过期的', num: 10, step: 1, ...MARCH, endTime: '2026-03-13' }, { token })
  await page.addInitScript('tessalyPlugins = { TimelineWidget: { syncTargetData: (sent) => (window.sent = sent) } }')
  await page.clock.setFixedTime(NOW)
  await page.goto('/pages/target/listTarget?platform=ios')
  await page.getByText('过期的').waitFor()
  const sent = await page.evaluate<{ data: string; token: string }>('sent')
  expect([sent.token, JSON.parse(sent.data)]).toMatchObject([
    token,
    { date: '2026-03-14', items: [{ name: '读书', color: '#8DB596', progress: 0, total: 10, step: 2, startDate: '2026-03-01' }] },
  ])
})
