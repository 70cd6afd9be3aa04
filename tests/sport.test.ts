/*
 * Runs the sport screens in a browser page whose clock is set, so that plans, check-ins, calendar,
 * statistics and reminders have known results. The tests get their account and sport types from
 * athlete, tap through the screens, and compare the texts or the stored records with fixed values.
 * Several put a second phone, a lost reply or a reload between two steps, and there the order of
 * the steps is what is being tested. Helpers that close a screen or dialog wait until it has left
 * the page, because the next tap could otherwise meet the old one.
 */
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { pickDay } from './picking'
import { button, shows } from './reading'
import { UNTIL_TOLD, slowNetwork } from './slowNetwork'
import { doubleTap, middleOf, swipe } from './touch'

/** A Sunday, which is the last day of a week and of a month. */
const NOW = '2026-05-31T23:40:00+08:00'
/**
 * The journey gets the same time that athlete sets in the page, so both agree on what today is. At
 * 23:40, a run of more than 20 minutes also ends in the next day, week and month.
 */
const journey = useJourney({ clock: () => new Date(NOW) })

const on = (page: Page, name: string) => screen(page, `sport/${name}`)
/**
 * Waits until the element is out of the document and not merely hidden, so that later locators
 * can't find a screen that is on its way out.
 */
const gone = (target: Locator) => target.waitFor({ state: 'detached' })
const entry = (page: Page, name: string) => on(page, 'listSport').getByRole('button', { name }).tap()
/**
 * Matches a cell only while it can be tapped, so a disabled cell with the same date doesn't count.
 */
const dayCell = (within: Locator, day: string) => within.locator(`.day[data-day="${day}"]:enabled`)
async function back(page: Page, from: string) {
  await button(on(page, from), '返回').tap()
  await gone(on(page, from))
}

/**
 * Takes the last dialog, because others may be open below it. The plan is found by a part of its
 * text, so a mark such as 已打卡 also works as the choice.
 */
async function choosePlan(form: Locator, plan: string) {
  await form.getByRole('button', { name: /^关联运动计划/ }).tap()
  const choices = form.page().getByRole('dialog').last()
  await choices.getByText(plan).tap()
  await button(choices, '确定').tap()
  await gone(choices)
}

/**
 * Signs in, stops the page's date at NOW while its timers keep running, and creates one sport type
 * for each name. The types are created one after another, since seq comes from the number already
 * stored: two names get 1 and 2. sports holds their ids in the order of the names.
 */
async function athlete(...names: string[]) {
  const { page, token, id } = await journey.signedIn()
  await page.clock.setFixedTime(NOW)
  const call = journey.asking(token)
  const sports: number[] = []
  for (const name of names) sports.push(await call('updateSportType', { name, seq: sports.length + 1 }))
  return { page, call, sports, account: { token, id } }
}

test('a new user imports types, plans a week and checks in with and without the plan, and home, calendar and statistics match', async () => {
  const { page } = await athlete()
  // Locators are looked up when they are used, so they can be made before their screens are open.
  const [home, plans, types, form] = [on(page, 'listSport'), on(page, 'sportPlans'), on(page, 'sportTypes'), on(page, 'sportCheckin')]
  await button(page, '记运动').tap()
  await entry(page, '运动计划')
  await button(plans, '点这里创建一个计划').tap()
  await plans.getByLabel('计划名称').fill('晨练')
  await plans.getByText('还没有运动类型，去添加').tap()
  for (const name of ['瑜伽', '跑步']) await types.getByRole('checkbox', { name }).tap()
  // The second tap must not import again: there have to be 2 types and not 4. Afterwards nothing
  // is selected any more, which the 0 on the button shows.
  await doubleTap(button(types, '批量导入（2）'))
  await shows(types, '我的运动类型·2个')
  await button(types, '批量导入（0）').waitFor()
  await types.getByRole('checkbox', { name: '跑步' }).tap()
  await page.getByText('已有这个运动类型').waitFor()
  await page.goBack()
  // The plan form was left open under the list of types, and has now filled its first item with
  // one of the imported ones.
  await shows(plans, '项目1跑步')
  await plans.getByRole('tab', { name: '每周' }).tap()
  // Sunday is already chosen, because today is one. Adding Wednesday gives the 日、三 that the saved
  // plan shows.
  await plans.getByRole('checkbox', { name: '三' }).tap()
  await button(plans, '保存').tap()
  await page.getByText('请检查项目时间和目标值').waitFor()
  await plans.getByLabel('目标值').fill('40')
  await button(plans, '保存').tap()
  await shows(plans, '2026-05-31至2026-06-30·日、三')

  await plans.getByText('去打卡').tap()
  await form.getByLabel('实际时长').fill('45')
  await form.getByLabel('热量').fill('300.1')
  // 23:40 plus 45 minutes is 00:25, so the end date has to move on to the first of June by itself.
  await shows(form, '结束日期2026-06-01结束时间00:25')
  await doubleTap(button(form, '保存'))
  await gone(form)
  await shows(plans, '已打卡45分钟')
  await back(page, 'sportPlans')

  await button(home, '去记录').tap()
  // This check-in has no plan and keeps the duration that the form offers. It accounts for the 30
  // minutes that lead from 45 to 75 below.
  await form.getByRole('button', { name: '瑜伽' }).tap()
  await form.getByLabel('热量').fill('99.2')
  await button(form, '保存').tap()
  await gone(form)
  // Both check-ins add up: 45 + 30 = 75 minutes and 300.1 + 99.2 = 399.3 kilocalories. They began
  // on the same day, so one day was active, although the run ended on the next.
  await shows(home, '75分钟去记录次数2千卡399.3活跃天1')
  await shows(home, '05/3123:40-06/0100:25·45分钟')
  await shows(home, '目标40分钟·实际45分钟')

  await entry(page, '日历视图')
  const calendar = on(page, 'sportCalendar')
  await shows(dayCell(calendar, '2026-05-31'), '2次1时15分')
  await button(calendar, '下个月').tap()
  // The run lasted until 00:25 on this day but belongs to the day on which it began, so there are
  // no records here.
  await shows(calendar, '6月1日记录0条')
  // The third of June is a Wednesday, so the weekly plan is due, with the 40 minutes that were set
  // as its target.
  await dayCell(calendar, '2026-06-03').tap()
  await shows(calendar, '08:00-08:30·目标40分钟去打卡')
  await back(page, 'sportCalendar')

  await entry(page, '数据统计')
  const stats = on(page, 'sportStats')
  await shows(stats, '5月25日-5月31日')
  // 75 minutes are 1.25 hours, rounded to 1.3, and the average is the same because there is one
  // active day. 399.3 kilocalories over 2 check-ins make 199.65, rounded to 200.
  await shows(stats, '1.3小时运动次数2活跃天数1消耗千卡399.3日均小时1.3单次千卡200')
  // The week that contains today is the last one, so there is nothing to move on to.
  expect(await button(stats, '下一个').isDisabled()).toBe(true)
  await button(stats, '上一个').tap()
  await shows(stats, '当前周期暂无运动数据')
  await stats.getByRole('tab', { name: '本年' }).tap()
  // The texts of the chart run together: 4月, then the 2 check-ins of May, then 5月 and 6月.
  await shows(stats, '4月25月6月')
})

test('a tap on a day of a full calendar brings its list into view, and another month stays where it is', async () => {
  const { page, call, sports } = await athlete('跑步')
  // Four plans on nearly every day fill the cells and make the calendar tall, which pushes the
  // list below it out of view.
  for (const name of ['晨跑', '夜跑', '慢跑', '快跑']) {
    // Days are counted from 0 for Sunday, so only Saturday is missing. The second of May is a
    // Saturday and therefore has neither a plan nor a record.
    const planId = await call('updateSportPlan', { name, repeatType: 1, repeatTime: '0,1,2,3,4,5' })
    await call('updateSportPlanDetail', { planId, sportId: sports[0] })
  }
  await page.goto('/pages/sport/sportCalendar')
  const calendar = on(page, 'sportCalendar')
  await shows(dayCell(calendar, '2026-05-03'), '快跑')
  await dayCell(calendar, '2026-05-02').tap()
  await expect.poll(async () => (await calendar.getByText('这天还没有运动记录').boundingBox())!.y).toBeLessThan(800)

  await button(calendar, '下个月').tap()
  const scrolled = () => calendar.locator('main').evaluate(({ scrollTop }) => scrollTop)
  const before = await scrolled()
  await shows(calendar, '6月1日计划4项')
  // A wrong scroll could still come after the new month is shown. There is no event to wait for
  // when nothing should happen, so the test gives it half a second.
  await page.waitForTimeout(500)
  expect(await scrolled()).toBe(before)
})

test('a plan whose reply got lost is corrected and not created twice, and has the items that its form showed', async () => {
  const { page, call } = await athlete('跑步')
  await page.goto('/pages/sport/sportPlans')
  const plans = on(page, 'sportPlans')
  await button(plans, '创建计划').tap()
  await plans.getByLabel('计划名称').fill('减脂')
  await button(plans, '添加').tap()
  // entries gives the position along with the value, so the first item gets 10 and the second 20.
  for (const [place, target] of ['10', '20'].entries()) await plans.getByLabel('目标值').nth(place).fill(target)
  // The server creates the plan, but the page hears of a failure. From here on the plan exists
  // without the form having been told.
  await page.route('**/sportPlan/appUpdate', (route) => route.fetch().then(() => route.abort()), UNTIL_TOLD)
  await button(plans, '保存').tap()
  await page.getByText('网络请求失败').waitFor()
  // The form has to come back from what the page has kept, with both items. Only the first target
  // is changed afterwards, so the 20 must be the one typed before the reload.
  await page.reload()
  await plans.getByLabel('目标值').first().fill('15')
  await button(plans, '保存').tap()
  await gone(plans.getByRole('dialog'))
  // An expected array also fixes the length, so a second plan or a third item would fail here.
  expect(await call('listSportPlanAll')).toMatchObject([{ planDetailList: [{ targetValue: 15 }, { targetValue: 20 }] }])

  await button(plans, '编辑').tap()
  await button(plans, '删除项目').first().tap()
  // The removal isn't saved yet. After the reload the form must still know about it and not bring
  // the item back from the server.
  await page.reload()
  await button(plans, '保存').tap()
  await gone(plans.getByRole('dialog'))
  expect(await call('listSportPlanAll')).toMatchObject([{ planDetailList: [{ targetValue: 20 }] }])
})

test('an ended plan stays ended until the manager returns it to the editor', async () => {
  const { page, call, sports } = await athlete('跑步')
  const planId = await call('updateSportPlan', { name: '每天跑', startDate: '2026-05-01', endDate: '2026-06-02' })
  await call('updateSportPlanDetail', { planId, sportId: sports[0] })
  await page.goto('/pages/sport/sportPlans')
  const plans = on(page, 'sportPlans')
  await button(plans, '结束').tap()
  await button(page, '确定').tap()
  await shows(plans, '每天跑已结束')

  // The first of June lies within the plan's dates, which run until the second. If the dates alone
  // decided, the plan would be due again.
  await page.clock.setFixedTime('2026-06-01T08:00:00+08:00')
  await page.goto('/pages/sport/listSport')
  await shows(on(page, 'listSport'), '今天没有计划')

  // One day after the plan's end, reopening it isn't enough to make it due, so the manager hands
  // it to the editor, where the dates can be changed.
  await page.clock.setFixedTime('2026-06-03T08:00:00+08:00')
  await page.goto('/pages/sport/sportPlans')
  await button(plans, '计划管理').tap()
  await shows(on(page, 'sportPlanManager'), '计划日期已过')
  await button(page, '重新开启').tap()
  await shows(plans.getByRole('dialog'), '编辑计划')
  await button(plans, '取消').tap()
  // After cancelling, the list shows the first of May, the day on which the plan starts, and the
  // plan is found there.
  await shows(plans, '5月1日的计划1个')
})

test('a plan without an end still has none after an item was removed', async () => {
  const { page, call, sports } = await athlete('跑步')
  const planId = await call('updateSportPlan', { name: '一直跑' })
  for (const targetValue of [10, 20]) await call('updateSportPlanDetail', { planId, sportId: sports[0], targetValue })
  // With an id in the address, the form of that plan opens by itself, so its items can be removed
  // without tapping 编辑 first.
  await page.goto(`/pages/sport/sportPlans?id=${planId}`)
  const plans = on(page, 'sportPlans')
  await button(plans, '删除项目').first().tap()
  await button(plans, '保存').tap()
  await gone(plans.getByRole('dialog'))
  // The empty dates stand for a plan without limits. Saving the shorter list of items must not
  // fill in a day that the form might have suggested.
  expect(await call('listSportPlanAll')).toMatchObject([{ startDate: '', endDate: '', planDetailList: [{ targetValue: 20 }] }])
})

test("a target that is changed back on an earlier day's card is stored, and the exercises that were added since stay", async () => {
  const { page, call, sports, account } = await athlete('跑步', '拉伸')
  // These calls carry a time of the day before, so the plan and its run with a target of 5 already
  // exist on the thirtieth. The calls below without this header belong to today.
  const yesterday = { token: account.token, headers: { moment: '2026-05-30 08:00:00' } }
  const { data: planId } = await journey.call('updateSportPlan', { name: '晨练' }, yesterday)
  const times = { startTime: '08:00', endTime: '08:30' }
  const run = { planId, sportId: sports[0], targetType: 1, targetValue: 5, ...times }
  const { data: id } = await journey.call('updateSportPlanDetail', run, yesterday)
  // Only the target is sent, and it changes from today on. The card of the thirtieth must go on
  // showing 5, while the current plan says 8.
  await call('updateSportPlanDetail', { id, targetValue: 8 })
  await call('updateSportPlanDetail', { planId, sportId: sports[1], targetValue: 10, ...times })
  await page.goto('/pages/sport/sportPlans?date=2026-05-30')
  const plans = on(page, 'sportPlans')
  await shows(plans, '目标5公里')
  await button(plans, '编辑').tap()
  // The typed 5 is what this card already shows, but the stored target is 8. A form that compares
  // only with its own card would find no change and leave the 8.
  await plans.getByLabel('目标值').first().fill('5')
  await button(plans, '保存').tap()
  await gone(plans.getByRole('dialog'))
  // The stretching was added after the day of this card. Saving the card must not take it for a
  // removed item.
  expect(await call('listSportPlanAll')).toMatchObject([{ planDetailList: [{ targetValue: 5 }, { targetValue: 10 }] }])
})

// On both screens, using the control gives a plan the other status and takes the control away. The
// same steps can therefore be checked with a switch and with a button.
test.each([
  { name: 'sportPlans', status: 0, role: 'switch', label: '启用计划' },
  { name: 'sportPlanManager', status: 1, role: 'button', label: '重新开启' },
] as const)('on $name, each plan is saved separately, and no other plan moves under the finger', async ({ name, status, role, label }) => {
  const { page, call } = await athlete()
  for (const name of ['早', '中', '晚']) await call('updateSportPlan', { name, status })
  await page.goto(`/pages/sport/${name}`)
  const controls = on(page, name).getByRole(role, { name: label })
  // Measured before any tap, so the last tap goes to where the second plan was, whatever the list
  // does in the meantime.
  const { x, y } = await middleOf(controls.nth(1))
  // Keeps the replies away long enough for all three taps to fall while the first change is still
  // being saved.
  await slowNetwork(page)
  await doubleTap(controls.nth(0))
  await page.touchscreen.tap(x, y)
  // Counts the plans that still have their first status. Of 3, exactly 1 must remain: the double
  // tap changes the first plan once, the single tap changes the second, and the third stays.
  const left = async () => (await call('listSportPlanAll')).filter((plan: { status: number }) => plan.status === status).length
  await expect.poll(left).toBe(1)
  await expect.poll(() => controls.count()).toBe(1)
})

test('a new check-in drops a type that was deleted in the meantime', async () => {
  const { page, call } = await athlete('跑步', '游泳')
  await page.goto('/pages/sport/sportCheckin')
  const [form, types] = [on(page, 'sportCheckin'), on(page, 'sportTypes')]
  await button(form, '添加').tap()
  await button(types, '删除').first().tap()
  await button(page, '确定').tap()
  await shows(types, '我的运动类型·1个')
  await back(page, 'sportTypes')
  // The form had the first type chosen in advance. After its removal the form must move on to a
  // type that exists, here swimming, or it would save the id of a deleted one.
  await gone(form.getByRole('button', { name: '跑步' }))
  await button(form, '保存').tap()
  await gone(form)
  expect(await call('listSportLog')).toMatchObject([{ sportType: { name: '游泳' } }])
})

test('a plan that was chosen by mistake gives the own sport and times back, and one that is checked in already replaces nothing', async () => {
  const { page, call, sports } = await athlete('跑步', '游泳')
  const planId = await call('updateSportPlan', { name: '晨练' })
  // The times and the sport differ from what a new form offers, so it is visible whether they come
  // from the plan or from the user.
  const swim = { planId, sportId: sports[1], startTime: '07:00', endTime: '07:45', targetValue: 45 }
  const planDetailId = await call('updateSportPlanDetail', swim)
  await page.goto('/pages/sport/sportCheckin')
  const form = on(page, 'sportCheckin')
  await shows(form, '开始时间23:40')
  await choosePlan(form, '晨练 · 游泳')
  await shows(form, '开始时间07:00')
  await choosePlan(form, '不关联计划')
  await shows(form, '开始时间23:40')
  // The duration is typed while no plan is chosen. Choosing the plan and removing it again must
  // also work after that, and still bring back running at 23:40.
  await form.getByLabel('运动时长').fill('60')
  await choosePlan(form, '晨练 · 游泳')
  await choosePlan(form, '不关联计划')
  await button(form, '保存').tap()
  await gone(form)
  expect(await call('listSportLog')).toMatchObject([{ sportType: { name: '跑步' }, startTime: '2026-05-31 23:40:00' }])

  // Stores a check-in for the planned swim, so that the plan is marked 已打卡 in the next form.
  await call('updateSportLog', { planDetailId, sportId: sports[1], startTime: '2026-05-31 07:00:00', remark: '早上' })
  await page.goto('/pages/sport/sportCheckin')
  await form.getByLabel('备注').fill('晚上')
  await choosePlan(form, '已打卡')
  await button(page, '继续编辑').tap()
  await button(form, '保存').tap()
  await gone(form)
  const logs: { remark: string }[] = await call('listSportLog')
  // Three records have to exist: the first one without a remark, the one in the morning and the
  // new one. If the new one had replaced the planned one, 早上 would be missing.
  expect(logs.map(({ remark }) => remark).sort()).toEqual(['', '早上', '晚上'])
})

test('an end that was entered first waits for its start, and an emptied duration leaves no minutes', async () => {
  const { page, call } = await athlete('跑步')
  // At 08:10, a new form offers 08:10 to 08:40. The steps below change only the hours, so the
  // minutes 10 and 40 stay.
  await page.clock.setFixedTime('2026-05-31T08:10:00+08:00')
  await page.goto('/pages/sport/sportCheckin?date=2026-05-20')
  const form = on(page, 'sportCheckin')
  const row = (name: string) => form.getByRole('button', { name: new RegExp(`^${name}`) })
  // Picks 7 in the wheel for hours and leaves the minutes as they are. The wheels must be gone
  // before the next row is tapped.
  async function atSeven(name: string) {
    await row(name).tap()
    const wheels = page.getByRole('dialog')
    await wheels.getByText('07时').tap()
    await button(wheels, '确定').tap()
    await gone(wheels)
  }
  await atSeven('结束时间')
  // 07:40 lies before the start at 08:10, so the end is taken to be on the next day.
  await shows(form, '结束日期2026-05-21结束时间07:40')
  // Puts the end before the start for a moment. The form has to accept this and not move the end,
  // because the start is corrected next: 07:10 to 07:40 on the same day.
  await pickDay(row('结束日期'), 20)
  await atSeven('开始时间')
  await shows(form, '开始时间07:10结束日期2026-05-20结束时间07:40')

  await form.getByLabel('运动时长').press('End')
  // Goes around once for each character of 30, so two digits are deleted one by one. The field
  // passes through 3 on its way to empty.
  for (const _ of '30') await page.keyboard.press('Backspace')
  await button(form, '保存').tap()
  await gone(form)
  // Without a duration the end equals the start. The minutes left from 30 or 3 would give 07:40 or
  // 07:13.
  expect(await call('listSportLog', { queryTime: '2026-05-20' })).toMatchObject([{ endTime: '2026-05-20 07:10:00' }])
})

test('two devices change the same plan, and check in the same run', async () => {
  const { page, call, sports, account } = await athlete('跑步', '游泳')
  const planId = await call('updateSportPlan', { name: '晨练', repeatType: 1, repeatTime: '0' })
  for (const sportId of sports)
    await call('updateSportPlanDetail', { planId, sportId, startTime: '08:00', endTime: '08:30', targetValue: 30 })
  // The second phone uses the same account in a page of its own, so its clock has to be set
  // separately below.
  const other = await journey.secondPhone(account)
  const phones = [page, other].map((page) => ({ plans: on(page, 'sportPlans'), form: on(page, 'sportCheckin'), page })) as [Phone, Phone]
  type Phone = Record<'plans' | 'form', Locator> & { page: Page }
  await other.clock.setFixedTime(NOW)
  // Both phones open the editor and remove the swimming before either of them saves. Each form
  // therefore starts from the same plan and knows nothing of the other's change.
  for (const { page, plans } of phones) {
    await page.goto('/pages/sport/sportPlans')
    await button(plans, '编辑').tap()
    await button(plans, '删除项目').last().tap()
  }
  for (const [i, { plans }] of phones.entries()) {
    // The first phone adds Friday and the second one Wednesday, while Sunday was there before.
    // Whoever saves last must not overwrite the other's day.
    await plans.getByRole('checkbox', { name: '五三'[i]! }).tap()
    await button(plans, '保存').tap()
    // The second user sees the days of both and saves them.
    if (i) await other.getByText('在别处也添加过').waitFor()
    if (i) await button(plans, '保存').tap()
    await gone(plans.getByRole('dialog'))
  }
  await shows(phones[1].plans, '日、三、五')

  const [mine, theirs] = phones
  await mine.plans.getByText('去打卡').tap()
  await mine.form.getByLabel('实际时长').fill('40')
  await button(mine.form, '保存').tap()
  await gone(mine.form)
  // This phone still offers a new check-in. It has to find the one from the first phone and open
  // that for editing, with the 40 minutes entered there.
  await theirs.plans.getByText('去打卡').tap()
  await shows(theirs.form, '编辑运动')
  expect(await theirs.form.getByLabel('实际时长').inputValue()).toBe('40')
  await button(theirs.form, '返回').tap()
  await gone(theirs.form)

  // This time, both forms were already open.
  const [{ id, ...log }] = await call('listSportLog')
  await call('deleteSportLog', { id })
  await theirs.page.reload()
  await theirs.plans.getByText('去打卡').tap()
  await theirs.form.getByLabel('实际时长').fill('45')
  // If the user chooses another sport, the plan is removed until the first one is chosen again. What was typed stays.
  const plan = theirs.form.getByRole('button', { name: /^关联运动计划/ })
  await button(theirs.form, '游泳').tap()
  await shows(plan, '不关联计划')
  await button(theirs.form, '跑步').tap()
  await shows(plan, '晨练·跑步')
  // The same happens on a day when the plan isn't due.
  const start = theirs.form.getByRole('button', { name: /^开始日期/ })
  // The thirtieth is a Saturday, and the plan is due on Sunday, Wednesday and Friday. The day
  // after is a Sunday and brings the plan back.
  await pickDay(start, 30)
  await shows(plan, '不关联计划')
  await pickDay(start, 31)
  await shows(plan, '晨练·跑步')
  await choosePlan(theirs.form, '不关联计划')
  await choosePlan(theirs.form, '晨练 · 跑步')
  expect(await theirs.form.getByLabel('实际时长').inputValue()).toBe('45')

  // The other phone's check-in is stored while this form is open, which is why the form only
  // learns of it when it saves.
  await call('updateSportLog', log)
  await button(theirs.form, '保存').tap()
  await theirs.page.getByText('这项计划当天已打卡').waitFor()
  await button(theirs.page, '继续编辑').tap()
  await choosePlan(theirs.form, '不关联计划')
  await button(theirs.form, '保存').tap()
  await gone(theirs.form)
  const logs: { planDetailId: number; endTime: string }[] = await call('listSportLog')
  // Both runs began at 23:40. The one with the plan took 40 minutes and ended at 00:20, the other
  // took 45 and ended at 00:25. The slice cuts hours and minutes out of the stored date and time.
  expect(logs.map(({ planDetailId, endTime }) => [!!planDetailId, endTime.slice(11, 16)])).toEqual([
    [true, '00:20'],
    [false, '00:25'],
  ])
})

test('an edited check-in keeps what was typed and what another device has changed, and can be deleted', async () => {
  const { page, call, sports } = await athlete('跑步', '游泳')
  const id = await call('updateSportLog', { sportId: sports[0], startTime: '2026-05-30 08:00:00', endTime: '2026-05-30 09:00:00' })
  await page.goto(`/pages/sport/sportCheckin?id=${id}`)
  const [form, types] = [on(page, 'sportCheckin'), on(page, 'sportTypes')]
  // Starting at 08:00, 90 minutes move the end from 09:00 to 09:30, which the saved record must
  // show at the end.
  await form.getByLabel('运动时长').fill('90')
  await button(form, '添加').tap()
  await doubleTap(button(types, '新增运动类型'))
  await types.getByLabel('类型名称').fill('壶铃')
  for (const name of ['运动时长', '训练重量']) await types.getByRole('dialog').getByRole('checkbox', { name }).tap()
  await button(types, '保存').tap()
  await shows(types, '壶铃有氧(心肺)运动·分钟运动时长、训练重量')
  await button(types.locator('.record', { hasText: '壶铃' }), '编辑').tap()
  await types.getByLabel('计量单位').fill('次')
  await button(types, '保存').tap()
  await shows(types, '壶铃有氧(心肺)运动·次运动时长、训练重量')
  await button(types, '拖动排序').tap()
  // Drags the last type upwards, and the new one was added last. Swimming must then be at the end
  // of the stored order.
  await swipe(types.locator('.drag-handle').last(), { y: -150, hold: 100, rest: 300 })
  await page.getByText('排序已保存').waitFor()
  expect((await call('listSportType')).at(-1).name).toBe('游泳')
  await back(page, 'sportTypes')

  await form.getByRole('button', { name: '壶铃' }).tap()
  await form.getByLabel('训练重量').fill('12')
  // Changes only the calories, as another device would, while the form is open with its own
  // unsaved changes.
  await call('updateSportLog', { id, heat: 300 })
  // After the reload, the form must combine its kept changes with the newer record. Going back
  // then has to ask, since something is still unsaved.
  await page.reload()
  await button(form, '返回').tap()
  await button(page, '继续编辑').tap()
  await button(form, '保存').tap()
  await gone(form)
  // The calories come from the other device, and the sport, end and weight from this form. A form
  // that sends every field back would undo the 300.
  const saved = {
    id,
    heat: 300,
    sportType: { name: '壶铃' },
    endTime: '2026-05-30 09:30:00',
    configValue: expect.stringContaining('"weight":"12"'),
  }
  expect(await call('listSportLog')).toMatchObject([saved])

  await page.goto(`/pages/sport/sportCheckin?id=${id}`)
  await button(form, '删除记录').tap()
  await button(page, '确定').tap()
  await gone(form)
  expect(await call('listSportLog')).toEqual([])
})

test('a weekly reminder rings in the calendar feed on its days, until another phone of the account deletes it', async () => {
  const { page, call, account } = await athlete()
  const address = `${journey.url}/prod-api/${await call('calendarFeed')}`
  // Keeps the title, the weekly rule and the start of the events, sorted so that their order in
  // the feed doesn't matter. Without a match the result is undefined, which the tests use as the
  // sign for a feed without reminders.
  const feed = async () => (await (await fetch(address)).text()).match(/^(SUMMARY:.*|RRULE:FREQ=WEEKLY.*|DTSTART;.*)/gm)?.sort()
  await page.goto('/pages/sport/sportReminders')
  await button(page, '新增').tap()
  await button(page, '保存').tap()
  await gone(page.getByRole('dialog'))
  await page.reload()
  await button(page, '编辑').tap()
  await page.getByLabel('标题').fill('去跑步')
  // A new reminder has Monday to Friday chosen. These taps switch the first four off and Tuesday
  // on again, which leaves Tuesday and Friday.
  for (const name of '一二三四二') await page.getByRole('checkbox', { name }).tap()
  await button(page, '保存').tap()
  await shows(on(page, 'sportReminders'), '去跑步08:00·周二、周五')
  // It is Sunday evening, so the first ring is on Tuesday, the second of June, and not on the day
  // the reminder was made.
  expect(await feed()).toEqual([
    'DTSTART;TZID=Asia/Shanghai:20260602T080000',
    'RRULE:FREQ=WEEKLY;INTERVAL=1;WKST=SU;BYDAY=TU,FR',
    'SUMMARY:去跑步',
  ])

  // The editor stays open with Wednesday added but not saved, until the other phone has changed
  // the title.
  await button(page, '编辑').tap()
  await page.getByRole('checkbox', { name: '三' }).tap()

  // The calendar is switched on or off for each device.
  const other = await journey.secondPhone(account)
  // Stored before the reminders are opened, so that this phone works with its calendar switched
  // off from the start.
  await other.evaluate(() => localStorage.setItem('tessaly:remindSound', '{"calendarReminder":0}'))
  await other.goto('/pages/sport/sportReminders')
  await button(other, '编辑').tap()
  await other.getByLabel('标题').fill('去游泳')
  await button(other, '保存').tap()
  await shows(on(other, 'sportReminders'), '去游泳08:00·周二、周五')
  // The switch on this phone concerns itself alone: the feed of the account keeps the reminder and
  // takes over the new title.
  expect(await feed()).toContain('SUMMARY:去游泳')
  // The first phone was still editing the reminder, and keeps the new title.
  await button(page, '保存').tap()
  // Each phone changed something different, so both changes stay: the title from the other one and
  // Wednesday from this one.
  await shows(on(page, 'sportReminders'), '去游泳08:00·周二、周三、周五')
  await button(other, '删除').tap()
  await button(other, '确定').tap()
  await other.getByText('还没有提醒').waitFor()
  expect(await feed()).toBeUndefined()
  await page.reload()
  await page.getByText('还没有提醒').waitFor()

  // If the calendar is switched off, it doesn't ring anywhere, and only stays on the device where it was created.
  await page.evaluate(() => localStorage.setItem('tessaly:remindSound', '{"calendarReminder":0}'))
  await button(page, '新增提醒').tap()
  await button(page, '保存').tap()
  await shows(on(page, 'sportReminders'), '08:00·周一、周二、周三、周四、周五')
  expect(await feed()).toBeUndefined()
  await page.goto('/')
  // A reminder that is kept on the device still belongs to the account that made it, so the next
  // account on the same phone must not see it.
  await journey.changeAccount(page)
  await page.goto('/pages/sport/sportReminders')
  await page.getByText('还没有提醒').waitFor()
})

test("if the phone's calendar doesn't add anything, the reminder isn't saved", async () => {
  const { page } = await athlete()
  // Runs in the page before its own code, so the widget's calendar is there when the screen first
  // looks for it.
  await page.addInitScript(() => {
    let tries = 0
    window.tessalyPlugins = {
      TimelineWidget: {
        // Both tries report code 0, but the first one returns no event ids. The missing id, and
        // not the code, has to count as the failure. The event is put into session storage, where
        // the test can read it afterwards.
        addHabitCalendarEvents(event, done) {
          sessionStorage.setItem('event', JSON.stringify(event))
          done({ code: 0, eventIds: tries++ ? ['7'] : [] })
        },
        deleteCalendarEvents: (_, done) => done({ code: 0 }),
      },
    }
  })
  await page.goto('/pages/sport/sportReminders?platform=ios')
  await button(page, '新增').tap()
  await button(page, '保存').tap()
  await page.getByText('系统日历写入失败，请检查日历权限').waitFor()
  await button(page, '确定').tap()
  // The list behind the form is still empty, so nothing was saved on the first try. The form is
  // still open, and its button can be used again.
  await shows(on(page, 'sportReminders'), '还没有提醒')
  await button(page, '保存').tap()
  await shows(on(page, 'sportReminders'), '08:00·周一、周二、周三、周四、周五')
  // It doesn't ring on this Sunday.
  expect(await page.evaluate(() => sessionStorage.getItem('event'))).toContain('"startDate":"2026-06-01"')
})
