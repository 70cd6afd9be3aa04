/*
 * Plays through the countdown days in a browser page and compares what it shows with what the
 * server returns. The tests get a signed-in page, a way to call the server as the same user and
 * the screens they need from start(), then mix taps with direct calls. Calls prepare data, stand
 * for changes from another device, or check what was stored. Page and server share the moment NOW,
 * so day counts and next occurrences are fixed numbers.
 */
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'

const NOW = new Date('2026-03-14T10:00:00+08:00')
const journey = useJourney({ clock: () => NOW })

async function start() {
  const { page, token, id } = await journey.signedIn()
  // The server's clock stands still at NOW, while the page's clock starts there and runs on, so
  // that timers in the page still fire.
  await page.clock.install({ time: NOW })
  const call = journey.asking(token)
  const [list, editor, detail] = ['listCountdownDay', 'addCountdownDay', 'countdownDayDetail'].map((name) => on(page, name))
  return { page, id, call, list: list!, editor: editor!, detail: detail! }
}
const on = (page: Page, name: string) => screen(page, `countdownDay/${name}`)
/**
 * A name only has to be a part of the button's name, so 生日 还有 finds a button that goes on with the
 * number of days. If several match, the first one is tapped.
 */
const tap = (within: Page | Locator, name: string) => within.getByRole('button', { name }).first().tap()

/** Turns a wheel to a value near the current one. */
async function turn(page: Page, text: string) {
  await page.getByRole('dialog').getByText(text, { exact: true }).tap()
  // Confirming before the wheel has settled could still take the old value.
  await page.locator('.van-picker-column__item--selected').getByText(text, { exact: true }).waitFor()
}
async function choosePicture(page: Page, open: () => Promise<void>) {
  // The wait has to begin before the tap, or the event could be missed.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), open()])
  await chooser.setFiles('app/public/static/logo.png')
}

test('a lunar birthday is counted, rings in the calendar feed at the chosen time, is archived and deleted', async () => {
  const { page, call, list, editor, detail } = await start()
  await tap(page, '纪念日')
  await list.getByText('暂无纪念日').waitFor()
  await tap(list, '添加纪念日')
  await tap(editor, '保存纪念日')
  await page.getByText('请输入事件名称').waitFor()
  // This radio button also fills in the empty name: the save that asked for a name before now gets
  // as far as the missing date.
  await editor.getByRole('radio', { name: '生日' }).tap()
  await tap(editor, '保存纪念日')
  await page.locator('.toast').getByText('请选择日期').waitFor()
  await tap(editor, '选择日期')
  await page.getByRole('tab', { name: '农历' }).tap()
  // March 14, 2026 is the 26th of the first lunar month. Turning only the month gives 2026-02-26,
  // which is April 13, 30 days ahead.
  await turn(page, '二月')
  await tap(page, '确定')
  await editor.getByText('2026-02-26 [农历]').waitFor()
  await tap(editor, '背景图片')
  await page.getByRole('radio', { name: '背景3' }).tap()
  await tap(on(page, 'countdownDayBg'), '返回')
  await tap(editor, '保存纪念日')
  await list.getByRole('button', { name: /生日 还有.*30\s*天/ }).waitFor()
  await list.getByText('公历2026年4月13日').waitFor()
  // Here type 1 stands for a lunar date, and remark 3 is what choosing 生日 stores.
  expect(await call('listEvent')).toMatchObject([{ remark: 3, type: 1, background: '../../static/bgday/3.jpg' }])

  await tap(list, '提醒')
  await tap(on(page, 'remind'), '当天提醒')
  await turn(page, '提前2天')
  await tap(page, '确定')
  await tap(on(page, 'remind'), '保存')
  await on(page, 'remind').waitFor({ state: 'detached' })
  const feed = async () => (await fetch(`${journey.url}/prod-api/${await call('calendarFeed')}`)).text()
  // The feed lists eleven occurrences with one trigger each. The lunar date moves in the solar
  // calendar, from April 13 in 2026 to April 2 in 2027.
  expect((await feed()).match(/TRIGGER:-P2D/g)).toHaveLength(11)
  expect(await feed()).toMatch(/DTSTART.*:20260413T090000[^]*DTSTART.*:20270402T090000/)
  // A ring is listed under the day on which it sounds, two days before April 13.
  expect(await call('listDayRings', { day: '2026-04-11' })).toEqual([{ text: '宝子，生日还有2天', time: '09:00:00', lead: 0 }])

  await tap(list, '生日 还有')
  await tap(detail, '归档')
  await detail.getByText('已归档').waitFor()
  await detail.getByRole('button', { name: '恢复' }).waitFor()
  expect(await feed()).not.toContain('VEVENT')
  expect(await call('listDayRings', { day: '2026-04-11' })).toEqual([])
  await tap(detail, '返回')
  await list.getByText('暂无纪念日').waitFor()
  await tap(list, '归档')
  await page.getByRole('button', { name: '恢复', exact: true }).tap()
  await page.getByText('暂无归档纪念日').waitFor()
  // Restoring has to bring back the reminder that was set, not just the day.
  expect((await feed()).match(/TRIGGER:-P2D/g)).toHaveLength(11)
  await page.goBack()
  await tap(list, '生日 还有')
  await tap(detail, '删除')
  await tap(page, '确定')
  await list.getByText('暂无纪念日').waitFor()
  expect(await feed()).not.toContain('VEVENT')
})

test('the wheels keep the day when the calendar is switched, and all days ring as they were set on another device', async () => {
  const { page, call, editor } = await start()
  // With type 1, the time is a lunar date, and countdown 1 marks its month as the leap month. In
  // 2023, the tenth of the leap second month was March 31.
  const id = await call('updateEvent', { eventName: '闰月', time: '2023-02-10', type: 1, countdown: 1 })
  await page.goto(`/pages/countdownDay/addCountdownDay?id=${id}`)
  const shown = () => page.locator('.van-picker-column__item--selected').allInnerTexts()
  await tap(editor, '选择日期')
  await expect.poll(shown).toEqual(['2023年', '闰二月', '初十'])
  await page.getByRole('tab', { name: '公历' }).tap()
  await expect.poll(shown).toEqual(['2023年', '3月', '31日'])
  await page.getByRole('tab', { name: '农历' }).tap()
  await expect.poll(shown).toEqual(['2023年', '闰二月', '初十'])
  // 2024 has no leap second month. The wheel falls back to the ordinary one, so countdown is saved
  // as 0.
  await turn(page, '2024年')
  await tap(page, '确定')
  // The editor is already open when this setting changes. Saving the form must not overwrite it
  // with what the editor loaded earlier.
  await call('updateWarn', { type: 3, remark: '07:30', isWarn: 1 })
  await tap(editor, '保存纪念日')
  await expect.poll(() => call('listEvent')).toMatchObject([{ time: '2024-02-10', type: 1, countdown: 0 }])
  // The tenth of the second lunar month of 2024 was March 19, so the ring a day ahead belongs to
  // March 18.
  expect(await call('listDayRings', { day: '2024-03-18' })).toEqual([{ text: '宝子，闰月还有1天', time: '07:30:00', lead: 0 }])
})

test("a day gets its own background and entries with photos, and a refused background isn't reported as saved", async () => {
  const { page, call, detail } = await start()
  const id = await call('updateEvent', { eventName: '相识', time: '2026-03-14' })
  await call('updateEventRecord', { eventId: id, time: '2024-05-20', content: '<p>去年</p>' })
  await page.goto(`/pages/countdownDay/countdownDayDetail?id=${id}`)
  await detail.getByText('就是今天').waitFor()

  await tap(detail, '背景')
  const picker = on(page, 'countdownDayBg')
  const background = async () => (await call('listEvent'))[0].background
  await choosePicture(page, () => tap(picker, '上传图片'))
  await expect.poll(background).toContain('upload')
  await tap(picker, '删除背景')
  await tap(page, '确定')
  // Without its own picture, the day returns to the first built-in one.
  await expect.poll(background).toBe('../../static/bgday/1.jpg')
  // The refusal is in the body, while the HTTP status is still 200. It is given once, so the
  // second save reaches the server, and only then may the picker close.
  await page.route('**/event/appUpdate', (route) => route.fulfill({ json: { code: 500, msg: '稍后再试' } }), { times: 1 })
  await tap(picker, '保存')
  await page.getByText('稍后再试').waitFor()
  await tap(picker, '保存')
  await picker.waitFor({ state: 'detached' })

  await tap(detail, '添加记录')
  const form = on(page, 'addCountdownRecord')
  await choosePicture(page, () => tap(form, '添加图片'))
  await form.getByText('1/9').waitFor()
  await form.getByText('%').waitFor({ state: 'detached' })
  await tap(form, '保存记录')
  await page.getByText('请输入记录内容').waitFor()
  await form.getByLabel('正文').fill('一起看了电影')
  await tap(form, '保存记录')
  await form.waitFor({ state: 'detached' })
  await detail.getByRole('button', { name: '记录', exact: true }).tap()
  const records = on(page, 'countdownRecord')
  // The first two numbers follow the entries, the last one the photos: one entry from the call and
  // one from the form, with one photo. Removing the photo therefore only changes the last number.
  await expect.poll(() => records.locator('dd').allInnerTexts()).toEqual(['2', '2', '1'])
  await tap(records, '编辑')
  await form.getByText('一起看了电影').waitFor()
  await tap(form, '移除图片')
  await tap(form, '保存记录')
  await expect.poll(() => records.locator('dd').allInnerTexts()).toEqual(['2', '2', '0'])
  await tap(records, '删除')
  await tap(page, '确定')
  await expect.poll(() => records.locator('dd').allInnerTexts()).toEqual(['1', '1', '0'])
})

test('a background that is chosen after a reload reaches the editor below, and no later one', async () => {
  const { page, call, list, editor, detail } = await start()
  await call('updateEvent', { eventName: '搬家', time: '2025-01-01', background: '../../static/bgday/2.jpg' })
  await tap(page, '纪念日')
  await tap(list, '搬家')
  await tap(detail, '编辑纪念日')
  // The new name isn't saved when the page is reloaded below, so it has to survive together with
  // the link between picker and editor.
  await editor.getByLabel('事件名称').fill('搬新家')
  await tap(editor, '背景图片')
  await on(page, 'countdownDayBg').waitFor()
  await page.reload()
  await page.getByRole('radio', { name: '背景3' }).tap()
  await page.goBack()
  await tap(editor, '保存纪念日')
  await editor.waitFor({ state: 'detached' })
  expect(await call('listEvent')).toMatchObject([{ eventName: '搬新家', background: '../../static/bgday/3.jpg' }])

  await tap(detail, '返回')
  await tap(list, '添加纪念日')
  // If the earlier choice were still waiting to be picked up, the new day would start with picture
  // 3.
  expect(await editor.locator('.thumbnail img').getAttribute('src')).toBe('/static/bgday/1.jpg')
})

test('on the desktop, the events of a day before 1970 replace those with its old key, and are deleted with it', async () => {
  const { page, id: user, call, editor, detail } = await start()
  const id = await call('updateEvent', { eventName: '生日', time: '1958-05-20', remark: 3 })
  // An earlier version used these keys.
  let keys = [`countdown:${user}:生日:2025-05-20:09:00`]
  await page.exposeFunction('addEvent', ({ eventKey }: { eventKey: string }) => keys.push(eventKey))
  await page.exposeFunction('deleteEvents', (which: { eventKeyPrefix: string }) => {
    // A call without a prefix removes nothing, so it can't empty the list by accident and let the
    // test pass.
    keys = keys.filter((key) => !which.eventKeyPrefix || !key.startsWith(which.eventKeyPrefix))
  })
  // exposeFunction puts both functions on window, so window itself can serve as the calendar. The
  // script runs when a document is created and must be added before goto.
  await page.addInitScript('window.tessalyDesktop = { isDesktop: true, calendar: window }')
  await page.goto(`/pages/countdownDay/countdownDayDetail?id=${id}`)
  await tap(detail, '编辑纪念日')
  await editor.getByLabel('事件名称').fill('爸爸生日')
  await tap(editor, '保存纪念日')
  await detail.getByText('爸爸生日还有').waitFor()
  // The old key contains the name, the new one the id of the day. Comparing the whole array also
  // catches an event that was added twice.
  expect(keys).toEqual([`countdown:${user}/${id}:2026-05-20:09:00`])
  await tap(detail, '删除')
  await tap(page, '确定')
  await expect.poll(() => keys).toEqual([])
})

test("the list passes its days to an iPhone's widget, and tells Android's to load them", async () => {
  const { page, call } = await start()
  const id = await call('updateEvent', { eventName: '搬家', time: '2026-03-04' })
  const heard: string[] = []
  await page.exposeFunction('hear', (text: string) => heard.push(text))
  // The data for the iPhone arrives as JSON text. The word refresh carries its own quotes so that
  // it can be parsed the same way.
  await page.addInitScript(
    `window.tessalyPlugins = { TimelineWidget: { syncMemorialDayData: ({ data }) => hear(data) }, Event: { refreshData: () => hear('"refresh"') } }`,
  )
  const item = { id, eventName: '搬家', time: '2026-03-04', showtime: '2026-03-04', days: 10, type: 0, background: '', remark: '0' }
  for (const [platform, expected] of Object.entries({ ios: { items: [item] }, android: 'refresh' })) {
    await page.goto(`/pages/countdownDay/listCountdownDay?platform=${platform}`)
    // splice empties the list at each poll, so that nothing sent for one platform is counted for
    // the next.
    await expect.poll(() => heard.splice(0).map((text) => JSON.parse(text))).toEqual([expected])
  }
})
