import type { BrowserContextOptions, Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { button } from './reading'
import { doubleTap, fingers, longPress, middleOf, swipe } from './touch'
import { UNTIL_TOLD } from './slowNetwork'

/** A Friday, the day after a leap day. */
const NOW = new Date('2024-03-01T09:07:00+08:00')
let now = NOW
const journey = useJourney({ clock: () => now })

/** A phone that shows the list of the day, with habits that were started ten days ago. */
async function begin(habits: object[], options?: BrowserContextOptions) {
  now = new Date('2024-02-20T09:00:00+08:00')
  const { page, token } = await journey.signedIn(options)
  const ask = journey.asking(token)
  const ids: number[] = []
  for (const habit of habits) ids.push(await ask('updateHabit', habit))
  now = NOW
  await page.clock.install({ time: NOW })
  await page.goto('/pages/habit/listHabit')
  const list = screen(page, 'habit/listHabit')
  const day = list.locator('.ring-page:not([inert])')
  return { page, ask, ids, list, day, cell: (name: string) => day.getByRole('checkbox', { name }) }
}
const figuresOf = (within: Locator) => expect.poll(async () => (await within.locator('dd').allInnerTexts()).join(' ').replace(/\s+%/, '%'))
const isTicked = (cell: Locator) => expect.poll(() => cell.getAttribute('aria-checked'))
/** Taps in a way that can't count as the second half of a double tap. */
async function tapAnew(target: Locator) {
  await target.page().clock.runFor(400)
  await target.tap()
}

test('with three check-ins a day, today and on past days, the list, the month, the year and the archive match', async () => {
  const { page, ask, ids, list, day, cell } = await begin([{ name: '喝水', repeatNum: 3, repeatTime: '3,4,5' }])
  const water = cell('喝水')
  async function reach() {
    for (const count of ['0/3', '1/3', '2/3']) {
      await water.getByText(count).waitFor()
      await tapAnew(water)
    }
    await isTicked(water).toBe('true')
    await day.getByText('1/1').waitFor()
  }
  async function undo(day = '今日') {
    await tapAnew(water)
    await page.getByText(`${day}任务已达标，是否撤销最后一次打卡？`).waitFor()
    await button(page, '撤销').tap()
    await water.getByText('2/3').waitFor()
  }
  async function swipeBackTo(date: string) {
    await swipe(day.locator('header').first(), { x: 170 })
    await day.getByText(date, { exact: true }).waitFor()
  }

  await reach()
  await undo()
  await tapAnew(water)
  await isTicked(water).toBe('true')
  await swipeBackTo('2/29')
  await reach()
  await swipeBackTo('2/28')
  await reach()
  await undo('2月28日')
  await swipeBackTo('2/27')
  await day.getByText('这天没有要打卡的习惯').waitFor()

  await button(list, '习惯统计').tap()
  const count = screen(page, 'habit/count')
  await figuresOf(count).toBe('1 2')
  await button(count, '统计').tap()
  const month = screen(page, 'habit/countDetail')
  await figuresOf(month).toBe('2 8 1')
  await button(month, '上个月').tap()
  const wednesday = month.locator('.ring-page:not([inert]) [data-day="2024-02-28"]')
  await wednesday.getByText('2/3').waitFor()
  await wednesday.tap()
  await figuresOf(month).toBe('3 9 2')
  await month.getByText('6 条').waitFor()
  // All of them were entered today, so there is no time for the days that they count for.
  await expect.poll(() => month.getByText('补记').count()).toBe(6)

  await month.getByText('年度统计详情').tap()
  const year = screen(page, 'habit/countYearDetail')
  await figuresOf(year).toBe('3 0.8% 3')
  expect(await year.getByRole('img', { name: '2月达标2天' }).locator('i').count()).toBe(29)
  await button(year, '上一个').tap()
  await figuresOf(year).toBe('0 0.0% 0')
  await button(year, '返回').tap()

  await button(month, '删除打卡').first().tap()
  await button(page, '确定').tap()
  await figuresOf(month).toBe('2 8 1')
  await button(month, '设置').tap()
  await button(page, '归档').tap()
  await count.getByText('暂无全天习惯').waitFor()
  await button(count, '返回').tap()
  await button(day, '回到今天').tap()
  await day.getByText('3/1', { exact: true }).waitFor()
  await day.getByText('还没有习惯哦').waitFor()

  await button(list, '归档箱').tap()
  const card = screen(page, 'habit/archiveHabit').getByRole('button', { name: '喝水' })
  await longPress(card)
  await page.getByText('已坚持 2 天').waitFor()
  await button(page, '取消归档').tap()
  await page.getByText('暂无归档习惯').waitFor()
  expect(await ask('detailHabit', { id: ids[0] })).toMatchObject({ status: 0, resultNums: 8 })
})

test('a tap reacts at once, but only a check-in that the server has stored is shown as done, and only once', async () => {
  const { page, ask, ids, cell } = await begin([{ name: '早起' }, { name: '喝水', repeatNum: 3 }], { reducedMotion: 'no-preference' })
  await page.evaluate(() => {
    navigator.vibrate = () => !!(document.body.dataset.felt = 'yes')
    OscillatorNode.prototype.start = () => void (document.body.dataset.heard = 'yes')
    localStorage.setItem('tessaly:remindSound', '{"habit":1}')
    new MutationObserver(() => document.querySelector('.confetti') && (document.body.dataset.seen = 'yes')).observe(document.body, {
      childList: true,
    })
  })
  // The server saves the first check-in, but its reply is lost.
  let lose!: () => void
  const lost = new Promise<void>((done) => (lose = done))
  await page.route(/habitLog\/appUpdate/, (route) => Promise.all([route.fetch(), lost]).then(() => route.abort()), UNTIL_TOLD)
  await cell('早起').tap()
  await page.locator('body[data-felt][data-heard][data-seen]').waitFor()
  await tapAnew(cell('早起'))
  await isTicked(cell('早起')).toBe('false')
  await page.route(/habit\/appList/, (route) => route.abort())
  lose()
  await page.getByText('打卡失败').waitFor()
  await isTicked(cell('早起')).toBe('false')

  await tapAnew(cell('早起'))
  await isTicked(cell('早起')).toBe('true')
  await doubleTap(cell('喝水'))
  await cell('喝水').getByText('1/3').waitFor()
  for (const id of ids) expect(await ask('detailHabit', { id })).toMatchObject({ resultNums: 1 })

  // Taps count until the day has reached its goal, even before the first reply.
  let release!: () => void
  const held = new Promise<void>((done) => (release = done))
  await page.route(/habitLog\/appUpdate/, (route) => held.then(() => route.continue()))
  for (let i = 0; i < 3; i++) await tapAnew(cell('喝水'))
  release()
  await isTicked(cell('喝水')).toBe('true')
  expect(await ask('detailHabit', { id: ids[1] })).toMatchObject({ resultNums: 3 })
})

test("the month shows what the server has confirmed, even if it can't be loaded again", async () => {
  const { page, ids } = await begin([{ name: '喝水', repeatNum: 3 }])
  await page.goto(`/pages/habit/countDetail?id=${ids[0]}`)
  await page.getByText('本月暂无打卡记录').waitFor()
  await page.route(/appCountByTime/, (route) => route.abort())
  const today = page.locator('.ring-page:not([inert]) [data-day="2024-03-01"]')
  for (const count of ['1/3', '2/3']) {
    await tapAnew(today)
    await today.getByText(count).waitFor()
  }
  await button(page, '删除打卡').first().tap()
  await button(page, '确定').tap()
  await today.getByText('1/3').waitFor()
})

test("reminders are added to a desktop's calendar, survive a refused edit, follow a new name, and are deleted with their habit", async () => {
  const { page, list, day, cell } = await begin([{ name: '跑步', warnTime: '07:00,21:30' }])
  await page.evaluate(() => {
    type Event = Record<'eventKey' | 'body', string>
    let events: Event[] = []
    const keep = async (next: Event[]) =>
      (document.body.dataset.events = (events = next).map(({ eventKey, body }) => body.slice(4, 6) + eventKey.slice(-6)).join())
    window.tessalyDesktop = {
      isDesktop: true,
      calendar: {
        addEvent: (event) => keep([...events, event]),
        deleteEvents: (which) =>
          keep(
            events.filter(({ eventKey: key }) => key !== which.eventKey && !(which.eventKeyPrefix && key.startsWith(which.eventKeyPrefix))),
          ),
      },
    }
  })
  const events = () => page.locator('body').getAttribute('data-events')
  const editor = screen(page, 'habit/addHabit')
  async function rename(from: string, to: string) {
    await longPress(cell(from))
    await button(page, '编辑习惯').tap()
    await editor.getByPlaceholder('请输入习惯名称').fill(to)
    await button(editor, '保存修改').tap()
  }
  await rename('跑步', '散步')
  await cell('散步').waitFor()
  await page.route(/habit\/appUpdate/, (route) => route.fulfill({ json: { code: 500, msg: '' } }), { times: 1 })
  await rename('散步', '快走')
  await page.getByText('保存失败').waitFor()
  expect(await events()).toBe('散步:07:00,散步:21:30')
  await button(editor, '保存修改').tap()
  await longPress(cell('快走'))
  expect(await events()).toBe('快走:07:00,快走:21:30')
  await page.getByText('归档习惯').tap()
  await day.getByText('还没有习惯哦').waitFor()
  expect(await events()).toBe('')
  await button(list, '归档箱').tap()
  const archive = screen(page, 'habit/archiveHabit')
  await longPress(archive.getByRole('button', { name: '快走' }))
  await button(page, '取消归档').tap()
  await archive.getByText('暂无归档习惯').waitFor()
  expect(await events()).toBe('快走:07:00,快走:21:30')
  await button(archive, '返回').tap()

  await longPress(cell('快走'))
  await button(page, '删除习惯').tap()
  await button(page, '删除').tap()
  await day.getByText('还没有习惯哦').waitFor()
  expect(await events()).toBe('')
})

test('a double tap on an Android phone only asks for calendar permission once', async () => {
  const { page, ids } = await begin([{ name: '跑步', warnTime: '07:00' }])
  await page.addInitScript(`
    const answered = new Promise((done) => (window.answer = done))
    tessalyPlugins = { CalendarProvider: { hasPermission: () => answered } }`)
  await page.goto(`/pages/habit/addHabit?id=${ids[0]}&platform=android`)
  await button(page, '保存修改').tap()
  await tapAnew(button(page, '保存修改'))
  await page.evaluate('answer(false)')
  await page.getByText('日历权限说明').first().waitFor()
  expect(await page.getByText('日历权限说明').count()).toBe(1)
})

test('a note survives a reload and a failed save, its check-in can be undone, and a future day needs a confirmation', async () => {
  const { page, day, cell } = await begin([{ name: '阅读', isLog: 1, repeatNum: 2 }])
  await cell('阅读').tap()
  await button(page, '取消').tap()
  await tapAnew(cell('阅读'))
  await page.getByText('进度: 1/2').waitFor()
  await page.getByPlaceholder('记录打卡心得...').last().fill('读完一章')
  await page.reload()
  // The days beside it are loaded, too.
  await page.getByText('阅读', { exact: true }).nth(2).waitFor()
  await page.clock.fastForward('02:00')
  await cell('阅读').tap()
  await page.route(/habitLog\/appUpdate/, (route) => route.abort(), UNTIL_TOLD)
  await button(page, '确定打卡').tap()
  await page.getByText('网络请求失败').waitFor()
  await button(page, '确定打卡').tap()
  await cell('阅读').getByText('1/2').waitFor()

  await longPress(cell('阅读'))
  await page.getByText('今日进度: 1 / 2').waitFor()
  await page.getByText('读完一章').waitFor()
  await button(page, '删除打卡').tap()
  await button(page, '确定').tap()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await cell('阅读').getByText('0/2').waitFor()

  await swipe(day.locator('header').first(), { x: -170 })
  await day.getByText('3/2', { exact: true }).waitFor()
  for (const answer of ['取消', '打卡']) {
    await tapAnew(cell('阅读'))
    await page.getByText('3月2日还没到').waitFor()
    await button(page, answer).tap()
  }
  await button(page, '确定打卡').tap()
  await cell('阅读').getByText('1/2').waitFor()
  await longPress(cell('阅读'))
  await page.getByText('3月2日进度: 1 / 2').waitFor()
})

test('a check-in that was stored just before the phone dropped the app is not taken for the next one of the day', async () => {
  const { page, cell } = await begin([{ name: '喝水', isLog: 1, repeatNum: 8 }])
  await cell('喝水').tap()
  await page.getByPlaceholder('记录打卡心得...').fill('第一杯')
  const stored = new Promise((done) => page.route(/habitLog\/appUpdate/, async (route) => done(await route.fetch()), { times: 1 }))
  await button(page, '确定打卡').tap()
  await stored
  await page.goto('/pages/habit/listHabit')
  await cell('喝水').getByText('1/8').waitFor()
  await tapAnew(cell('喝水'))
  await button(page, '确定打卡').tap()
  await cell('喝水').getByText('2/8').waitFor()
})

test('reminders ring in the calendar feed, follow an edit, and are deleted with their habit', async () => {
  const { page, ask, list, day, cell } = await begin([])
  async function feed() {
    const text = await (await fetch(`${journey.url}/prod-api/${await ask('calendarFeed')}`)).text()
    return [...text.matchAll(/BEGIN:VEVENT.*?END:VEVENT/gs)].map(([event]) => event.match(/(?<=^(SUMMARY|RRULE):).*/gm)!.sort())
  }
  await button(list, '添加习惯').tap()
  const editor = screen(page, 'habit/addHabit')
  await button(editor, '创建习惯').tap()
  await page.getByText('名称不为空').waitFor()
  await editor.getByPlaceholder('请输入习惯名称').fill('跑步')
  for (const name of ['周一', '周二', '周四', '周六', '周一']) await editor.getByRole('checkbox', { name }).tap()
  await editor.getByRole('tab', { name: '按月重复' }).tap()
  await button(editor, '保存').tap()
  await page.getByText('请选择月份日期').waitFor()
  await editor.getByRole('tab', { name: '按周重复' }).tap()
  await button(editor, '增加').tap()
  await button(editor, '添加时间').tap()
  await button(page, '确定').tap()
  await doubleTap(button(editor, '创建习惯'))
  await cell('跑步').getByText('0/2').waitFor()
  expect(await feed()).toEqual([['FREQ=WEEKLY;INTERVAL=1;WKST=SU;BYDAY=MO,WE,FR,SU', '宝子\\,要跑步了哦']])

  await longPress(cell('跑步'))
  await button(page, '编辑习惯').tap()
  await editor.getByPlaceholder('请输入习惯名称').fill('散步')
  await editor.getByRole('tab', { name: '间隔重复' }).tap()
  await editor.getByText('每隔 1 天打卡').tap()
  await page.getByRole('dialog').getByRole('textbox').fill('3')
  // The tap is outside the sheet, after that has opened.
  await page.locator('.layer-enter-active').waitFor({ state: 'detached' })
  // Any earlier, the tap would count as the second half of a double tap.
  await page.waitForTimeout(350)
  await page.touchscreen.tap(195, 60)
  await button(editor, '保存修改').tap()
  await cell('散步').waitFor()
  expect(await feed()).toEqual([['FREQ=DAILY;INTERVAL=3', '宝子\\,要散步了哦']])

  await longPress(cell('散步'))
  await button(page, '删除习惯').tap()
  await button(page, '删除').tap()
  await day.getByText('还没有习惯哦').waitFor()
  expect(await feed()).toEqual([])
})

test('the day and time of the phone are used, even if the server is already on the next day', async () => {
  const { page, list, day, cell } = await begin([], { timezoneId: 'Pacific/Honolulu' })
  await button(list, '添加习惯').tap()
  const editor = screen(page, 'habit/addHabit')
  await editor.getByPlaceholder('请输入习惯名称').fill('早起')
  await button(editor, '创建习惯').tap()
  await day.getByText('2/29', { exact: true }).waitFor()
  await cell('早起').tap()
  await button(page, '确定打卡').tap()
  await isTicked(cell('早起')).toBe('true')
  await longPress(cell('早起'))
  await page.getByRole('dialog').getByText(/^15:/).waitFor()
})

test('a new order appears in the list of the day, which changes at midnight and keeps its view', async () => {
  const { page, list, day, cell } = await begin([{ name: '甲', remark: '坚持就是胜利' }, { name: '乙' }])
  await button(list, '习惯统计').tap()
  const count = screen(page, 'habit/count')
  const sorted = page.waitForResponse(/appSort/)
  await swipe(count.locator('.drag-handle').first(), { y: 100, hold: 350, rest: 300 })
  await sorted
  await button(count, '返回').tap()
  await expect.poll(() => day.locator('.name').allInnerTexts()).toEqual(['乙', '甲'])

  await cell('甲').getByText('坚持就是胜', { exact: true }).waitFor()
  await button(list, '标签').tap()
  await page.reload()
  await cell('甲').tap()
  await isTicked(cell('甲')).toBe('true')
  expect(await day.getByText('坚持就是胜').count()).toBe(0)
  await page.clock.fastForward('15:00:00')
  await day.getByText('3/2', { exact: true }).waitFor()
  await isTicked(cell('甲')).toBe('false')
})

test('the widgets are told about each check-in', async () => {
  const { page, ids, cell } = await begin([{ name: '喝水', repeatNum: 2 }])
  await page.addInitScript(() => {
    const heard: unknown[] = []
    Reflect.set(window, 'heard', heard)
    window.tessalyPlugins = {
      TimelineWidget: { syncHabitData: (sent) => void heard.push(JSON.parse((sent as { data: string }).data)) },
      Habit: { setToken() {}, refreshData: () => void heard.push('refresh') },
    }
  })
  const heard = () => page.evaluate(() => Reflect.get(window, 'heard') as unknown[])
  await page.goto('/pages/habit/listHabit?platform=android')
  await cell('喝水').tap()
  await expect.poll(heard).toEqual(['refresh', 'refresh'])

  await page.goto('/pages/habit/listHabit?platform=ios')
  await cell('喝水').tap()
  const item = { id: ids[0], name: '喝水', remark: null, repeatNum: 2 }
  await expect.poll(heard).toMatchObject([
    { date: '2024-03-01', items: [{ ...item, currentCount: 1, isCompleted: false }] },
    { date: '2024-03-01', items: [{ ...item, currentCount: 2, isCompleted: true }] },
  ])
})

test('several reminders are a line that keeps nobody from ticking the habits, and leaves when they are done', async () => {
  const names = ['早起', '喝水', '冥想', '晨跑', '背单词', '早餐', '护肤', '吃药']
  const event = { startTime: '2024-02-21 09:30:00', rrule: 'FREQ=DAILY;INTERVAL=1' }
  const habits = names.map((name) => ({ name, warnTime: '09:30', calendarEvents: { kind: 'habit', events: [{ ...event, body: name }] } }))
  const { page, day, cell } = await begin(habits)
  await page.waitForResponse(/calendarEvent\/appDay/)
  await page.clock.pauseAt(new Date('2024-03-01T09:28:54+08:00'))

  // It waits for a finger that moves.
  const { x, y } = await middleOf(day.getByText('全天'))
  const finger = await fingers(page)
  await finger.down({ x, y })
  const unseen = () => page.evaluate(() => JSON.parse(localStorage.getItem('tessaly:rings')!).unseen.length)
  for (let step = 1; (await unseen()) < names.length; step++) {
    await finger.move({ x, y: y + (step % 9) * 5 })
    await page.clock.runFor(1000)
  }
  const line = page.getByRole('button', { name: '吃药 共8条' })
  expect(await line.count()).toBe(0)
  await finger.up()
  await page.clock.runFor(4000)
  expect(await line.count()).toBe(0)
  await page.clock.runFor(1500)
  await line.tap()
  await page.getByRole('listitem').getByText('早起').waitFor()
  await line.tap()

  for (const name of names) {
    await page.clock.runFor(400)
    const { x, y, width, height } = (await cell(name).boundingBox())!
    await page.touchscreen.tap(x + width / 2, y + height / 2)
    await isTicked(cell(name)).toBe('true')
  }
  await page.clock.runFor(30_000)
  await expect.poll(unseen).toBe(0)
  await page.clock.runFor(3000)
  await line.waitFor({ state: 'detached' })
})
