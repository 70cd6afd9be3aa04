import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { killablePhone, whenKept } from './killablePhone'
import { doubleTap } from './touch'
import { UNTIL_TOLD } from './slowNetwork'

const journey = useJourney()
const TIMER = '/pages/sleep/listSleep'

const at = (page: Page, moment: string) => page.clock.setFixedTime(`${moment}+08:00`)
const tap = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).first().tap()
const counter = (page: Page) => expect.poll(async () => (await page.getByRole('timer').innerText()).replace(/[^\d:]/g, ''))
const stored = async (token: string) => (await journey.call('listSleep', {}, { token })).data

async function asleepSince(moment: string) {
  const { page, token } = await journey.signedIn()
  await at(page, moment)
  await tap(page, '记睡眠')
  await doubleTap(page.getByRole('button', { name: '开始睡眠' }))
  await page.getByText('睡眠追踪已开始').waitFor()
  return { page, token }
}

test('a night continues while the app is closed and past New Year, survives a failed save, and belongs to its evening', async () => {
  const { page: evening, token } = await asleepSince('2026-12-31T23:10:45')
  await tap(evening, '结束睡眠')
  await tap(evening, '保存记录')
  await evening.getByText('结束时间必须晚于开始时间').waitFor()
  await evening.close()

  const page = await evening.context().newPage()
  await at(page, '2027-01-01T06:30:30')
  await page.goto(TIMER)
  await page.getByText('已恢复睡眠追踪').waitFor()
  await counter(page).toBe('07:19:45')
  await tap(page, '结束睡眠')
  await page.getByRole('radio', { name: '很棒' }).tap()
  await page.getByRole('textbox').fill('跨年')
  // The reply is lost and the night goes on, but there is still only one record.
  await page.route('**/sleep/appUpdate', (route) => route.fetch().then(() => route.abort()), UNTIL_TOLD)
  await tap(page, '保存记录')
  await page.getByText('网络请求失败').waitFor()
  await tap(page, '继续睡')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await at(page, '2027-01-01T07:00:30')
  await tap(page, '结束睡眠')
  await page.getByText('7小时50分钟').waitFor()

  await page.route('**/sleep/appUpdate', (route) => route.fulfill({ status: 502 }), UNTIL_TOLD)
  await tap(page, '保存记录')
  await page.getByText('服务器异常').waitFor()
  await page.reload()
  await doubleTap(page.getByRole('button', { name: '保存记录' }))
  await page.getByText('准备入睡').waitFor()
  await counter(page).toBe('00:00:00')
  expect(await stored(token)).toMatchObject([
    { time: '2026-12-31', startTime: '2026-12-31 23:10', endTime: '2027-01-01 07:00', duration: 470 * 60, score: 5, remark: '跨年' },
  ])

  await tap(page, '睡眠统计')
  await page.getByText('主睡眠平均 7.8 小时，整体达到了目标时长。').waitFor()
  await page.getByRole('radio', { name: '趋势' }).tap()
  await page.getByText('共1天').waitFor()
  await page.getByText('12月31日 主睡眠: 7.8小时').waitFor()
})

test('a night continues after the browser was killed, and stays ended once it is saved', async () => {
  const account = journey.account()
  const phone = killablePhone(journey, account)
  async function launch(moment: string) {
    const page = await phone.start(`${moment}+08:00`)
    await page.goto(TIMER)
    return page
  }
  let page = await launch('2028-02-28T23:30:00')
  await tap(page, '开始睡眠')
  await page.getByText('睡眠追踪已开始').waitFor()
  await tap(page, '结束睡眠')
  await page.getByRole('textbox').fill('半夜醒了')
  await tap(page, '继续睡')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await tap(page, '结束睡眠')
  await page.getByRole('textbox').fill('半夜醒了两次')
  await whenKept(page, '半夜醒了两次')
  await phone.kill()

  page = await launch('2028-02-29T07:00:05')
  await counter(page).toBe('07:30:05')
  await tap(page, '结束睡眠')
  await tap(page, '恢复')
  await tap(page, '保存记录')
  await page.getByText('准备入睡').waitFor()
  await phone.kill()

  page = await launch('2028-02-29T07:10:00')
  await counter(page).toBe('00:00:00')
  expect(await stored(account.token)).toMatchObject([
    { time: '2028-02-28', endTime: '2028-02-29 07:00', duration: 450 * 60, remark: '半夜醒了两次' },
  ])
})

test('a forgotten timer is offered with 24 hours until it is saved or a new one starts', async () => {
  const { page, token } = await asleepSince('2026-03-14T22:00:00')
  await at(page, '2026-03-15T23:00:00')
  await counter(page).toBe('25:00:00')
  await page.reload()
  await page.getByText('已为你保留最长24小时的记录').waitFor()
  await counter(page).toBe('24:00:00')
  // The start may be corrected before the end is. Only the button drops that without a question.
  await tap(page, '22:00')
  await page.getByText('21时').tap()
  await tap(page, '确定')
  await page.getByText('25小时0分钟').waitFor()
  await page.reload()
  await page.getByText('25小时0分钟').waitFor()
  await page.goBack()
  await tap(page, '继续编辑')
  await tap(page, '继续睡')
  await tap(page, '开始睡眠')
  await page.getByText('开始于 23:00').waitFor()

  await at(page, '2026-03-18T08:00:00')
  await page.reload()
  await tap(page, '保存记录')
  await counter(page).toBe('00:00:00')
  expect(await stored(token)).toMatchObject([{ startTime: '2026-03-15 23:00', endTime: '2026-03-16 23:00', duration: 86_400 }])
})

test('a night that was entered by hand reaches the widget, is compared with the goal, changed and deleted', async () => {
  const { page, token } = await journey.signedIn({ userAgent: 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X)' })
  await at(page, '2026-03-15T09:00:00')
  await page.addInitScript(() =>
    Object.assign(window, {
      tessalyPlugins: { TimelineWidget: { syncSleepData: (synced: unknown) => Object.assign(window, { synced }) } },
    }),
  )
  const widget = () => expect.poll(() => page.evaluate('window.synced && JSON.parse(synced.data)'))
  const nap = { time: '2026-03-14', startTime: '2026-03-14 13:00', endTime: '2026-03-14 13:30', duration: 1800 }
  expect((await journey.call('updateSleep', { ...nap, endTime: nap.startTime }, { token })).msg).toBe('醒来时间需晚于入睡时间')
  await journey.call('updateSleep', nap, { token })

  await page.goto(TIMER)
  await tap(page, '忘了记录？手动补录')
  await page.getByText('8小时0分钟').waitFor()
  // Nothing keeps the note of a night that isn't being timed.
  await page.getByRole('textbox').fill('梦见大海')
  await page.goBack()
  await tap(page, '继续编辑')
  await tap(page, '保存记录')
  await widget().toMatchObject({ date: '2026-03-15', records: [{ time: '2026-03-14', duration: 28_800, score: 3 }, nap] })

  await tap(page, '睡眠统计')
  const count = screen(page, 'sleep/sleepCount')
  const figures = () => expect.poll(async () => (await count.locator('dd').allInnerTexts()).map((text) => text.replace(/\s/g, '')))
  await figures().toEqual(['1', '8.5h', '一般', '100%', '0.0h'])
  await page.getByRole('radio', { name: '月历' }).tap()
  expect(await count.locator('[data-day="2026-03-14"]:enabled').innerText()).toBe('14\n23:00\n8h\n午睡 30m')
  await tap(page, '目标')
  await page.getByLabel('目标时长(小时)').fill('9')
  await tap(page, '保存目标')
  await page.getByText('绿色：23:30前且≥9h').waitFor()
  await page.reload()
  await figures().toEqual(['1', '8.5h', '一般', '0%', '1.0h'])

  await page.getByRole('radio', { name: '记录' }).tap()
  await tap(page, '编辑')
  await tap(page, '07:00')
  await page.getByText('06时').first().tap()
  await tap(page, '确定')
  // Midnight is on the next day.
  await tap(page, '23:00')
  await page.getByRole('slider').first().press('Home')
  await tap(page, '确定')
  // The morning moves with it.
  await page.getByRole('group', { name: '入睡时间' }).getByRole('button').first().tap()
  await page.getByText('13日').tap()
  await tap(page, '确定')
  await tap(page, '保存修改')
  await count.getByText('6小时', { exact: true }).waitFor()
  await count.getByText('3月13日').waitFor()
  await count.getByRole('button', { name: '删除', exact: true }).last().tap()
  await tap(page, '确认删除')
  await count.getByText('1条').waitFor()
  await widget().toMatchObject({ records: [nap] })
})

test('articles are found by word and category, and can be read', async () => {
  const page = await journey.phone()
  await page.goto('/pages/sleep/sleepKnowledge')
  await page.getByPlaceholder('搜索睡眠知识...').fill('rem')
  await page.getByRole('radio', { name: '常见问题' }).tap()
  await page.getByText('未找到相关内容').waitFor()
  await page.getByRole('radio', { name: '全部' }).tap()
  await page.getByRole('heading', { level: 2 }).tap()
  await page.getByRole('dialog').getByText('三种睡眠').waitFor()
})
