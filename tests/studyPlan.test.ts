/*
 * Plays a user's way through the study plan screens in a browser, and compares what the screens
 * show with what the API has stored. Apart from the first test, each one starts from `withPlan`,
 * which sets up a plan, a subject and a way to add tasks through the API, so that the screens are
 * used just for what is being tested. The page's clock stands still until a test moves it, which
 * makes durations exact. Lost replies, refused saves and closed pages are staged with routes and
 * new pages. A form that has disappeared is the sign that its save is through, so tests wait for
 * `gone` before they read the stored entries.
 */
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { killablePhone, whenKept } from './killablePhone'
import { textOf, topButton } from './reading'
import { doubleTap, longPress, swipe } from './touch'
import { UNTIL_TOLD } from './slowNetwork'

/** A Monday. */
const journey = useJourney({ clock: () => new Date('2026-05-04T09:00:00+08:00') })

/**
 * Sets the date that the page reads and holds it there, while timers go on running in real time.
 * The day is fixed to 4 May, so tests that need another morning set the clock themselves. The
 * clock belongs to the whole browser context, so pages that are opened later share it.
 */
const at = (page: Page, time: string) => page.clock.setFixedTime(`2026-05-04T${time}+08:00`)
const on = (page: Page, name: string) => screen(page, `studyPlan/${name}`)
const gone = (target: Locator) => target.waitFor({ state: 'detached' })
/** Presses a button of the timer as people do. Within 300 ms, it would count as a bounce of the finger. */
async function press(page: Page, name: string) {
  // This is real time. Moving the fixed clock with `at` doesn't count as waiting.
  await page.waitForTimeout(300)
  await topButton(page, name).tap()
}

/**
 * The task made by `add` lasts 48 minutes, from 10:00 to 10:48, and other tests calculate with
 * that: 24 minutes studied are 50%, and two ticked tasks are 96 minutes. `add` resolves to the id
 * of the task, and can be called several times for the same plan.
 */
async function withPlan() {
  const { page, ...account } = await journey.signedIn()
  const call = journey.asking(account.token)
  const planId = await call('updatePlan', { name: '考研', startTime: '2026-05-01', endTime: '2026-05-31' })
  const type = await call('updateTypeCommon', { name: '英语', category: 803 })
  const add = (name: string) => call('updatePlanDetail', { planId, type, name, startTime: '10:00', endTime: '10:48', repeatType: 1 })
  await at(page, '10:00:00')
  return { page, account, call, planId, add }
}

test('a new user creates a plan, a subject and a task for each rule, and finds each on its days', async () => {
  const { page } = await journey.signedIn()
  await at(page, '09:00:00')
  await topButton(page, '学习计划').tap()
  await topButton(page, '创建计划').tap()
  await page.getByLabel('计划名称').fill(' 考研 ')
  // If the second tap created another plan, 共30天 would be found twice, and the tap on it below
  // would fail because a locator must match one element.
  await doubleTap(topButton(page, '保存计划'))
  await gone(on(page, 'addStudyPlan'))
  await page.getByText('共30天').tap()

  const [day, form] = [on(page, 'studyPlanDetail'), on(page, 'addStudyPlanDetail')]
  await topButton(day, /^5月6日/).tap()
  for (const [rule, choices] of Object.entries({ 不重复: [], 每日: [], 每周: ['周日', '周三'], 每月: ['7号'], 间隔: [], 艾宾浩斯: [] })) {
    await topButton(day, '添加任务').tap()
    await form.getByLabel('任务内容').fill(rule)
    await topButton(form, /^科目/).tap()
    // The account has no subject yet, so the first round creates one on the way. The later rounds
    // find it in the picker. The & in the name shows that the text arrives unchanged.
    if (rule === '不重复') {
      await topButton(page, '添加分类').tap()
      await page.getByLabel('分类名称').fill('语&文')
      await topButton(page, '保存分类').tap()
      await gone(on(page, 'addClass'))
      await on(page, 'listClass').getByText('语&文').waitFor()
      // The wait has to begin before going back, because the reply could otherwise arrive before
      // anyone listens. The picker is opened again after the reply, when the new subject is known
      // to the form.
      const subjectsRead = page.waitForResponse('**/type/appList')
      await page.goBack()
      await subjectsRead
      await topButton(form, /^科目/).tap()
    }
    await topButton(page, '确定').tap()
    await form.getByRole('radio', { name: rule }).tap()
    for (const choice of choices) await topButton(page, choice).tap()
    if (rule === '间隔') await page.getByRole('dialog').getByRole('textbox').fill('3')
    // 每周, 每月 and 间隔 ask for details in a dialog of their own, which has to be confirmed. The other
    // three rules have none.
    if (choices.length || rule === '间隔') await topButton(page, '确定').tap()
    await topButton(form, '保存任务').tap()
    await gone(form)
  }

  const names = async () => (await day.locator('article h2').allInnerTexts()).join(' ')
  // 4 May is a Monday, so 每周 with 周日 and 周三 is due on the 6th and the 10th. 间隔 with 3 gives the
  // 4th, 7th and 10th, 每月 with 7号 gives the 7th, and 不重复 stays on the 6th, the day that was open
  // when the tasks were added.
  for (const [date, due] of [
    ['04', '每日 间隔 艾宾浩斯'],
    ['05', '每日 艾宾浩斯'],
    ['06', '不重复 每日 每周 艾宾浩斯'],
    ['07', '每日 每月 间隔'],
    ['09', '每日'],
    ['10', '每日 每周 间隔'],
  ]) {
    // The plus sign turns "04" into 4, because the buttons show the day without a leading zero.
    await topButton(day, new RegExp(`^5月${+date!}日`)).tap()
    await expect.poll(names).toBe(due)
  }

  // The days were tapped as 周日, 周三 but are listed from Monday on, so the order of tapping doesn't
  // matter.
  await longPress(day.getByText('每周 (周三、周日)'))
  await topButton(page, '编辑任务').tap()
  await form.getByLabel('任务内容').fill('周测')
  // Nothing has been saved at this point. The new name has to come back from what the phone kept,
  // together with the rule of the task that is being edited.
  await page.reload()
  await form.getByText('【每周三、周日】').waitFor()
  expect(await form.getByLabel('任务内容').inputValue()).toBe('周测')
}, 240_000)

test('a timed session with pauses, a sleeping phone, a reload and a failed save has the right minutes on every screen', async () => {
  const { page, call, planId, add } = await withPlan()
  await add('背单词')
  await topButton(page, '学习计划').tap()
  await page.getByText('共30天').tap()
  await page.getByText('背单词').tap()
  const pressAt = (time: string, name: string) => at(page, time).then(() => press(page, name))
  await pressAt('09:00:00', '开始')
  // 59 seconds have been counted. The four minutes of pause until 结束 must not lift the session
  // over the limit of one minute.
  await pressAt('09:00:59', '暂停')
  await pressAt('09:05:00', '结束')
  await page.getByText('学习时间不足1分钟').waitFor()

  await pressAt('10:00:00', '开始')
  await pressAt('10:05:00', '暂停')
  await pressAt('10:10:30', '继续')
  await at(page, '10:29:00')
  // 5:00 before the pause and 18:30 since 10:10:30 make 23:30. The reload must give the same sum,
  // so the pause has to be remembered as well as the start.
  await page.getByText('23:30').waitFor()
  await page.reload()
  await page.getByText('23:30').waitFor()
  await pressAt('10:30:00', '暂停')
  // The close button and the browser's way back both have to ask before they leave a session, and
  // 继续计时 keeps it in either case.
  for (const leave of [() => topButton(page, '关闭').tap(), () => page.goBack()]) {
    await leave()
    await topButton(page, '继续计时').tap()
  }
  // The end is pressed without a connection. The session must stay on the screen after the error,
  // so that the same button can send it again.
  await page.context().setOffline(true)
  await pressAt('10:31:00', '结束')
  await page.getByText('保存失败').waitFor()
  await page.context().setOffline(false)
  await press(page, '结束')
  await gone(on(page, 'studyCalTime'))
  // The counted time is 5:00 plus 19:30, which is 24:30 and is stored as 24 full minutes. The end
  // is the moment of 结束, 10:31, and not the pause at 10:30.
  const entry = { startTime: '2026-05-04 10:00:00', endTime: '2026-05-04 10:31:00', duration: 24 }
  expect(await call('listPlanDetailLog', {})).toMatchObject([entry])

  // 24 of the planned 48 minutes are 50%. Of the 1440 minutes of a day they are 1.7%, which leaves
  // 1416 minutes, or 23 hours and 36 minutes, as 其他时间.
  for (const [path, text] of [
    [`studyPlanDetail?id=${planId}`, /00:24:00.*完成度 50%/],
    [`count?planId=${planId}`, /00:24:00.*完成 50%/],
    [`countMap?planId=${planId}`, /其他时间 98.3% 23小时36分 英语 1.7% 24分/],
  ] as const) {
    await page.goto(`/pages/studyPlan/${path}`)
    await expect.poll(() => textOf(on(page, path.split('?')[0]!))).toMatch(text)
  }
  const download = page.waitForEvent('download')
  await topButton(page, '导出图片').tap()
  expect((await download).suggestedFilename()).toMatch(/^stats_\d+\.png$/)

  await page.goto('/pages/loveTime/loveTime')
  // Restricts the search to the page of the ring that isn't inert, so that a card on another page
  // of it can't match.
  const card = page.locator('.ring-page:not([inert]) .item').filter({ hasText: '背单词' })
  await expect.poll(() => textOf(card)).toMatch(/^10:00 10:31 背单词 学习计划 24'/)
  await card.getByRole('button').tap()
  await page.getByLabel('学习备注').fill('第三单元')
  // The note is typed but not saved when the page reloads, so 保存修改 has to send the restored text.
  await page.reload()
  await topButton(page, '保存修改').tap()
  await gone(on(page, 'studyCalTime'))
  const entries = await call('listPlanDetailLog', {})
  // The array must match in length, too: the edit changes the remark of the entry and doesn't add
  // a second one.
  expect(entries).toMatchObject([{ ...entry, remark: '第三单元' }])

  await page.goto(`/pages/studyPlan/studyPlanDetail?id=${planId}`)
  await longPress(page.getByText('背单词'))
  await topButton(page, '计时记录').tap()
  await longPress(page.getByText('第三单元'))
  await topButton(page, '删除').tap()
  await topButton(page, '确定').tap()
  await page.getByText('这个故事还没有完结').waitFor()
}, 240_000)

test('a finger that bounces on the timer presses one button, and a session that is ended the next morning has no night in it', async () => {
  const { page, call, add } = await withPlan()
  await page.goto(`/pages/studyPlan/studyCalTime?id=${await add('背单词')}`)
  await at(page, '21:00:00')
  // If the second tap counted, it would pause the session at once, and there would be no 暂停 to tap
  // at 21:40.
  await doubleTap(topButton(page, '开始'), 100)
  await at(page, '21:40:00')
  await page.waitForTimeout(300)
  await doubleTap(topButton(page, '暂停'), 100)
  // The session was paused at 21:40 and is ended at 08:00 the next day. The entry closes at the
  // pause, so it has 40 minutes and belongs to 4 May. If the bounce on 暂停 had resumed the session,
  // the night would have been counted.
  await page.clock.setFixedTime('2026-05-05T08:00:00+08:00')
  await press(page, '结束')
  await page.getByText('已保存到5月4日').waitFor()
  await gone(on(page, 'studyCalTime'))
  expect(await call('listPlanDetailLog', {})).toMatchObject([{ endTime: '2026-05-04 21:40:00', duration: 40 }])
})

test('a running session and its note survive a killed browser and an ended sign-in', async () => {
  const { account, call, add } = await withPlan()
  const id = await add('背单词')
  const phone = killablePhone(journey, account)
  // Starts the browser again at the given time and opens the form of the same task. What the form
  // shows then must come from what was kept before the kill.
  async function launch(time: string) {
    const page = await phone.start(`2026-05-04T${time}:00+08:00`)
    await page.goto(`/pages/studyPlan/studyCalTime?id=${id}`)
    return page
  }
  const write = (page: Page) => page.getByRole('tab', { name: '手动' }).tap()
  const note = (page: Page) => page.getByLabel('学习备注')
  let page = await launch('10:00')
  await topButton(page, '开始').tap()
  await write(page)
  await note(page).fill('第三')
  // Killing the browser before the note has been kept would lose it, and the test would depend on
  // chance.
  await whenKept(page, '第三')
  await phone.kill()

  page = await launch('10:45')
  // The time in which the browser was dead counts, because the session wasn't paused: 10:00 to
  // 10:45.
  await page.getByText('45:00').waitFor()
  await topButton(page, '暂停').tap()
  // Answers one save as if the sign-in had ended. The app goes to the login screen, and the entry
  // isn't stored. Later saves reach the server again.
  await page.route('**/planDetailLog/appUpdate', (route) => route.fulfill({ json: { code: 300, msg: '登录失效' } }), { times: 1 })
  await press(page, '结束')
  await screen(page, 'login/login').waitFor()
  await phone.kill()

  page = await launch('10:50')
  await write(page)
  await expect.poll(() => note(page).inputValue()).toBe('第三')
  // What is typed while the session is being saved is stored, too.
  let arrive = () => {}
  // Holds the request back until `arrive` is called, which gives the test time to type while the
  // save is under way.
  const late = new Promise<void>((done) => (arrive = done))
  await page.route('**/planDetailLog/appUpdate', (route) => late.then(() => route.continue()), { times: 1 })
  await topButton(page, '保存记录').tap()
  // Puts the cursor behind 第三, so that the typed 单元 continues it.
  await note(page).press('End')
  await page.keyboard.type('单元')
  arrive()
  await gone(on(page, 'studyCalTime'))
  expect(await call('listPlanDetailLog', {})).toMatchObject([{ startTime: '2026-05-04 10:00:00', duration: 45, remark: '第三单元' }])
})

test('a session that the phone has dropped is offered after three hours, once, only for a new entry of its day, and stored once', async () => {
  const { page: first, call, add } = await withPlan()
  const id = await add('背单词')
  const form = `/pages/studyPlan/studyCalTime?id=${id}`
  const note = (page: Page) => page.getByLabel('学习备注')
  const stored = async () =>
    (await call('listPlanDetailLog', {})).map((entry: Record<string, string>) => `${entry.startTime} ${entry.duration} ${entry.remark}`)
  // The new page shares the lasting storage of the context, but not the session storage of the
  // closed tab. It is opened before the old one closes.
  async function dropped(page: Page) {
    const next = await page.context().newPage()
    await page.close()
    return next
  }
  // An earlier entry of the same task on the same day. Editing it must not bring up the dropped
  // session.
  await call('updatePlanDetailLog', { planDetailId: id, startTime: '2026-05-04 08:00:00', endTime: '2026-05-04 09:00:00', duration: 60 })
  await first.goto(form)
  await first.getByRole('tab', { name: '手动' }).tap()
  await note(first).fill('第三单元')
  await whenKept(first, '第三单元')
  await first.getByRole('tab', { name: '计时' }).tap()
  await topButton(first, '开始').tap()
  await first.getByText('专注学习中').waitFor()

  let page = await dropped(first)
  // Five hours after the start, the session is still open. First an old entry is edited, then one
  // for 3 May is made. Both must be stored with their own values and leave the session waiting.
  await at(page, '15:00:00')
  await page.goto('/pages/loveTime/loveTime')
  await page.locator('.ring-page:not([inert]) .item').filter({ hasText: '背单词' }).getByRole('button').tap()
  await note(page).fill('旧')
  await topButton(page, '保存修改').tap()
  await gone(on(page, 'studyCalTime'))
  await page.goto(`${form}&nowDate=2026-05-03`)
  await note(page).fill('昨天')
  await topButton(page, '保存记录').tap()
  await gone(on(page, 'studyCalTime'))
  const others = ['2026-05-03 15:00:00 15 昨天', '2026-05-04 08:00:00 60 旧']
  expect(await stored()).toEqual(others)

  await at(page, '15:30:00')
  await page.goto(form)
  await topButton(page, '恢复').tap()
  // The session has been running since 10:00, so 15:30 gives five and a half hours, stored as 330
  // minutes.
  await page.getByText('05:30:00').waitFor()
  await topButton(page, '暂停').tap()
  // The app ends before the reply arrives.
  await page.route('**/planDetailLog/appUpdate', (route) => void route.fetch())
  await press(page, '结束')
  await expect.poll(stored).toHaveLength(3)
  page = await dropped(page)
  await at(page, '16:00:00')
  await page.goto(form)
  await topButton(page, '恢复').tap()
  // The session was paused at 15:30, so ending it at 16:00 still gives 330 minutes. It is sent a
  // second time, and the list must stay at three entries.
  await topButton(page, '结束').tap()
  await gone(on(page, 'studyCalTime'))
  expect(await stored()).toEqual([...others, '2026-05-04 10:00:00 330 第三单元'])
})

test('yesterday can be filled in as planned, and a timed session is a separate entry with its own note', async () => {
  const { page, call, planId, add } = await withPlan()
  await add('背单词')
  const entries = async () =>
    (await call('listPlanDetailLog', {})).map((entry: Record<string, string>) => `${entry.startTime} ${entry.duration} ${entry.remark}`)
  await page.goto(`/pages/studyPlan/studyPlanDetail?id=${planId}`)
  const day = on(page, 'studyPlanDetail')
  await page.getByText('背单词').tap()
  await topButton(page, '开始').tap()
  await at(page, '10:50:30')
  await page.getByRole('tab', { name: '手动' }).tap()
  // The minutes since 开始 replace the planned 48. The 30 seconds are dropped.
  await page.getByText('50分钟').waitFor()
  await page.getByLabel('学习备注').fill('第一章')
  await topButton(page, '保存记录').tap()
  await gone(on(page, 'studyCalTime'))
  expect(await entries()).toEqual(['2026-05-04 10:00:00 50 第一章'])

  await page.goto('/pages/loveTime/loveTime')
  await page.locator('.ring-page:not([inert]) .item').filter({ hasText: '背单词' }).getByRole('button').tap()
  await page.getByRole('tab', { name: '计时' }).tap()
  await topButton(page, '开始').tap()
  await at(page, '10:56:00')
  await press(page, '暂停')
  await press(page, '结束')
  await gone(on(page, 'studyCalTime'))
  // From 10:50:30 to 10:56:00 are 5:30, stored as 5. The string ends in a space because this entry
  // has no note: 第一章 stays with the entry from which the timer was opened.
  expect(await entries()).toEqual(['2026-05-04 10:00:00 50 第一章', '2026-05-04 10:50:30 5 '])

  await page.goto(`/pages/studyPlan/studyPlanDetail?id=${planId}`)
  // The strip has to be there before it is swiped back to 1 May.
  await topButton(day, /^5月8日/).waitFor()
  await swipe(day.locator('.strip'), { x: 170 })
  await topButton(day, /^5月1日/).tap()
  await day.getByText('背单词').tap()
  await page.getByText('5月1日 10:00').waitFor()
  await topButton(page, '保存记录').tap()
  await gone(on(page, 'studyCalTime'))
  // The entry was saved last but is listed first, because the list follows the start times. It has
  // the planned start and 48 minutes, although the clock says 10:56 on 4 May.
  expect((await entries())[0]).toBe('2026-05-01 10:00:00 48 ')

  await topButton(day, /^5月2日/).tap()
  await day.getByText('背单词').tap()
  await page.getByText('5月2日 10:00').waitFor()
  // The server stores the entry, but the form sees a failed request and reports 保存失败.
  await page.route('**/planDetailLog/appUpdate', (route) => route.fetch().then(() => route.abort()), UNTIL_TOLD)
  await topButton(page, '保存记录').tap()
  await page.getByText('保存失败').waitFor()
  await page.goBack()
  await gone(on(page, 'studyCalTime'))
  // What is saved after going forward to this form again is another entry.
  await page.goForward()
  await page.getByLabel('学习备注').fill('又一次')
  await topButton(page, '保存记录').tap()
  await gone(on(page, 'studyCalTime'))
  // The entry without a note is the one whose reply was lost. The second has the same start and
  // length but must not replace it.
  expect((await entries()).slice(1, 3)).toEqual(['2026-05-02 10:00:00 48 ', '2026-05-02 10:00:00 48 又一次'])
}, 240_000)

test('a summary survives a failed save and a reload, and is saved when the user leaves, even without a connection', async () => {
  const { page, call, planId } = await withPlan()
  await page.goto(`/pages/studyPlan/studyPlanDetail?id=${planId}`)
  await topButton(page, /^5月6日/).tap()
  await topButton(page, '今日总结').tap()
  await page.route('**/planLog/appUpdate', (route) => route.abort())
  await page.getByPlaceholder('写下今天').fill('读完一章')
  // Tapping the other field takes the focus from the first one, and that triggers the save which
  // fails here.
  await page.getByPlaceholder('总结一下').tap()
  await page.getByText('网络请求失败').waitFor()
  await page.reload()
  // 读完一章 has four characters, so the counter shows that the text is back.
  await page.getByText('4/600').waitFor()
  await page.goBack()
  await gone(on(page, 'todaySummary'))
  await topButton(page, /^5月6日/).tap()
  await topButton(page, '今日总结').tap()
  await page.getByText('4/600').waitFor()
  await page.unroute('**/planLog/appUpdate')
  // Nothing but going back follows this, so leaving the screen has to save both fields.
  await page.getByPlaceholder('总结一下').fill('太慢')
  await page.goBack()
  await expect
    .poll(async () => (await call('listPlanLogDetail', { planId, queryTime: '2026-05-06' })).planLog)
    .toMatchObject({ achieve: '读完一章', reflect: '太慢' })
})

test("leaving doesn't replace a summary that another phone has written, and the next visit asks the user", async () => {
  const { page, call, planId } = await withPlan()
  const summary = async () => (await call('listPlanLogDetail', { planId, queryTime: '2026-05-04' })).planLog.achieve
  const achieve = page.getByPlaceholder('请输入今日成就')
  // Gives `goBack` a page of the app to return to.
  await page.goto('/')
  await page.goto('/pages/studyPlan/listStudyPlan')
  await achieve.fill('这里写的')
  // Written after the draft was begun, so the draft is based on a state that the server no longer
  // has.
  await call('updatePlanLog', { planId, time: '2026-05-04', achieve: '别处写的' })
  await page.goBack()
  await page.getByText('这条记录刚在别处改过，草稿已保留').waitFor()
  expect(await summary()).toBe('别处写的')
  await page.goto('/pages/studyPlan/listStudyPlan')
  await page.getByText('今日成就：这里“这里写的”，那边“别处写的”').waitFor()
  await topButton(page, '用这里的').tap()
  await expect.poll(summary).toBe('这里写的')
})

test('the page with a single plan keeps quick ticks, and only saves them for the day that it shows', async () => {
  const { page, call, planId, add } = await withPlan()
  const ids = [await add('听力'), await add('阅读')]
  const logOf = async (queryTime: string) => (await call('listPlanLogDetail', { planId, queryTime })).planLog
  await page.goto('/pages/studyPlan/listStudyPlan')
  const shown = page.locator('.ring-page:not([inert])')
  // The second tick doesn't wait for the first to be saved. Both must end up in the total of 2 ×
  // 48 = 96 minutes and in `timeLogs`.
  for (const name of ['完成听力', '完成阅读']) await shown.getByRole('checkbox', { name }).tap()
  await expect.poll(() => textOf(shown)).toContain('总时长 96')

  await page.getByPlaceholder('请输入今日成就').fill('都做了')
  // The next day can't be loaded. The achievement that was just typed must still be stored for 4
  // May, the day on which it was written.
  await page.route('**/planDetail/appLog', (route) => route.abort())
  await swipe(shown.getByText('距离考研'), { x: -170 })
  await page.getByText('加载失败').waitFor()
  await page.unroute('**/planDetail/appLog')
  await expect.poll(() => logOf('2026-05-04')).toMatchObject({ achieve: '都做了', timeLogs: ids.join() })
  await swipe(shown.getByText('距离考研'), { x: -170 })
  await shown.getByText('5/5 周二').waitFor()
  expect(await page.getByPlaceholder('请输入今日成就').inputValue()).toBe('')
  // Having shown 5 May must not write a log for it, neither an empty one nor a copy of the day
  // before.
  expect(await logOf('2026-05-05')).toEqual({})

  await topButton(page, '添加任务').tap()
  await page.getByLabel('任务描述').fill('写作')
  await topButton(page, '管理科目').tap()
  await screen(page, 'common/listClass').getByText('英语').waitFor()
  await page.goBack()
  await gone(screen(page, 'common/listClass'))
  await topButton(page, /^科目/).tap()
  await topButton(page, '确定').tap()
  await topButton(page, '保存').tap()
  await expect.poll(() => textOf(shown)).toContain('14:00-15:00 英语 写作')
  await topButton(page, '添加任务').tap()
  // The suggestion moves on after the task that was just added: with 14:00-15:00 taken, the new
  // one ends at 16:00.
  await topButton(page, '结束 16:00').waitFor()
})

test('a plan is edited, archived, restored and deleted', async () => {
  const { page } = await withPlan()
  const [list, archive] = [on(page, 'listStudyPlanNew'), on(page, 'archiveStudyPlanList')]
  // Finds the plan by its length and not by its name, so it still works after the plan has been
  // renamed. `within` keeps the search on one screen.
  const act = async (within: Locator, action: string) => {
    await longPress(within.getByText('共30天'))
    await topButton(page, action).tap()
  }
  await topButton(page, '学习计划').tap()
  await act(list, '编辑计划')
  await page.getByLabel('计划名称').fill('考公')
  await topButton(page, '保存计划').tap()
  await list.getByText('考公').waitFor()
  await act(list, '归档计划')
  await list.getByText('还没有学习计划').waitFor()
  await topButton(page, '菜单').tap()
  await topButton(page, '归档箱').tap()
  await act(archive, '取消归档')
  await archive.getByText('归档箱是空的').waitFor()
  await page.goBack()
  await act(list, '删除计划')
  await topButton(page, '删除').tap()
  await list.getByText('还没有学习计划').waitFor()
})

test("a task of 48 minutes doesn't become one of 25 when its start is moved", async () => {
  const { page, planId, add } = await withPlan()
  await page.goto(`/pages/studyPlan/addStudyPlanDetail?id=${await add('背单词')}&planId=${planId}`)
  const form = on(page, 'addStudyPlanDetail')
  await form.getByText('10:00 - 10:48').waitFor()
  await topButton(form, /^开始/).tap()
  await page.getByRole('dialog').getByText('09时').tap()
  await topButton(page, '确定').tap()
  // Only the start moves. The end stays at 10:48 and isn't recalculated from a default length.
  await form.getByText('09:00 - 10:48').waitFor()
})

test('subjects are sorted by dragging', async () => {
  const { page, call } = await withPlan()
  await call('updateTypeCommon', { name: '数学', category: 803 })
  await page.goto('/pages/studyPlan/listClass')
  // Moves 英语 down past 数学, which was added after it.
  await swipe(page.getByText('英语'), { y: 80, hold: 700, rest: 200 })
  await expect.poll(() => call('listTypeCommonList', { category: 803 })).toMatchObject([{ name: '数学' }, { name: '英语' }])
})

test('what was typed for a task is offered for that task, on any day, and for no other', async () => {
  const { page, add } = await withPlan()
  const [words, grammar] = [await add('单词'), await add('语法')]
  const open = (page: Page, id: number, day: string) => page.goto(`/pages/studyPlan/studyCalTime?id=${id}&nowDate=2026-05-${day}`)
  const note = (page: Page) => on(page, 'studyCalTime').getByLabel('学习备注')
  await open(page, words, '02')
  await note(page).fill('第三单元')
  await whenKept(page, '第三单元')
  await at(page, '10:05:00')
  const next = await page.context().newPage()
  // Crashes the tab, so no code of the page can run as it would when closing. The navigation can't
  // finish normally, so it isn't awaited and its error is ignored.
  void page.goto('chrome://crash').catch(() => {})

  await open(next, grammar, '02')
  await note(next).fill('时态')
  expect(await next.getByText('发现未保存草稿').count()).toBe(0)
  // The draft was typed for the 2nd and the form is opened for the 3rd. It is found by its task,
  // and what was typed for the other task in between hasn't replaced it.
  await open(next, words, '03')
  await next.getByRole('button', { name: '恢复' }).tap()
  await expect.poll(() => note(next).inputValue()).toBe('第三单元')
})
