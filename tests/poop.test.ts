import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { scrollTo, topButton } from './reading'
import { doubleTap, longPress } from './touch'

const journey = useJourney()
const at = (time: string) => new Date(`2026-03-02T${time}+08:00`)

test('a visit is timed through a reload and a sleeping phone, saved once and edited', async () => {
  const { page, token } = await journey.signedIn()
  await page.clock.setFixedTime(at('07:00:00'))
  await topButton(page, '记便便').tap()
  await topButton(page, '开始记录').tap()
  await page.getByText('正在记录中...').waitFor()
  await page.reload()
  await page.getByText('正在记录中...').waitFor()
  expect(await topButton(page, '快速记录').isDisabled()).toBe(true)
  await page.clock.setFixedTime(at('08:00:05'))
  await topButton(page, '结束记录').tap()
  await page.getByText('本次耗时：1小时5秒').waitFor()
  await page.reload()
  await page.getByText('本次耗时：1小时5秒').waitFor()
  await topButton(page, '保存记录').tap()

  await topButton(page, '光滑').tap()
  await page.getByRole('radio', { name: '有血', exact: true }).tap()
  await page.reload()
  // The wheel can show a longer time than its usual last minute.
  await page.getByText('60分5秒').tap()
  await page.getByText('61分', { exact: true }).tap()
  await topButton(page, '确定').tap()
  await doubleTap(topButton(page, '保存'))
  await page.getByText('1小时1分5秒').waitFor()
  const stored = async () => (await journey.call('listStool', {}, { token })).data
  const visit = { time: '2026-03-02 08:00', duration: 3665, shape: '/static/bb/4.png', bleeding: 1, stickToilet: 0, location: '家' }
  expect(await stored()).toMatchObject([visit])

  await page.clock.setFixedTime(at('09:00:00'))
  await topButton(page, '记录列表').tap()
  await page.getByText('有异常').tap()
  await screen(page, 'poop/addPoop').waitFor()
  await page.reload()
  await topButton(page, '公司').tap()
  await page.getByText('03月02日 08:00').tap()
  await page.getByText('01日', { exact: true }).tap()
  await topButton(page, '确定').tap()
  await page.getByText('03月01日 08:00').waitFor()
  await topButton(page, '保存').tap()
  await expect.poll(stored).toMatchObject([{ ...visit, time: '2026-03-01 08:00', location: '公司' }])
  await screen(page, 'poop/addPoop').waitFor({ state: 'detached' })

  // A run ends when the user leaves the screen.
  await topButton(page, '返回').tap()
  await topButton(page, '开始记录').tap()
  await page.getByText('正在记录中...').waitFor()
  await topButton(page, '返回').tap()
  await topButton(page, '记便便').tap()
  await page.getByText('准备就绪').waitFor()

  // The phone drops the app before anything is added to what was measured.
  await topButton(page, '开始记录').tap()
  await page.getByText('正在记录中...').waitFor()
  await page.clock.setFixedTime(at('09:04:05'))
  await topButton(page, '结束记录').tap()
  await topButton(page, '保存记录').tap()
  await screen(page, 'poop/addPoop').getByText('4分5秒').waitFor()
  const next = await page.context().newPage()
  await page.close()
  await next.clock.setFixedTime(at('10:00:00'))
  await next.goto('/pages/poop/addPoop')
  await topButton(next, '恢复').tap()
  await next.getByText('4分5秒').waitFor()

  // A run that began hours before the phone has dropped the app isn't simply there.
  await next.goto('/pages/poop/indexPoop')
  await topButton(next, '开始记录').tap()
  await next.getByText('正在记录中...').waitFor()
  await next.clock.setFixedTime(at('15:00:00'))
  for (const [answer, time] of [
    ['恢复', '05'],
    ['忽略', '00'],
  ] as const) {
    await next.reload()
    await topButton(next, answer).tap()
    await expect.poll(() => next.getByRole('timer').innerText()).toMatch(time)
  }
  await next.reload()
  await next.getByText('准备就绪').waitFor()
})

test('the list, the calendar and the widget show the same visits', async () => {
  const { page, token } = await journey.signedIn()
  for (const [time, duration, bleeding] of [
    ['2026-03-02 07:00', 90, 1],
    ['2026-03-02 06:00', 31, 0],
    ['2026-03-01 00:00', 59, 0],
    ['2026-02-28 23:59', 300, 0],
    ['', 20, 0],
  ])
    await journey.call('updateStool', { time, duration, bleeding }, { token })
  await page.clock.setFixedTime(at('12:00:00'))
  await page.addInitScript(() => {
    window.tessalyPlugins = { TimelineWidget: { syncPoopData: (sent) => void Object.assign(window, { sent }) } }
  })
  const fed = () => page.evaluate('window.sent && JSON.parse(sent.data).records.map((record) => record.duration)')
  await page.goto('/pages/poop/indexPoop?platform=ios')
  await expect.poll(fed).toEqual([90, 31, 59, 300])

  await page.getByRole('button', { name: '记录列表' }).tap()
  const list = screen(page, 'poop/listPoop')
  await expect.poll(() => list.locator('dd').allTextContents()).toEqual(['5', '1分40秒', '3'])
  expect(await list.locator('.heading').allTextContents()).toEqual(['今天2次', '昨天1次', '2月28日1次', '未知日期1次'])
  await page.goBack()

  await page.getByRole('button', { name: '日历' }).tap()
  const calendar = screen(page, 'poop/calendarPoop')
  const figures = () => calendar.locator('dd').allTextContents()
  await expect.poll(figures).toEqual(['3', '1分0秒', '67%'])
  // As in the list, it appears under the time of the visit, whenever it was entered.
  await calendar.getByText('06:00').waitFor()
  await longPress(calendar.getByText('有异常'))
  await page.getByRole('button', { name: '删除' }).tap()
  await expect.poll(figures).toEqual(['2', '45秒', '100%'])
  await calendar.getByText('1条记录').waitFor()
})

test('a long list is loaded page by page, with figures for all visits, and no day is split', async () => {
  const { page, token } = await journey.signedIn()
  for (let day = 1; day <= 20; day++)
    for (const hour of [10, 11, 12])
      await journey.call('updateStool', { time: `2026-03-${String(day).padStart(2, '0')} ${hour}:00`, duration: day }, { token })
  await page.clock.setFixedTime('2026-03-25T12:00:00+08:00')
  let isCut = true
  await page.route('**/stool/appList', (route) => (isCut && route.request().postDataJSON().pageNum > 1 ? route.abort() : route.continue()))
  await page.goto('/pages/poop/listPoop')
  const list = screen(page, 'poop/listPoop')
  await expect.poll(() => list.locator('dd').allTextContents()).toEqual(['60', '11秒', '60'])
  await scrollTo(list, page.getByText('加载失败'))
  expect(await list.locator('.heading').last().textContent()).toBe('3月5日3次')
  isCut = false
  await list.getByText('加载更多').tap()
  await list.getByText('3月1日').waitFor()

  // After the editor is closed, the rows that were already loaded are still there.
  await list.getByText('10:00').last().tap()
  await page.getByRole('button', { name: '公司' }).tap()
  await page.getByRole('button', { name: '保存', exact: true }).tap()
  await list.getByText('1秒 · 一般 · 公司').waitFor()
})
