import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { killablePhone } from './killablePhone'
import { button, shows } from './reading'

const journey = useJourney()

const NOW = '2026-01-30T09:00:00+08:00'
/** The shifts in the shown month, such as "30白班". */
const filledDays = (calendar: Locator, month: string) =>
  calendar
    .locator(`.day:not(.pre, .next)[data-day^="${month}"]:has(.filled)`)
    .evaluateAll((days) => days.map((day) => day.dataset.day!.slice(8) + day.querySelector('.filled')!.textContent!.trim()))

test("several people have shifts, day entries and staff entries don't affect each other, and both survive a killed browser", async () => {
  const phone = killablePhone(journey, journey.account())
  let page = await phone.start(NOW)
  const calendar = () => screen(page, 'work/workCalendar')
  const fill = async (...names: string[]) => {
    for (const name of names) await button(calendar(), name).tap()
  }
  const choose = async (name: string) => {
    await button(calendar(), '选择人员').tap()
    await page.getByRole('dialog').getByRole('button', { name }).tap()
    await page.getByRole('dialog').waitFor({ state: 'detached' })
  }
  const january = () => expect.poll(() => filledDays(calendar(), '2026-01'))

  await page.goto('/pages/work/workAdd')
  await page.getByLabel('员工').fill('赵六')
  await button(page, '保存').tap()
  await page.getByText('类别').waitFor()

  await button(page, '排班表').tap()
  await fill('编辑排班')
  await calendar().getByText('周期轮班').tap()
  await fill('白班', '夜班', '休息')
  await shows(calendar(), '今日1.30周五白班')
  await shows(calendar(), '2026年1月')
  await fill('下个月')
  await shows(calendar(), '2026年2月')
  await fill('白班')
  await expect.poll(() => filledDays(calendar(), '2026-02')).toEqual(['01休息', '02白班'])
  await fill('上个月')
  await shows(calendar(), '2026年1月')
  await choose('李四')
  await fill('早班', '中班')
  await january().toEqual(['01早班', '02中班'])

  // A shift that is in use can't be deleted. A new one can be chosen immediately.
  await fill('班次管理')
  const shifts = screen(page, 'work/classManager')
  await button(shifts, '删除').first().tap()
  await page.getByText('该班次已被使用，无法删除').waitFor()
  await button(page, '确定').tap()
  await page.getByRole('alertdialog').waitFor({ state: 'detached' })
  await button(shifts, '添加班次').tap()
  await page.getByLabel('班次名称').fill('培训')
  await page.getByLabel('开始时间').fill('08：30')
  await page.getByLabel('结束时间').fill('17：00')
  await button(page, '确定').tap()
  await shifts.getByText('培训').waitFor()
  await shifts.getByText('08:30 - 17:00').waitFor()
  await button(shifts, '返回').tap()
  await fill('培训')

  // The first person is deleted together with all shifts, and the next change in the calendar doesn't bring them back.
  await choose('张三')
  await january().toEqual(['30白班', '31夜班'])
  await choose('人员管理')
  const people = screen(page, 'work/userManager')
  await button(people, '删除').first().tap()
  await button(page.getByRole('alertdialog'), '删除').tap()
  await page.getByText('删除成功').waitFor()
  await button(people, '返回').tap()
  await shows(calendar(), '李四的排班')
  await fill('值班')
  await january().toEqual(['01早班', '02中班', '03培训', '04值班'])

  await phone.kill()
  page = await phone.start(NOW)
  await page.goto('/pages/work/listWork')
  await button(page, '编辑排班').tap()
  await button(page, '休息').tap()
  await shows(screen(page, 'work/listWork'), '今日1.30周五休息')
  await page.goto(`/pages/work/workAdd?id=${+new Date(NOW)}`)
  await expect.poll(() => page.getByLabel('员工').inputValue()).toBe('赵六')
  await button(page, '删除排班').tap()
  await button(page, '删除').tap()
  await page.getByText('已删除').waitFor()
  await page.goto('/pages/work/workCalendar')
  await january().toEqual(['01早班', '02中班', '03培训', '04值班', '30休息'])
  await page.goto('/pages/work/classManager')
  // This shift ends at 24:00, which can't be typed.
  await button(page.getByRole('article').filter({ hasText: '值班' }), '编辑').tap()
  await page.getByLabel('班次名称').fill('夜间值班')
  await button(page, '确定').tap()
  await page.getByText('夜间值班').waitFor()
  await button(page, '删除').first().tap()
  await page.getByText('确定要删除该班次吗？').waitFor()
}, 120_000)

test('on a low screen, the day that is filled next stays visible', async () => {
  const { page } = await journey.signedIn({ viewport: { width: 320, height: 568 } })
  await page.clock.setSystemTime(NOW)
  await page.goto('/pages/work/workCalendar')
  await button(page, '编辑排班').tap()
  await page.getByText('周期轮班').tap()
  await button(page, '白班').tap()
  const isInSight = (day: Element) => {
    const { x, y, width, height } = day.getBoundingClientRect()
    return day.contains(document.elementFromPoint(x + width / 2, y + height - 4))
  }
  await expect.poll(() => page.locator('.day.active[data-day="2026-01-31"]').evaluate(isInSight)).toBe(true)
  await button(page, '下个月').tap()
  await expect.poll(() => page.locator('.day.active[data-day="2026-02-01"]').evaluate(isInSight)).toBe(true)
  expect(await page.locator('.ring').evaluate(({ scrollLeft }) => scrollLeft)).toBe(0)
})

test('if two tabs edit the same person, both changes are kept, and no sheet closes over typed text', async () => {
  const { page } = await journey.signedIn()
  const other = await page.context().newPage()
  for (const tab of [page, other]) {
    await tab.goto('/pages/work/userManager')
    await button(tab, '编辑').first().tap()
  }
  await page.getByLabel('姓名').fill('张三丰')
  await other.getByLabel('角色').fill('店长')
  await button(page.getByRole('dialog'), '确定').tap()
  await other.getByRole('article').filter({ hasText: '张三丰' }).waitFor()
  await button(other.getByRole('dialog'), '关闭').tap()
  await button(other, '继续编辑').tap()
  await button(other.getByRole('dialog'), '确定').tap()
  await shows(screen(page, 'work/userManager').getByRole('article').first(), '张三丰店长')
})
