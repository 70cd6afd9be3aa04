import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { button, shows } from './reading'
import { swipe } from './touch'

const journey = useJourney()

test('from a first shift to a full October, with a changed day and a paid night', async () => {
  const { page, token } = await journey.signedIn()
  await page.clock.setSystemTime('2026-10-01T09:00:00+08:00')
  await page.reload()
  await button(page, '排班').tap()
  const calendar = screen(page, 'classManager/workCalendar')
  const [day, sheet] = [(date: string) => calendar.locator(`[data-day="2026-${date}"]`), page.getByRole('dialog')]
  await shows(day('10-01'), '国庆节')
  await shows(day('10-10'), '班')
  await shows(calendar, '上班天18休息天13')
  await swipe(day('10-15'), { x: -250 })
  await shows(calendar, '2026年11月')
  await button(calendar, '回到今天').tap()
  await button(calendar, '批量排班').tap()
  await page.getByText('请先创建排班规则').waitFor()

  // If there are no shifts for a rule, the form leads to them. Both sheets are still open after a reload.
  await button(calendar, '排班规则').tap()
  await button(page, '添加规则').tap()
  await sheet.getByLabel('规则名称').fill('上二休一')
  await page.reload()
  await button(sheet, '还没有班次，去添加').tap()
  await button(page, '添加班次').tap()
  await sheet.getByLabel('班次名称').fill('夜班')
  await sheet.getByLabel('工时（小时）').fill('8')
  await sheet.getByLabel('单价（元/时）').fill('12.5')
  await page.reload()
  await button(sheet, '保存').tap()
  await shows(screen(page, 'classManager/listWorkShift'), '总价¥100.00')
  await page.goBack()

  for (const name of ['休息', '夜班', '夜班', '休息']) await button(sheet, name).tap()
  await button(sheet, '移除第1天的休息').tap()
  await button(sheet, '保存').tap()
  await shows(screen(page, 'classManager/listWorkRule').locator('article'), '夜班夜班休息')
  await page.goBack()

  await button(calendar, '批量排班').tap()
  await button(sheet, '确定排班').tap()
  await shows(calendar, '上班天21休息天10')
  await shows(day('10-01'), '假夜班')
  await shows(day('10-10'), '班夜班')
  await day('10-30').tap()
  await button(calendar, '单日排班').tap()
  await button(sheet, '夜班').tap()
  await button(sheet, '确定').tap()
  await shows(calendar, '上班天22休息天9')

  // 09:00 to 06:00 continues into November, but counts for October.
  await day('10-31').tap()
  await button(calendar, '工时记录').tap()
  const editor = screen(page, 'classManager/addWorkHours')
  await button(editor, '夜班').tap()
  await editor.getByText('结束时间').tap()
  for (const hour of ['16', '14', '12', '10', '08', '06']) {
    const wheel = sheet.locator('.van-picker-column').first()
    await wheel.getByText(hour).tap()
    await wheel.locator('.van-picker-column__item--selected', { hasText: hour }).waitFor()
  }
  await button(sheet, '确定').tap()
  await shows(editor, '预计收入¥262.50')
  const saved = page.waitForRequest(/workHours\/appUpdate/)
  await button(editor, '记录工时').tap()
  expect((await saved).postDataJSON()).toMatchObject({ startTime: '2026-10-31 09:00:00', endTime: '2026-11-01 06:00:00' })
  await shows(calendar, '工时(h)21.0金额(¥)262.50')
  await button(calendar, '工时记录').tap()
  await shows(editor, '2026-10-31·已记21h')
  await page.goBack()

  await button(calendar, '排班统计').tap()
  await shows(screen(page, 'classManager/countWorkDay'), '上班天22休息天9合计31只算排过班的日子总工时(h)21.0总金额(¥)262.50')
  await button(page, '+16').tap()
  await shows(screen(page, 'classManager/countWorkDay'), '10/3010/31')
  await page.goBack()
  await button(calendar, '工时统计').tap()
  const hours = screen(page, 'classManager/countWorkHours')
  await shows(hours, '总工时21.0h预计收入262.50元')
  await button(hours, '工时记录').tap()
  const list = screen(page, 'classManager/listWorkHours')
  await shows(list, '10月31日夜班09:00-06:0021h¥262.50')

  // Tapping another shift by mistake removes nothing from the record.
  await journey.call('updateWorkShift', { name: '中班', hours: 8, price: 50, totalPrice: 400 }, { token })
  await button(list, '编辑').tap()
  await button(editor, '中班').tap()
  await shows(editor, '预计收入¥400.00')
  await button(editor, '夜班').tap()
  await shows(editor, '预计收入¥262.5')
  await editor.getByLabel('总价（元）').fill('300')
  await button(editor, '中班').tap()
  await shows(editor, '预计收入¥400')
  await button(editor, '夜班').tap()
  await shows(editor, '预计收入¥300')
  await editor.getByLabel('总价（元）').fill('')

  // What the user has typed is still there after a visit to the shifts, and the night shift keeps its end.
  await editor.getByLabel('单价（元/时）').fill('10')
  await button(editor, '添加班次').tap()
  await page.getByText('我的班次').waitFor()
  await page.goBack()
  await button(editor, '保存修改').tap()
  await shows(list, '记录条数110月31日夜班09:00-06:0021h¥210.00')

  // If the user has removed the times, tapping a shift by mistake doesn't bring them back.
  await button(list, '编辑').tap()
  for (const time of ['开始时间', '结束时间']) {
    await editor.getByRole('button', { name: time }).tap()
    await button(page, '不设置').tap()
  }
  await button(editor, '保存修改').tap()
  await shows(list, '夜班21h¥210.00')
  await button(list, '编辑').tap()
  await button(editor, '中班').tap()
  await shows(editor, '预计收入¥400.00')
  await button(editor, '夜班').tap()
  await shows(editor, '开始时间请选择结束时间请选择')
  await page.goBack()
  await button(list, '删除').tap()
  await page.getByRole('button', { name: /^确[定认]$/ }).tap()
  await list.getByText('本月暂无工时记录').waitFor()

  // A shift that the user creates on the way from the editor is chosen there, until it is deleted again.
  await button(list, '添加记录').tap()
  await button(editor, '添加班次').tap()
  const shifts = screen(page, 'classManager/listWorkShift')
  await button(shifts, '添加班次').tap()
  await sheet.getByLabel('班次名称').fill('白班')
  await button(sheet, '保存').tap()
  await shows(shifts, '3个')
  await page.goBack()
  await editor.locator('[aria-pressed=true]', { hasText: '白班' }).waitFor()
  await button(editor, '添加班次').tap()
  await button(shifts, '删除').last().tap()
  await page.getByRole('button', { name: /^确[定认]$/ }).tap()
  await shows(shifts, '2个')
  await button(shifts, '删除').first().tap()
  await page.getByText('排班规则“上二休一”里也会去掉这个班次').waitFor()
  await page.getByRole('button', { name: '取消' }).tap()
  await page.goBack()
  await button(editor, '白班').waitFor({ state: 'detached' })
  await button(editor, '记录工时').tap()
  await page.getByText('请选择班次').waitFor()
})

test('the widget gets the month that is shown, and never an outdated reply', async () => {
  const { page } = await journey.signedIn({ userAgent: 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X)' })
  await page.clock.setSystemTime('2026-09-15T09:00:00+08:00')
  await page.addInitScript(() => {
    const told: unknown[] = []
    Object.assign(window, { told })
    window.tessalyPlugins = {
      TimelineWidget: { syncWorkCalendarData: (sent) => void told.push(JSON.parse((sent as { data: string }).data)) },
    }
  })
  const months = () => page.evaluate('told.map(({ month, days }) => `${month} ${days[0].displayTag}`)')
  await page.goto('/pages/classManager/workCalendar')
  await expect.poll(months).toEqual(['9 班'])

  let release = () => {}
  const held = new Promise<void>((done) => (release = done))
  await page.route(/workDay\/appList/, async (route) => {
    if (route.request().postData()!.includes('2026-10')) await held
    await route.continue()
  })
  await button(page, '下一个').tap()
  await button(page, '下一个').tap()
  await expect.poll(months).toEqual(['9 班', '11 休'])
  const late = page.waitForResponse(/workDay\/appList/)
  release()
  await (await late).finished()
  await button(page, '回到今天').tap()
  await expect.poll(months).toEqual(['9 班', '11 休', '9 班'])
})

test('if another phone has changed the hours, the pay of a newly chosen shift is calculated from them', async () => {
  const { page, token } = await journey.signedIn()
  const day = { startTime: '09:00', endTime: '17:00', hours: 8, price: 30, totalPrice: 240 }
  const { data: shiftId } = await journey.call('updateWorkShift', { name: '白班', ...day }, { token })
  await journey.call('updateWorkShift', { name: '值班', ...day, price: 50, totalPrice: 400 }, { token })
  const worked = { ...day, startTime: '2026-10-01 09:00:00', endTime: '2026-10-01 17:00:00' }
  const { data: id } = await journey.call('updateWorkHours', { day: '2026-10-01', shiftId, ...worked }, { token })
  await page.goto(`/pages/classManager/addWorkHours?id=${id}`)
  const editor = screen(page, 'classManager/addWorkHours')
  await editor.getByRole('button', { name: /值班/ }).tap()
  await journey.call('updateWorkHours', { id, hours: 10, totalPrice: 300 }, { token })
  await button(editor, '保存修改').tap()
  await editor.waitFor({ state: 'detached' })
  expect((await journey.call('detailsWorkHours', { id }, { token })).data).toMatchObject({ hours: 10, price: 50, totalPrice: 500 })
})
