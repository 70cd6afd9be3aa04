/*
 * Takes matters through the board with four quadrants, the sheet for new ones, the detail screen
 * and the history, and checks that the server's data follows. `openBoard` signs in a new user and
 * returns the empty board. From there the tests tap like a user, or change matters through the API
 * as another device would. Reminders are read straight from the `calendarEvent` table with
 * `eventsOf`. Routes refuse, lose or delay requests, to show that a change is neither lost,
 * doubled nor wrongly shown as done.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { sql } from '../../server/store'
import { screen, useJourney } from '../journey'
import { doubleTap } from '../touch'
import { button, settled } from '../reading'
import { UNTIL_TOLD } from '../slowNetwork'

const journey = useJourney()

async function openBoard() {
  const user = await journey.signedIn()
  await user.page.getByRole('navigation').getByRole('button', { name: '事项' }).tap()
  const board = screen(user.page, 'nav/matter')
  await board.getByRole('tab', { name: '四象限' }).tap()
  const card = (name: string) => board.getByRole('region', { name })
  // The empty text shows that the list has been loaded, so a later wait for a matter or for 暂无任务
  // doesn't see a half-built board.
  await card('Ⅰ').getByText('暂无任务').waitFor()
  return { ...user, board, card }
}

/** Refuses the next save of a matter. */
const refuseOnce = (page: Page, msg: string) =>
  page.route('**/modules/matter/appUpdate', (route) => route.fulfill({ json: { code: 500, msg, data: null } }), { times: 1 })

/** The events that ring. A finished matter keeps its events, but they are skipped. */
const eventsOf = (userId: number) =>
  journey.house.store.all(sql`SELECT "body", "rrule", substr("calendarEvent"."startTime", 12) AS "time" FROM "calendarEvent"
    LEFT JOIN "matter" ON "matter"."id" = "recordId" WHERE "calendarEvent"."userId" = ${userId} AND "isComplete" IS NOT 1`)

test('a matter is planned, renamed, completed, opened again and deleted, and its reminders follow', async () => {
  const { page, id: userId, card } = await openBoard()
  // A locator is resolved again at each use, so this is whichever dialog is last at that moment:
  // the sheet itself, or a picker that has opened above it.
  const sheet = page.getByRole('dialog').last()
  /** Confirms the sheet with this title. The sheets that load their code first need a moment until they are on top. */
  const confirm = (name: string) =>
    page
      .getByRole('dialog')
      .filter({ has: page.getByRole('heading', { name }) })
      .getByRole('button', { name: '确定' })
      .tap()
  await card('Ⅱ').getByRole('button', { name: '添加' }).tap()
  // The signs %, & and # have a meaning in URLs. The title must come through unchanged into the
  // reminder and the detail screen.
  await sheet.getByLabel('事项标题').fill('50% 的水 & #茶')

  await sheet.getByRole('button', { name: '日期、时间和重复' }).tap()
  await sheet.getByRole('button', { name: '添加' }).tap()
  await confirm('提醒时间')
  await sheet.getByRole('button', { name: '重复' }).tap()
  await sheet.getByRole('button', { name: '每周' }).tap()
  await confirm('选择星期')
  await confirm('选择日期')
  // No day of the week has been chosen yet.
  await sheet.getByRole('button', { name: '保存事项' }).tap()
  await page.getByText('请选择日期').waitFor()
  await sheet.getByRole('button', { name: '日期、时间和重复' }).tap()
  await sheet.getByRole('button', { name: '重复' }).tap()
  await sheet.getByRole('button', { name: '每周' }).tap()
  await sheet.getByRole('heading', { name: '选择星期' }).waitFor()
  // Sunday is tapped first, but the rule and the label put Monday first: BYDAY=MO,SU and 每周一、日.
  for (const day of ['周日', '周一']) await sheet.getByRole('button', { name: day }).tap()
  await confirm('选择星期')
  await confirm('选择日期')

  await sheet.getByRole('button', { name: '分类' }).tap()
  await sheet.getByRole('button', { name: '添加' }).tap()
  await sheet.getByPlaceholder('请输入分类名称').fill('家务')
  await confirm('添加分类')
  await sheet.getByRole('radio', { name: '家务' }).tap()
  await sheet.getByRole('button', { name: '保存事项' }).tap()
  await card('Ⅱ').getByText('每周一、日').waitFor()
  expect(eventsOf(userId)).toMatchObject([{ body: '宝子，50% 的水 & #茶到了', rrule: 'FREQ=WEEKLY;WKST=SU;BYDAY=MO,SU' }])

  // The screen of a matter saves the changes when it closes.
  await card('Ⅱ').getByText('50% 的水 & #茶').tap()
  const detail = screen(page, 'tarbar/matterDetail')
  expect(await detail.getByLabel('标题').inputValue()).toBe('50% 的水 & #茶')
  await detail.getByRole('button', { name: '优先级' }).tap()
  await sheet.getByRole('radio', { name: 'Ⅲ' }).tap()
  await detail.getByLabel('标题').fill('浇花')
  await detail.getByRole('button', { name: '返回' }).tap()
  await card('Ⅲ').getByText('浇花').waitFor()
  // Still a single event: the rename changed its text and left the weekly rule as it was.
  expect(eventsOf(userId)).toMatchObject([{ body: '宝子，浇花到了', rrule: 'FREQ=WEEKLY;WKST=SU;BYDAY=MO,SU' }])

  // The tick is saved even if the newest reminder times can't be read.
  await page.route('**/matter/appDetail*', (route) => route.abort(), { times: 1 })
  await card('Ⅲ').getByRole('checkbox').tap()
  await card('Ⅲ').getByText('暂无任务').waitFor()
  // Polled, because the tick shows on the board before the reminder is certain to be gone.
  await expect.poll(() => eventsOf(userId)).toEqual([])
  await page.goto('/pages/tarbar/matterHistory')
  const history = screen(page, 'tarbar/matterHistory')
  await history.getByRole('checkbox', { name: '浇花' }).tap()
  // Four empty texts mean that none of the sections of the history has a matter left.
  await expect.poll(() => history.getByText('暂无已完成事项').count()).toBe(4)
  await expect.poll(() => eventsOf(userId)).toMatchObject([{ body: '宝子，浇花到了' }])

  await page.goto('/pages/nav/matter')
  await screen(page, 'nav/matter').getByRole('tab', { name: '四象限' }).tap()
  await card('Ⅲ').getByText('浇花').tap()
  // The first round completes the matter, so no event rings and the box is ticked. The second
  // opens it again, and the event is back.
  for (const count of [0, 1]) {
    // The wait begins before the tap so that a fast reply isn't missed. Once the reply is
    // complete, the table can be read without polling.
    const saved = page.waitForResponse('**/matter/appUpdate')
    const box = detail.getByRole('checkbox', { name: '完成' })
    await box.tap()
    await (await saved).finished()
    expect(eventsOf(userId)).toHaveLength(count)
    // The next tap must start from the settled state, or it would switch the box in the wrong
    // direction.
    await settled(box, !count)
  }
  await detail.getByRole('button', { name: '删除事项' }).tap()
  await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).tap()
  await card('Ⅲ').getByText('暂无任务').waitFor()
  // An event whose matter no longer exists would still be selected, since the left join gives it
  // no `isComplete`. The empty list therefore shows that the event was deleted as well.
  expect(eventsOf(userId)).toEqual([])
})

test('changes that the server refuses are neither lost nor shown as done', async () => {
  const { page, token, card } = await openBoard()
  const sheet = page.getByRole('dialog').last()
  await card('Ⅰ').getByRole('button', { name: '添加' }).tap()
  await sheet.getByLabel('事项标题').fill('交房租')
  await refuseOnce(page, '今天不行')
  await sheet.getByRole('button', { name: '保存事项' }).tap()
  await page.getByText('今天不行').waitFor()
  expect(await sheet.getByLabel('事项标题').inputValue()).toBe('交房租')
  // The refusal was for one request, so this save goes through. The list must then have one matter
  // in spite of the two taps.
  await doubleTap(sheet.getByRole('button', { name: '保存事项' }))
  await card('Ⅰ').getByText('交房租').waitFor()
  expect((await journey.call('listMatter', {}, { token })).data).toHaveLength(1)

  // The server gives no reason here, so the app has to show its own text, 操作失败.
  await refuseOnce(page, '')
  await card('Ⅰ').getByRole('checkbox').tap()
  await page.getByText('操作失败').waitFor()
  // The refused tick has left the matter in its quadrant, where it can be opened.
  await card('Ⅰ').getByText('交房租').tap()

  const detail = screen(page, 'tarbar/matterDetail')
  await refuseOnce(page, '还没到期')
  await detail.getByRole('checkbox').tap()
  await page.getByText('还没到期').waitFor()
  expect(await detail.getByRole('checkbox').getAttribute('aria-checked')).toBe('false')
  // If the title is cleared, the old one stays, and the description is still saved.
  await detail.getByLabel('标题').fill('')
  await detail.getByLabel('描述').fill('每月五号')
  await page.context().setOffline(true)
  await detail.getByRole('button', { name: '返回' }).tap()
  await page.getByText('事项未保存，连上网络后会自动保存').waitFor()
  // The app is closed in the meantime, and sends the change at the next start.
  const context = page.context()
  // Closes the page but keeps the context, whose storage holds the unsaved change. Opening the
  // start page with a connection is enough to send it.
  await page.close()
  await context.setOffline(false)
  await (await context.newPage()).goto('/')
  await expect
    .poll(async () => (await journey.call('listMatter', {}, { token })).data)
    .toMatchObject([{ title: '交房租', remark: '每月五号', isComplete: 0 }])
})

test('if a ticked matter leaves while the finger is on its way to the next one, no other matter is ticked', async () => {
  const { page, token, card } = await openBoard()
  const ask = journey.asking(token)
  for (const title of ['丁', '丙', '乙', '甲']) await ask('updateMatter', { title, startTime: '2026-03-17 ' })
  // Installed before the reload, so that the timers of the freshly loaded page obey this clock.
  await page.clock.install()
  await page.reload()
  await screen(page, 'nav/matter').getByRole('tab', { name: '四象限' }).tap()
  const box = (name: string) => card('Ⅰ').getByRole('checkbox', { name })
  const topOf = async (name: string) => (await box(name).boundingBox())?.y
  // Remembers where 乙 stands, directly below 甲. That is where the finger is heading.
  const next = await topOf('乙')
  // From here on, the page's timers advance only through `runFor`, so the moment of each tap is
  // exact.
  await page.clock.pauseAt(Date.now() + 60_000)
  const loaded = page.waitForResponse('**/matter/appList*')
  await box('甲').tap()
  await (await loaded).finished()
  await page.clock.runFor(1500)
  // 甲 has left and the rows have moved up, so 丙 is now where 乙 was.
  await expect.poll(() => topOf('丙')).toBe(next)
  // This tap was meant for 乙 and must have no effect. `force` skips Playwright's own checks, which
  // could otherwise hold the tap back.
  await box('丙').tap({ force: true })
  // After another half second, taps count again, and 乙 can be ticked on purpose.
  await page.clock.runFor(500)
  await box('乙').tap()
  await expect
    .poll(async () => (await ask('listMatter', { isComplete: 0 })).map(({ title }: { title: string }) => title))
    .toEqual(['丁', '丙'])
})

test("a tick stays while the list can't be loaded, and a matter that was moved on another device rings at its new time", async () => {
  const { page, token, id, card } = await openBoard()
  const ask = journey.asking(token)
  const at = (time: string) => ({ startTime: `2027-01-05 ${time}`, warnTime: time })
  const matter = await ask('updateMatter', { title: '交房租', ...at('08:00:00') })
  await page.reload()
  await screen(page, 'nav/matter').getByRole('tab', { name: '四象限' }).tap()
  const box = card('Ⅰ').getByRole('checkbox')
  await box.waitFor()
  // The page still has the matter at 08:00 and isn't told about the new time.
  await ask('updateMatter', { id: matter, ...at('15:00:00') })

  await page.route('**/matter/appList**', (route) => route.abort())
  const failed = page.waitForEvent('requestfailed')
  await box.tap()
  await failed
  // The save went through and just the reload of the list failed, so the box must not fall back to
  // the old list.
  await settled(box, true)
  // Another screen that loads doesn't know about this list.
  const tabs = page.getByRole('navigation')
  await Promise.all([page.waitForResponse('**/feature/appListNew**'), button(tabs, '应用').tap()])
  await button(tabs, '事项').tap()
  await settled(box, true)
  await box.tap()
  // Opening the matter again has to use the time that the server has now, 15:00, and not the 08:00
  // that the page was loaded with.
  await expect.poll(() => eventsOf(id)).toMatchObject([{ time: '15:00:00' }])
  await settled(box, false)

  // The tick is stored before its reminder is looked up, because the app may be left right after it.
  await box.tap()
  await settled(box, true)
  // The handler does nothing, so the lookup of the reminder stays unanswered. The change of the
  // tick must be stored without it.
  await page.route('**/matter/appDetail**', () => {})
  await box.tap()
  await expect.poll(async () => (await ask('detailMatter', { id: matter })).isComplete).toBe(0)
})

test("a matter that is being typed survives a reload, and isn't offered to the next account", async () => {
  const { page, token, board, card } = await openBoard()
  const title = page.getByLabel('事项标题')
  const write = (quadrant = 'Ⅰ') => card(quadrant).getByRole('button', { name: '添加' }).tap()
  const send = () => page.getByRole('button', { name: '保存事项' }).tap()
  await write()
  await title.fill('给小红的惊喜')
  const planned = button(page, '日期、时间和重复 今天 每天')
  await page.getByRole('button', { name: '日期、时间和重复' }).tap()
  await page.getByRole('button', { name: /^重复/ }).tap()
  await button(page, '每天').tap()
  await button(page, '确定').tap()
  await planned.waitFor()
  // The server stores the matter while the app sees a failed request, so the next attempt could
  // create a second one.
  await page.route('**/matter/appUpdate', (route) => route.fetch().then(() => route.abort()), UNTIL_TOLD)
  await send()
  await page.getByText('网络请求失败').waitFor()
  await page.reload()
  await board.getByRole('tab', { name: '四象限' }).tap()
  // The draft is offered in another quadrant than the one where it was begun.
  await write('Ⅱ')
  expect(await title.inputValue()).toBe('给小红的惊喜')
  // The date picker still knows the repeat.
  await planned.tap()
  await button(page, '确定').tap()
  await planned.waitFor()
  // The matter has arrived, but the reply was lost. What is sent now is the same matter, in the quadrant that was tapped last.
  await title.fill('给小红的礼物')
  await send()
  await card('Ⅱ').getByText('给小红的礼物').waitFor()
  expect((await journey.call('listMatter', {}, { token })).data).toHaveLength(1)
  await write()
  await title.fill('还没写完')

  // Closes the sheet with unsaved text in it. The next account, on the same page, must find an
  // empty title.
  await page.goBack()
  await title.waitFor({ state: 'detached' })
  await journey.changeAccount(page)
  await page.getByRole('navigation').getByRole('button', { name: '事项' }).tap()
  await board.getByRole('tab', { name: '四象限' }).tap()
  await write()
  expect(await title.inputValue()).toBe('')
})
