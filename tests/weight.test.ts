import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { Weighing } from '../model/books/weight'
import { screen, useJourney } from './journey'
import { pickDay } from './picking'
import { button, shows, toasts } from './reading'
import { longPress } from './touch'
import { UNTIL_TOLD } from './slowNetwork'

let now = new Date('2026-03-01T21:00:00+08:00')
const journey = useJourney({ clock: () => now })

/** "<" is the backspace key. */
async function type(page: Page, keys: string) {
  const keyboard = page.getByRole('dialog')
  for (const key of keys) await button(keyboard, key === '<' ? '删除' : key).tap()
  await button(keyboard, '确认').tap()
}
async function weigh(page: Page, opener: Locator, keys: string) {
  await opener.tap()
  await type(page, keys)
  await page.getByRole('dialog').waitFor({ state: 'detached' })
}

async function signedIn() {
  now = new Date('2026-03-01T21:00:00+08:00')
  const { page, token } = await journey.signedIn()
  await page.clock.setFixedTime(now)
  const add = async (member: object): Promise<number> => (await journey.call('updateHeight', member, { token })).data
  const stored = async (personId: number) =>
    ((await journey.call('listWeight', { personId }, { token })).data as Weighing[]).map((day) => [day.time, day.weight, day.weight1])
  return { page, token, add, stored, log: screen(page, 'weight/listWeight') }
}

test('for two members, one in kg and one in jin, the trend, the BMI, the history and the calendar match', async () => {
  const { page, token, log, stored } = await signedIn()
  await button(page, '记体重').tap()
  await shows(log, '默认用户')
  await weigh(page, log.getByText('身高 180cm'), '<<75')
  await shows(log, '身高175cm')
  await weigh(page, button(log, '记录早上'), '73.4')
  await weigh(page, button(log, '记录晚上'), '73')
  await shows(log, '24.0超重身高175cm目标体重70kg还需减重3.4kg')
  await shows(log, '早晚相差0.4kg晚轻于早')

  await button(log, '人员管理').tap()
  const people = screen(page, 'weight/weightPeople')
  await button(people, '添加成员').first().tap()
  const form = screen(page, 'weight/addWeightPeople')
  await form.getByLabel('姓名').fill(' 妈妈 ')
  await form.getByLabel('身高').fill('160')
  await form.getByLabel('目标体重').fill('55.5')
  await form.getByRole('tab', { name: '斤' }).tap()
  await button(form, '添加成员').tap()
  await people.getByText('身高 160cm · 目标 111斤').tap()
  await shows(people, '当前记录对象妈妈')
  await longPress(people.getByRole('heading', { name: '妈妈' }))
  await page.getByText('删除成员').tap()
  await page.getByText('无法删除当前使用的成员').waitFor()
  // The next record belongs to her, however soon it is added.
  await expect.poll(() => log.textContent()).toContain('妈妈')

  const [first, mother] = (await journey.call('listHeight', {}, { token })).data
  await journey.call('updateWeight', { personId: mother.id, time: '2026-02-28', weight1: 60, unit1: 'kg' }, { token })
  await button(people, '返回').tap()
  await shows(log, '今日体重未记录')
  await weigh(page, button(log, '记录早上'), '118.4')
  await weigh(page, button(log, '记录晚上'), '119')
  await shows(log, '目标111.0斤还差7.40斤BMI23.1当前118.4斤变化-1.6斤最低118.4斤最高120.0斤早上体重晚上体重目标体重')

  await log.getByText('历史记录').tap()
  const history = screen(page, 'weight/hisWeight')
  await shows(history, '总记录1最低斤118.4最高斤119.0总变化斤—')
  await shows(history, '早上118.4斤BMI23.1正常晚上119斤BMI23.2正常+0.6早晚差')
  await history.getByRole('tab', { name: '日历' }).tap()
  const day = (date: string) => history.locator(`.day:enabled[data-day="${date}"]`)
  await shows(day('2026-03-01'), '118.4119▼1.6')

  // The first tap selects a day, and the second one adds to it.
  await day('2026-03-03').tap()
  await shows(history, '2026年03月03日周二暂无记录')
  await day('2026-03-03').tap()
  await button(page, '晚上').tap()
  await page.getByRole('dialog', { name: '晚上体重' }).waitFor()
  await expect.poll(() => page.getByRole('dialog').count()).toBe(1)
  await type(page, '119.5')
  await shows(history, '记录天数2最低斤118.4最高斤119.5月变化斤+1.1')

  await button(history, '全部记录').tap()
  const all = screen(page, 'weight/calendarWeight')
  await shows(all, '总记录3最低斤118.4最高斤120.0总变化斤-0.5')
  await shows(all, '2026-03-01较上次-1.6斤')
  await all.getByText('2026-03-03').tap()
  await page.getByText('删除记录').tap()
  await button(page.getByRole('alertdialog'), '删除').tap()
  await shows(all, '共2条')
  expect(await stored(first.id)).toEqual([['2026-03-01', 73.4, 73]])
})

test('a weight is never saved for another member, however late a reply comes', async () => {
  const { page, token, add, stored, log } = await signedIn()
  const a = await add({ name: '甲', checked: 1 })
  const b = await add({ name: '乙', remark: 1 })
  await journey.call('updateWeight', { personId: a, time: '2026-03-01', weight: 80 }, { token })
  await page.goto('/pages/weight/listWeight')
  await shows(log, '早上80kg')
  async function chooseOther() {
    await button(log, '甲').tap()
    await page.getByRole('dialog').getByText('乙').tap()
    await page.locator('.van-picker-column__item--selected', { hasText: '乙' }).waitFor()
    await button(page, '确定').tap()
  }

  await page.route('**/height/appChecked', (route) => route.abort(), UNTIL_TOLD)
  await chooseOther()
  await page.getByText('切换失败').waitFor()
  await shows(log, '早上80kg')

  const held: (() => Promise<void>)[] = []
  await page.route(new RegExp(`weight/appList.*personId=${a}&`), (route) => void held.push(() => route.continue()))
  await log.getByRole('tab', { name: '7天' }).tap()
  await expect.poll(() => held.length).toBe(2)
  await chooseOther()
  await button(log, '乙').waitFor()
  for (const release of held) await Promise.all([page.waitForEvent('requestfinished'), release()])
  await weigh(page, button(log, '记录晚上'), '100')
  await shows(log, '早上未记录晚上100斤')
  expect([await stored(a), await stored(b)]).toEqual([[['2026-03-01', 80, null]], [['2026-03-01', null, 100]]])
})

test('a failed save keeps what was typed, and the next morning is a new day', async () => {
  const { page, add, stored, log } = await signedIn()
  const a = await add({ name: '甲' })
  await page.goto('/pages/weight/listWeight')
  await button(log, '记录早上').waitFor()
  // The second half of a double tap hits the keypad while it is opening. Here that takes as long as the test needs.
  const slow = await page.addStyleTag({ content: '.layer-enter-active { transition-duration: 600s !important }' })
  await button(log, '记录早上').tap()
  await page.locator('.layer-enter-to').waitFor()
  await page.locator('.sheet').evaluate((sheet) => sheet.getAnimations().forEach((rising) => rising.finish()))
  await button(page.getByRole('dialog'), '1').tap({ force: true })
  await slow.evaluate((style) => {
    for (const fading of document.getAnimations()) if (fading instanceof CSSTransition) fading.finish()
    style.parentNode!.removeChild(style)
  })
  await type(page, '65.')
  await page.getByText('请输入有效数字').waitFor()
  await page.route('**/weight/appUpdate', (route) => route.fulfill({ json: { code: 500, msg: '' } }), { times: 1 })
  await type(page, '5')
  await page.getByText('保存失败').waitFor()
  await type(page, '')
  await shows(log, '早上65.5kg')

  now = new Date('2026-03-02T07:00:00+08:00')
  await page.clock.setFixedTime(now)
  // If the reply was lost, the value can be corrected, and doesn't count as a change from another device.
  await page.route('**/weight/appUpdate', (route) => route.fetch().then(() => route.abort()), UNTIL_TOLD)
  await button(log, '记录早上').tap()
  await type(page, '64')
  await page.getByText('网络请求失败').waitFor()
  await type(page, '<5')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  expect(await stored(a)).toEqual([
    ['2026-03-01', 65.5, null],
    ['2026-03-02', 65, null],
  ])

  // The value is saved but can't be read again. The old one must not stay there without a message.
  await shows(log, '早上65kg')
  await page.locator('.toast').waitFor({ state: 'detached' })
  await page.route('**/weight/appList*', (route) => route.abort())
  const told = await toasts(page)
  await weigh(page, button(log, '记录早上'), '.2')
  await told('获取记录失败')
  expect((await stored(a)).at(-1)).toEqual(['2026-03-02', 65.2, null])
})

test('a weight that was typed before the phone dropped the app comes back, and is compared with one from another phone', async () => {
  const { page, token, add, stored, log } = await signedIn()
  const a = await add({ name: '甲' })
  const weighed = (weight: number) => journey.call('updateWeight', { personId: a, time: '2026-03-01', weight }, { token })
  await weighed(62)
  await page.goto('/pages/weight/listWeight')
  await button(log, '记录早上').tap()
  await button(page.getByRole('dialog'), '删除').tap()
  await button(page.getByRole('dialog'), '3').tap()
  await page.getByRole('dialog').getByText('63').waitFor()
  await page.reload()
  await weighed(61)
  await page.reload()
  await button(log, '记录早上').tap()
  await page.getByRole('dialog').getByText('63').waitFor()
  await button(page, '确认').tap()
  await page.getByText('早上体重：这里“63”，那边“61”').waitFor()
  await button(page, '保存这里的').tap()
  await shows(log, '早上63kg')
  expect(await stored(a)).toEqual([['2026-03-01', 63, null]])

  // What was typed moves to a day without a value, but never replaces the value of another day.
  await journey.call('updateWeight', { personId: a, time: '2026-03-11', weight: 62 }, { token })
  await page.clock.setFixedTime('2026-03-13T07:00:00+08:00')
  await page.reload()
  await button(log, '记录早上').tap()
  const keypad = page.getByRole('dialog', { name: '早上体重' })
  await button(keypad, '7').tap()
  await pickDay(button(keypad, '2026-03-13'), 12)
  await shows(keypad, '7kg')
  await pickDay(button(keypad, '2026-03-12'), 11)
  await shows(keypad, '62kg')
  // Nothing that is typed is dropped, so a value that was typed after the old one is refused.
  await type(page, '.256')
  await page.getByText('请输入有效数字').waitFor()
})

test('the widget gets the member, the month and the chosen trend', async () => {
  const { page, token, add, log } = await signedIn()
  const personId = await add({ name: '甲', height: 170, remark: 1 })
  await journey.call('updateWeight', { personId, time: '2026-02-10', weight: 130 }, { token })
  await journey.call('updateWeight', { personId, time: '2026-03-01', weight1: 128.46 }, { token })
  await page.addInitScript('tessalyPlugins = { TimelineWidget: { syncWeightData: ({ data }) => (window.sent = JSON.parse(data)) } }')
  await page.goto('/pages/weight/listWeight?platform=ios')
  await shows(log, '晚上128.5斤')
  const today = { time: '2026-03-01', weight: 0, weight1: 128.5 }
  expect(await page.evaluate('sent')).toMatchObject({
    personId,
    unit: 'jin',
    targetWeight: 0,
    todayWeight1: 128.5,
    records: [today],
    trendRecords: [{ time: '2026-02-10' }, today],
  })
  await log.getByRole('tab', { name: '7天' }).tap()
  await expect.poll(() => page.evaluate('sent.trendRecords')).toMatchObject([today])
})
