/*
 * Follows reminders to each place where they can ring: a subscribed calendar, the calendar of an
 * iPhone, the open app and the notifications of the phone. The tests set or save a reminder, then
 * look at what arrives there. Scripts added before the page loads stand in for the native plugin,
 * the question for permission and the notifications, and report to the test what the app asked of
 * them. Where time matters, the page's clock is installed before the app is opened and then moved
 * by hand, so a night passes in moments.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { doubleTap } from './touch'

const journey = useJourney()

async function openReminder(page: Page) {
  await page.goto('/pages/common/remind?type=1')
  const form = screen(page, 'common/remind')
  await form.getByRole('switch').waitFor()
  // Waits for the message to come and to go. Otherwise a second save would find the message of the
  // first and return too early.
  const save = async () => {
    await form.getByRole('button', { name: '保存' }).tap()
    await page.getByText('保存成功').waitFor()
    await page.getByText('保存成功').waitFor({ state: 'detached' })
  }
  return { form, save }
}

test('a daily reminder appears in a calendar that subscribes, until it is switched off', async () => {
  const { page } = await journey.signedIn()
  const { form, save } = await openReminder(page)
  await form.getByRole('switch').tap()
  await save()
  // Saving a second time changes what the first save has written.
  await save()

  await form.getByText('同步本地日历').tap()
  const settings = screen(page, 'me/remindSound')
  await settings.getByRole('button', { name: '复制订阅地址' }).tap()
  await page.getByText('已复制').waitFor()
  const address = await page.evaluate(() => navigator.clipboard.readText())
  // Reads the calendar from outside the page, as a subscriber would. The result is `null` and not
  // an empty array if there is no event, which the last check of this test relies on. The dot
  // stops before a carriage return, so the line ends of the calendar don't get into the texts.
  const texts = async (address: string) => (await (await fetch(address)).text()).match(/(?<=^SUMMARY:).*/gm)
  // One event after two saves, so the second has replaced the first.
  expect(await texts(address)).toEqual(['宝子，今天要写日记了哦'])

  await settings.getByRole('button', { name: '更换地址' }).tap()
  await page.getByRole('button', { name: '更换', exact: true }).tap()
  await page.getByText('已更换').waitFor()
  // The old address must stop working as soon as there is a new one, while the reminder itself
  // moves to the new address.
  expect((await fetch(address)).status).toBe(404)
  await settings.getByRole('button', { name: '复制订阅地址' }).tap()
  await page.getByText('已复制').waitFor()
  const renewed = await page.evaluate(() => navigator.clipboard.readText())
  expect(await texts(renewed)).toHaveLength(1)

  await settings.getByRole('switch', { name: '本地日历提醒' }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await settings.getByRole('button', { name: '返回' }).tap()
  await form.getByText('已关闭').waitFor()
  // If it is saved on a device whose calendar is switched off, it still rings on the others.
  await save()
  expect(await texts(renewed)).toHaveLength(1)
  // Now the reminder itself is switched off, not just the calendar of this device, so it
  // disappears for subscribers too.
  await form.getByRole('switch').tap()
  await save()
  expect(await texts(renewed)).toBeNull()
})

test("on an iPhone, it is added to the phone's own calendar, and replaced there", async () => {
  const { page, token } = await journey.signedIn()
  // The script runs again on every load, and this test loads several pages. The events therefore
  // live in `sessionStorage` and are read back at the start.
  await page.addInitScript(() => {
    const events: Record<string, string> = JSON.parse(sessionStorage.getItem('events') ?? '{}')
    const keep = () => sessionStorage.setItem('events', JSON.stringify(events))
    window.tessalyPlugins = {
      TimelineWidget: {
        addHabitCalendarEvents(data, done) {
          // Deleted events keep their entry, so a number is never used twice: the first save gets
          // 1, the second 2.
          const id = String(Object.keys(events).length + 1)
          events[id] = (data as { times: string[] }).times.join()
          keep()
          done({ code: 0, eventIds: [id] })
        },
        deleteCalendarEvents(data, done) {
          for (const id of (data as { eventIds: string[] }).eventIds) events[id] = 'deleted'
          keep()
          done({ code: 0 })
        },
      },
    }
  })
  await page.goto('/?platform=ios')
  const { form, save } = await openReminder(page)
  await form.getByRole('switch').tap()
  await save()
  await save()
  const events = () => page.evaluate(() => Object.values(JSON.parse(sessionStorage.getItem('events')!)))
  // Numeric keys are listed in rising order, so the first value is the event of the first save. It
  // was deleted when the second save added its own.
  expect(await events()).toEqual(['deleted', expect.stringMatching(/^\d+:\d\d$/)])
  // The server has to know the number of the latest event, or the app couldn't delete that one
  // later.
  expect((await journey.call('listWarn', { type: 1 }, { token })).data).toMatchObject([{ isWarn: 1, businessId: '2' }])
  await form.getByRole('switch').tap()
  await save()
  expect(await events()).toEqual(['deleted', 'deleted'])
  expect((await journey.call('listWarn', { type: 1 }, { token })).data).toMatchObject([{ isWarn: 0, businessId: '' }])
})

test('the open app rings for the account that is signed in, unless reminders are switched off', async () => {
  const { page, token } = await journey.signedIn()
  // All five repeat daily from 14 March. `beside` rings together with this one, `earlier` has the
  // text of `beside` but comes an hour before, and the last two are due only after 08:08, the time
  // that the clock reaches further down.
  const event = {
    title: 'Tessaly-日记提醒',
    body: '宝子，今天要写日记了哦',
    startTime: '2026-03-14 08:00:00',
    rrule: 'FREQ=DAILY;INTERVAL=1',
  }
  const beside = { ...event, body: '该浇花了' }
  const earlier = { ...beside, startTime: '2026-03-14 07:00:00' }
  const silenced = { ...event, body: '该吃药了', startTime: '2026-03-14 08:30:00' }
  const later = { ...event, body: '该去接孩子了', startTime: '2026-03-14 09:00:00' }
  await journey.call(
    'updateWarn',
    { type: 1, isWarn: 1, calendarEvents: { kind: 'warn', events: [event, earlier, beside, silenced, later] } },
    { token },
  )
  let questions = 0
  await page.exposeFunction('askForNotifications', () => questions++)
  await page.addInitScript(() => {
    const { askForNotifications } = window as unknown as { askForNotifications(): Promise<NotificationPermission> }
    // The count is kept in the test and not in the page, so it survives the reload. One question
    // in total is allowed.
    Notification.requestPermission = askForNotifications
  })
  await page.clock.install({ time: new Date('2026-03-14T22:00:00+08:00') })
  // Registered before the page is opened, so that the reply can't be missed. The reminders have to
  // be loaded before the clock moves on.
  const asked = page.waitForResponse(/calendarEvent\/appDay/)
  await page.goto('/')
  await page.getByText('类别').waitFor()
  await page.clock.runFor(5000)
  await (await asked).finished()
  await page.clock.runFor(8 * 60_000)
  // At about 22:08, the reminders of this day are long past. They must not be made up for.
  expect(await page.getByText(event.body).count()).toBe(0)
  // The phone was asleep. The reminders that it missed stay until the user has seen them.
  await page.clock.fastForward('10:00:00')
  // Ten hours later it is about 08:08. Those of 07:00 and 08:00 are due, which makes 3; the one of
  // 08:30 is not.
  const line = page.getByRole('button', { name: '共3条' })
  await line.waitFor()
  await page.reload()
  await page.clock.runFor(5000)
  await line.tap()
  // Each text has to be found in a single place, as waiting for two matches would fail. The two
  // reminders with the same text therefore share one row, although the line counts 3.
  for (const text of [event.body, beside.body]) await page.getByRole('listitem').getByText(text).waitFor()
  // The texts must not go away by themselves while the list is open.
  await page.clock.runFor(60_000)
  await page.getByRole('button', { name: '知道了' }).tap()
  await line.waitFor({ state: 'detached' })
  // These reminders were added elsewhere, so this phone only asks now whether they may ring.
  await expect.poll(() => questions).toBe(1)

  await page.clock.resume()
  await page.getByRole('button', { name: '我的' }).tap()
  await page.getByRole('button', { name: '提醒与声音' }).tap()
  const calendar = page.getByRole('switch', { name: '本地日历提醒' })
  await calendar.tap()
  await page.getByText('这台设备上不再响铃').waitFor()
  await page.clock.pauseAt('2026-03-15T08:29:01+08:00')
  // This wait runs in the test, so the paused clock doesn't stop it. The count after it is taken
  // once, without waiting, and would otherwise be read too early.
  await page.waitForTimeout(300)
  expect(await page.getByText(silenced.body).count()).toBe(0)
  await page.clock.resume()
  await page.getByRole('button', { name: '确定' }).tap()
  // Switched on again, so that the silence at the end is due to signing out and not to this
  // switch.
  await calendar.tap()
  await screen(page, 'me/remindSound').getByRole('button', { name: '返回' }).tap()
  await page.getByText('点击编辑个人资料').tap()
  await page.getByRole('button', { name: '退出登录' }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await page.getByText('欢迎回来').waitFor()
  await page.clock.pauseAt('2026-03-15T08:59:01+08:00')
  await page.waitForTimeout(300)
  expect(await page.getByText(later.body).count()).toBe(0)
})

test('above an open sheet, a bouncing finger closes one text after another, and not what is being typed', async () => {
  const { page } = await journey.signedIn()
  // No reminders come from the server, so only the stored ones can appear.
  await page.route('**/calendarEvent/appDay*', (route) => route.abort())
  await page.evaluate(() => {
    const at = Date.now() - 3_600_000
    // The first and the last have the same text. The line counts 3, but closing that text takes
    // both away, and two closings are enough.
    const unseen = ['该喝水了', '该吃药了', '该喝水了'].map((text, i) => ({ text, moment: '2026-03-14 08:00:00', at: at + i }))
    localStorage.setItem('tessaly:rings', JSON.stringify({ since: Date.now(), list: [], rung: [], unseen }))
  })
  await page.goto('/pages/nav/matter')
  await page.getByRole('tab', { name: '四象限' }).tap()
  await page.getByRole('button', { name: /^添加到Ⅰ/ }).tap()
  const typed = page.locator('#layers').getByRole('textbox')
  await typed.fill('买菜')
  const cross = page.getByRole('button', { name: '知道了' })
  await page.getByRole('button', { name: '共3条' }).waitFor()
  // The second tap of the pair must neither close 该吃药了, which appears in the same place, nor reach
  // the sheet below.
  await doubleTap(cross, 100)
  await page.getByRole('button', { name: '该吃药了' }).waitFor()
  await doubleTap(cross, 100)
  await cross.waitFor({ state: 'detached' })
  // The sheet is still open with its text, so no tap went through to it.
  expect(await typed.inputValue()).toBe('买菜')
})

test('a schedule for the next minute rings as a notification of the phone, and a tap on that leads to the app', async () => {
  const { page } = await journey.signedIn({ serviceWorkers: 'allow' })
  // On a first visit, the page has no controller until the service worker has taken it over. This
  // can be slow, hence the longer limits here and for the whole test.
  await page.waitForFunction(() => navigator.serviceWorker.controller, undefined, { timeout: 50_000 })
  // Browsers without a window refuse notifications, and nobody could tap them there.
  const shown: string[] = []
  await page.exposeFunction('showOnPhone', (text: string) => shown.push(text))
  await page.addInitScript(() => {
    Object.defineProperty(Notification, 'permission', { get: () => 'granted' })
    const { showOnPhone } = window as unknown as { showOnPhone(text: string): void }
    // Puts the body before the title, so the text expected below is 08:31 followed by the title.
    // Only the page's side is replaced, not the worker's.
    ServiceWorkerRegistration.prototype.showNotification = async (title, options) => showOnPhone(`${options!.body} ${title}`)
  })
  await page.clock.install({ time: new Date('2026-03-14T08:30:20+08:00') })
  await page.goto('/pages/tarbar/addTimeLine')
  const editor = screen(page, 'tarbar/addTimeLine')
  await editor.getByLabel('日程名称').fill('吃药')
  await editor.getByRole('button', { name: '开始时间' }).tap()
  // Only the minute is chosen. The hour is already 08, from the clock set above.
  await page.getByRole('dialog').getByText('31分').tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await editor.getByRole('button', { name: '保存', exact: true }).tap()
  await expect.poll(() => shown, { timeout: 20_000 }).toEqual(['08:31 宝子，吃药开始了'])

  const [worker] = page.context().serviceWorkers()
  // Plays a tap on a notification inside the worker and returns what it did, in order. Nothing is
  // really focused or opened, since both functions only take notes.
  const tap = () =>
    worker!.evaluate(async () => {
      const asked: string[] = []
      const worker = self as unknown as { clients: object; WindowClient: { prototype: object } }
      Object.assign(worker.WindowClient.prototype, { focus: async () => asked.push('front') })
      Object.assign(worker.clients, { openWindow: async (url: string) => asked.push(url) })
      const work: Promise<unknown>[] = []
      // A plain event has neither a notification nor `waitUntil`, so both are added. The promises
      // are collected because the handler goes on after the dispatch; reading `asked` before they
      // are done would miss the later steps.
      const event = { notification: { close: () => asked.push('closed') }, waitUntil: (part: Promise<unknown>) => work.push(part) }
      self.dispatchEvent(Object.assign(new Event('notificationclick'), event))
      await Promise.all(work)
      return asked
    })
  // With a page open, that one comes to the front. Once it is closed, the same tap opens the start
  // page.
  expect(await tap()).toEqual(['closed', 'front'])
  await page.close()
  expect(await tap()).toEqual(['closed', '/'])
}, 120_000)

test('if the sign-in has ended, looking for reminders disturbs nobody who is typing', async () => {
  const { page, token } = await journey.signedIn()
  await page.clock.install()
  // The lists of the home screen below would also lead to the sign-in, so they never arrive.
  await page.route('**/appList*', () => {})
  await page.goto('/pages/website/addWebsite')
  const form = screen(page, 'website/addWebsite')
  await form.getByLabel('网址').fill('example.org')
  // Signs out on the server only, so the page doesn't know yet that its token is no longer valid.
  await journey.call('signOut', {}, { token })
  const looked = page.waitForResponse('**/calendarEvent/appDay*')
  // Enough time for the app to look for reminders by itself. Its request must reach the server, or
  // the check below would prove nothing.
  await page.clock.runFor(40_000)
  await (await looked).finished()
  await form.getByLabel('网址').press('End')
  // Counted once, after a key press that shows the form can still be used. Only saving, which the
  // user asks for, may lead to the sign-in.
  expect(await screen(page, 'login/login').count()).toBe(0)
  await form.getByRole('button', { name: /保存/ }).tap()
  await screen(page, 'login/login').waitFor()
})
