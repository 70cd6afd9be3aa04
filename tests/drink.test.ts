import type { Page, Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { pickDay } from './picking'
import { topButton } from './reading'
import { doubleTap, middleOf, swipe } from './touch'

const journey = useJourney()
const NOW = new Date('2026-03-01T10:00:00+08:00')

async function tap(page: Page, ...names: string[]) {
  for (const name of names) await topButton(page, name).tap()
}
const refuseTargets = (page: Page) => page.route(/drinkTarget\/appUpdate/, (route) => route.fulfill({ json: { code: 500, msg: '不行' } }))

test('a new user sets a target and adds drinks, and the cup, the statistics, the day and the calendar match', async () => {
  const { page, token } = await journey.signedIn()
  await page.clock.install({ time: NOW })
  await journey.call('updateDrinkLog', { capacity: 1001, time: '2026-02-28' }, { token })
  await tap(page, '记喝水')
  await page.getByRole('radio', { name: '1500ml' }).tap()
  await tap(page, '保存目标')
  const day = screen(page, 'drink/listDrink')
  const level = () => day.getByRole('progressbar').getAttribute('aria-valuenow')
  await day.getByText('0 / 1500 ml').waitFor()

  // The first drink needs no category, and a second tap doesn't save it twice.
  await tap(page, '添加喝水', '完成')
  await page.getByText('请输入大于0的数值').waitFor()
  await tap(page, '500ml')
  await doubleTap(topButton(page, '完成'))
  await day.getByText('500 / 1500 ml').waitFor()
  await expect.poll(level).toBe('33')

  await tap(page, '添加喝水')
  await screen(page, 'drink/addDrink').getByText('设置').tap()
  await screen(page, 'drink/listDrinkClass').getByText('添加分类').tap()
  await page.getByPlaceholder('请输入分类名称').fill('绿茶')
  await tap(page, '保存')
  await screen(page, 'drink/listDrinkClass').getByText('绿茶').waitFor()
  await page.goBack()
  await tap(page, '绿茶', '7', '0', '0', '+', '500ml', '=', '完成')
  await day.getByText('1700 / 1500 ml').waitFor()
  await day.getByText('113%').first().waitFor()
  await expect.poll(level).toBe('100')

  await tap(page, '日历')
  const calendar = screen(page, 'drink/calendarRecord')
  await calendar.getByText('2条记录').waitFor()
  expect(await calendar.locator('.day.active:visible').first().textContent()).toContain('1700ml')
  expect(await calendar.locator('dd').allTextContents()).toEqual(['1700ml', '1天', '1700ml'])
  await swipe(calendar.locator('.day.active').first(), { x: 250 })
  await expect.poll(() => calendar.locator('dd').allTextContents()).toEqual(['1001ml', '1天', '1001ml'])
  await page.goBack()

  await tap(page, '统计')
  const count = screen(page, 'drink/drinkCount')
  await expect.poll(() => count.locator('dd').allTextContents()).toEqual(['2', '1351', '1700'])
  await count.getByText('03月01日').tap()
  await screen(page, 'drink/drinkCountDetail').getByText('绿茶').tap()
  await page.getByText('删除记录').tap()
  await tap(page, '删除')
  await page.getByText('共 1 条').waitFor()

  // At midnight the cup is empty again.
  await page.goto('/pages/drink/listDrink')
  await day.getByText('500 / 1500 ml').waitFor()
  await page.clock.fastForward('14:00:00')
  await day.getByText('0 / 1500 ml', { exact: true }).waitFor()
})

test('a drink that reaches the target is celebrated once its form has closed, and one for another day says so', async () => {
  const { page, token } = await journey.signedIn({ reducedMotion: 'no-preference' })
  await journey.call('updateDrinkTarget', { capacity: 500, warnTime: '[]' }, { token })
  await page.clock.setFixedTime('2026-03-13T10:00:00+08:00')
  await page.goto('/pages/drink/listDrink')
  await tap(page, '添加喝水', '500ml', '完成')
  await page.locator('.confetti').waitFor({ state: 'attached' })
  await tap(page, '添加喝水', '250ml')
  await pickDay(topButton(page, /今天/), 12)
  await tap(page, '完成')
  await page.getByText('已保存到3月12日').waitFor()
})

test('an edited drink keeps its day, its note and its deleted category after a failed save and a reload', async () => {
  const { page, token } = await journey.signedIn()
  const { data: type } = await journey.call('updateTypeCommon', { name: '普洱', category: 'drink' }, { token })
  await journey.call('updateDrinkLog', { type, capacity: 300, time: '2024-02-29', remark: '温的' }, { token })
  await journey.call('deleteTypeCommon', {}, { token, id: type })
  await page.goto('/pages/drink/drinkCountDetail?time=2024-02-29')
  await page.getByText('普洱', { exact: true }).tap()
  await page.getByText('编辑记录').tap()
  await page.getByRole('button', { name: '普洱', pressed: true }).waitFor()
  await tap(page, '删除')
  await page.reload()
  await page.getByText('2024/02/29').waitFor()
  await page.context().setOffline(true)
  await tap(page, '完成')
  await expect.poll(() => topButton(page, '完成').isEnabled()).toBe(true)
  await page.context().setOffline(false)
  // A key that is touched during the save changes nothing.
  const backspace = await middleOf(topButton(page, '删除'))
  const touch = (route: Route) => page.touchscreen.tap(backspace.x, backspace.y).then(() => route.continue())
  await page.route('**/drinkLog/appUpdate', touch, { times: 1 })
  await tap(page, '完成')
  await screen(page, 'drink/addDrink').waitFor({ state: 'detached' })
  const stored = async () => (await journey.call('listDrinkLog', {}, { token })).data
  await expect.poll(stored).toMatchObject([{ type, capacity: 30, time: '2024-02-29', remark: '温的' }])
})

test("reminders ring in the open app until they are deleted, and deleting one doesn't save what was typed", async () => {
  const { page, token } = await journey.signedIn()
  await page.clock.setFixedTime('2026-03-01T07:50:00+08:00')
  await page.goto('/pages/drink/drinkTarget')
  await tap(page, '添加提醒时间', '确定', '保存目标')
  await page.getByText('保存成功').waitFor()
  // It rings a minute early.
  await page.clock.setFixedTime('2026-03-01T07:59:01+08:00')
  await page.goto('/pages/drink/drinkTarget')
  await page.getByText('该喝水啦，今日目标 2000ml').waitFor()

  await page.clock.setFixedTime('2026-03-01T09:00:00+08:00')
  await page.reload()
  await page.getByRole('radio', { name: '3000ml' }).tap()
  await tap(page, '删除 08:00', '确定')
  await page.getByText('已删除').waitFor()
  expect((await journey.call('listDrinkTarget', {}, { token })).data.target).toMatchObject({ capacity: 2000, warnTime: '[]' })
  expect((await journey.call('listDayRings', { day: '2026-03-02' }, { token })).data).toEqual([])
  expect(await page.getByLabel('每日目标').inputValue()).toBe('3000')
})

/** A fake calendar and a fake widget for each platform, which remember what they are told. */
function standIns(platform: string) {
  const events = new Map<string, string>([[platform === 'desktop' ? 'saved' : '1', '12:00']])
  const told: string[] = []
  let count = 1
  const keep = (time: string, id = String(++count)) => (events.set(id, time), id)
  const clockOf = (ms: unknown) => new Date(Number(ms)).toTimeString().slice(0, 5)
  const idOf = (key = '') => (key.endsWith(':12:00') ? 'saved' : key)
  Object.assign(window, { events, told })
  if (platform === 'desktop')
    window.tessalyDesktop = {
      isDesktop: true,
      calendar: {
        addEvent: async ({ eventKey, startAt }) => void keep(clockOf(startAt), idOf(eventKey)),
        deleteEvents: async ({ eventKey }) => void events.delete(idOf(eventKey)),
      },
    }
  window.tessalyPlugins = {
    Drink: { refreshData: () => void told.push('refreshData') },
    TimelineWidget: {
      syncDrinkData: (sent) => void told.push((sent as { data: string }).data),
      addHabitCalendarEvents: (sent, done) => done({ code: 0, eventIds: (sent as { times: string[] }).times.map((time) => keep(time)) }),
      deleteCalendarEvents(sent, done) {
        for (const id of (sent as { eventIds: string[] }).eventIds) events.delete(id)
        done({ code: 0 })
      },
    },
    CalendarProvider: {
      timeZone: 'Asia/Shanghai',
      hasPermission: () => platform !== 'refusing',
      requestPermission: async () => ({ deniedPresent: ['android.permission.WRITE_CALENDAR'] }),
      query: () => [],
      insert: (address, row) => `${address}/${address.endsWith('/events') ? keep(clockOf(row.dtstart)) : 1}`,
      remove: (address) => Number(events.delete(address.split('/').at(-1)!)),
    },
  }
}
async function withSavedNoon(platform: string, start = platform) {
  const { page, token } = await journey.signedIn()
  const warnTime = JSON.stringify([{ time: '12:00', eventId: platform === 'desktop' ? '' : '1' }])
  await journey.call('updateDrinkTarget', { capacity: 2000, warnTime }, { token })
  await journey.call('updateDrinkLog', { capacity: 12.5, time: '2026-03-01' }, { token })
  await page.clock.install({ time: NOW })
  await page.addInitScript(standIns, platform)
  await page.goto(`/pages/drink/listDrink?platform=${start}`)
  await page.getByText('12.5 / 2000 ml').waitFor()
  await tap(page, '设置', '喝水目标', '添加提醒时间', '确定')
  const stored = async () => JSON.parse((await journey.call('listDrinkTarget', {}, { token })).data.target.warnTime)
  return { page, stored, rings: () => page.evaluate('[...events.values()].sort()') }
}

test.each([
  ['desktop', undefined],
  ['ios', '{"date":"2026-03-01","dayCount":12,"target":2000}'],
  ['android', 'refreshData'],
])("%s: the widget is updated, and a refused save or deletion doesn't affect the saved reminders", async (platform, fed) => {
  const { page, rings } = await withSavedNoon(platform)
  expect(await page.evaluate('told[0]')).toBe(fed)
  await refuseTargets(page)
  await tap(page, '保存目标')
  await page.getByText('保存失败').waitFor()
  await tap(page, '删除 12:00', '确定')
  await page.getByText('删除失败，请重试').waitFor()
  await expect.poll(rings).toEqual(['12:00'])

  await page.unrouteAll()
  await tap(page, '保存目标')
  await screen(page, 'drink/drinkTarget').waitFor({ state: 'detached' })
  expect(await rings()).toEqual(['08:00', '12:00'])
  await tap(page, '设置', '喝水目标', '删除 08:00', '确定')
  await expect.poll(rings).toEqual(['12:00'])
})

test('without permission for the calendar, the times are still saved', async () => {
  const { page, stored } = await withSavedNoon('refusing', 'android')
  await tap(page, '保存目标', '继续')
  await page.getByText('目标已保存，部分提醒写入失败').waitFor()
  expect(await stored()).toEqual([
    { time: '08:00', eventId: '' },
    { time: '12:00', eventId: '1' },
  ])
})
