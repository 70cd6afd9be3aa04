import type { Page, Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { readParts } from '../../model/books/tarbar/schedule'
import { screen, useJourney } from '../journey'
import { doubleTap, swipe } from '../touch'
import { UNTIL_TOLD } from '../slowNetwork'

// A Wednesday.
const NOW = new Date('2026-03-11T10:00:00+08:00')
const journey = useJourney({ clock: () => NOW })

async function openTab() {
  const { page, token } = await journey.signedIn()
  await page.clock.setFixedTime(NOW)
  await page.goto('/pages/nav/matter')
  return { page, token, tab: screen(page, 'nav/matter'), editor: screen(page, 'tarbar/addTimeLine') }
}
/** The schedules of the shown day, as "10:00 name", with "✓" if they are done. */
const shown = (page: Page) => async () => {
  const cards = screen(page, 'nav/matter').locator('article')
  const texts = await cards.evaluateAll((cards) =>
    cards.map((card) => {
      const [name, span] = [...card.querySelectorAll('.texts span')].map((part) => part.textContent!.trim())
      return `${span!.slice(0, 5)} ${name}${card.querySelector('.check-mark')!.getAttribute('aria-checked') === 'true' ? ' ✓' : ''}`
    }),
  )
  return texts.join(', ')
}

/** Goes to the next week or the previous one. */
const turnWeek = (page: Page, step: 1 | -1) => swipe(screen(page, 'nav/matter').locator('.ring'), { x: -170 * step })

test("a day is planned, ticked and completed, and changes to single and later days don't affect the others", async () => {
  const { page, tab, editor } = await openTab()
  const day = async (date: string) => tab.getByRole('button', { name: `3月${+date}日` }).tap()
  const act = async (name: string, action: string) => {
    await tab.getByRole('button', { name: `${name}，更多操作` }).tap()
    await page.getByRole('button', { name: action }).tap()
  }

  await tab.getByText('暂无安排').waitFor()
  await tab.getByRole('button', { name: '添加日程' }).tap()
  await editor.getByRole('button', { name: '保存' }).tap()
  await page.getByText('名称不为空').waitFor()
  await editor.getByLabel('日程名称').fill('写作')
  await editor.getByRole('radio', { name: '每周' }).tap()
  for (const name of ['周一', '周三', '周五']) await page.getByRole('button', { name }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await editor.getByText('【每周一、周三、周五】').waitFor()
  for (const name of ['提纲', '初稿']) {
    await editor.getByRole('button', { name: '添加子任务' }).tap()
    await page.getByPlaceholder('请输入子任务名称').fill(name)
    await page.getByRole('dialog').getByRole('button', { name: '保存' }).tap()
  }
  await editor.getByRole('button', { name: '保存', exact: true }).tap()

  await expect.poll(shown(page)).toBe('10:00 写作')
  // The user quickly ticks two parts on a day without a log, and then the whole schedule.
  await tab.getByRole('checkbox', { name: '提纲' }).tap()
  await tab.getByRole('checkbox', { name: '初稿' }).tap()
  await expect.poll(() => tab.getByRole('checkbox', { name: '初稿' }).getAttribute('aria-checked')).toBe('true')
  expect(await tab.getByRole('checkbox', { name: '提纲' }).getAttribute('aria-checked')).toBe('true')
  await tab.getByRole('checkbox', { name: '完成 写作' }).tap()
  await tab.getByText('已完成 1').waitFor()

  // Only Friday starts at six in the evening.
  await day('13')
  await act('写作', '编辑')
  await editor.getByRole('button', { name: '开始时间' }).tap()
  for (const hour of [12, 14, 16, 18]) await page.getByText(`${hour}时`).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await editor.getByRole('button', { name: '保存', exact: true }).tap()
  await page.getByRole('button', { name: '更新当前任务' }).tap()
  await expect.poll(shown(page)).toBe('18:00 写作')

  // From Monday on it has another name, and Wednesday is deleted.
  await turnWeek(page, 1)
  await expect.poll(shown(page)).toBe('10:00 写作')
  await act('写作', '编辑')
  await editor.getByLabel('日程名称').fill('改稿')
  await editor.getByRole('button', { name: '保存', exact: true }).tap()
  await page.getByRole('button', { name: '更新所有未来任务' }).tap()
  await expect.poll(shown(page)).toBe('10:00 改稿')
  await day('18')
  await act('改稿', '删除')
  await page.getByRole('button', { name: '删除当前任务' }).tap()
  await tab.getByText('暂无安排').waitFor()

  await day('20')
  await expect.poll(shown(page)).toBe('10:00 改稿')
  await turnWeek(page, -1)
  await expect.poll(shown(page)).toBe('10:00 写作 ✓')
  await day('13')
  await expect.poll(shown(page)).toBe('18:00 写作')
})

test('changes that are refused, late or interrupted are never shown as done, and nothing is lost', async () => {
  const { page, token, tab, editor } = await openTab()
  const add = (name: string, startDate: string) =>
    journey.call('appAddSchedule', { name, startTime: '08:00:00', endTime: '09:00:00', startDate }, { token })
  await Promise.all([add('周三的事', '2026-03-11'), add('周四的事', '2026-03-12'), add('周五的事', '2026-03-13')])
  await page.reload()
  await expect.poll(shown(page)).toBe('08:00 周三的事')

  // The reply for Thursday arrives after the one for Friday.
  let late: (() => void) | undefined
  await page.route('**/schedule/appList', async (route) => {
    if (!late && route.request().postData()?.includes('2026-03-12')) await new Promise<void>((done) => (late = done))
    await route.continue()
  })
  await tab.getByRole('button', { name: '3月12日' }).tap()
  await expect.poll(() => !!late).toBe(true)
  await tab.getByRole('button', { name: '3月13日' }).tap()
  await expect.poll(shown(page)).toBe('08:00 周五的事')
  late!()
  await tab.getByRole('button', { name: '3月11日' }).tap()
  await expect.poll(shown(page)).toBe('08:00 周三的事')

  await page.context().setOffline(true)
  await tab.getByRole('checkbox', { name: '完成 周三的事' }).tap()
  await page.getByText('网络请求失败').waitFor()
  expect(await shown(page)()).toBe('08:00 周三的事')
  // The list can't be loaded either, but the reason stays.
  await page.waitForTimeout(300)
  expect(await page.locator('.toast').innerText()).toBe('网络请求失败')
  await page.context().setOffline(false)

  // If the server can't be reached, a new schedule stays in the form. Two taps only save it once.
  await tab.getByRole('button', { name: '添加日程' }).tap()
  await editor.getByLabel('日程名称').fill('新的事')
  await page.context().setOffline(true)
  await editor.getByRole('button', { name: '保存', exact: true }).tap()
  await page.getByText('保存失败').waitFor()
  expect(await editor.getByLabel('日程名称').inputValue()).toBe('新的事')
  await page.context().setOffline(false)
  await doubleTap(editor.getByRole('button', { name: '保存', exact: true }))
  await expect.poll(shown(page)).toBe('08:00 周三的事, 10:00 新的事')

  // If it started on another day, it would seem to be lost.
  await tab.getByRole('button', { name: '添加日程' }).tap()
  await editor.getByLabel('日程名称').fill('体检')
  await editor.getByRole('radio', { name: '每周' }).tap()
  await page.getByRole('button', { name: '周五' }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await editor.getByRole('button', { name: '保存', exact: true }).tap()
  await page.getByText('已保存，从3月13日开始').waitFor()
})

test('a repeating schedule that becomes a single one stays on the day that is shown, and the user is told where a moved one is', async () => {
  const { page, token, tab, editor } = await openTab()
  const times = { startTime: '08:00:00', endTime: '09:00:00', startDate: '2026-03-01' }
  const id = (await journey.call('appAddSchedule', { ...times, name: '晨跑', repeatType: 1 }, { token })).data as number
  await journey.call('appChangeSchedule', { scheduleId: id, time: '2026-03-10', status: 1 }, { token })
  await page.reload()
  const edit = async () => {
    await tab.getByRole('button', { name: '晨跑，更多操作' }).tap()
    await page.getByRole('button', { name: '编辑' }).tap()
  }
  const save = () => editor.getByRole('button', { name: '保存', exact: true }).tap()
  await edit()
  await editor.getByRole('radio', { name: '每周' }).tap()
  await page.getByRole('button', { name: '周五' }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await save()
  // The rule can't be changed for a single day.
  await expect.poll(() => page.getByRole('button', { name: /^更新/ }).allInnerTexts()).toEqual(['更新所有未来任务', '更新所有任务'])
  await page.getByRole('button', { name: '更新所有任务' }).tap()
  await page.getByText('已保存，从3月13日开始').waitFor()
  await expect.poll(shown(page)).toBe('')

  await tab.getByRole('button', { name: '3月13日' }).tap()
  await edit()
  await editor.getByRole('radio', { name: '不重复' }).tap()
  await save()
  await expect.poll(() => editor.count()).toBe(0)
  await expect.poll(shown(page)).toBe('08:00 晨跑')
  await tab.getByRole('button', { name: '3月10日' }).tap()
  await expect.poll(shown(page)).toBe('08:00 晨跑 ✓')
})

test('changes from two phones are both kept, and if they are the same, the user decides', async () => {
  const { page, token, editor } = await openTab()
  const other = await journey.secondPhone({ token, id: 0 })
  const elsewhere = screen(other, 'tarbar/addTimeLine')
  const times = { startTime: '07:00:00', endTime: '07:30:00', duration: 30, startDate: '2026-03-11' }
  const { data: id } = await journey.call('appAddSchedule', { ...times, name: '晨跑' }, { token })
  const stored = async () => (await journey.call('getScheduleAppDetail', { id }, { token })).data
  const save = (form: typeof editor) => form.getByRole('button', { name: '保存', exact: true }).tap()
  async function part(phone: Page, form: typeof editor, name: string) {
    await form.getByRole('button', { name: '添加子任务' }).tap()
    await phone.getByPlaceholder('请输入子任务名称').fill(name)
    await phone.getByRole('dialog').getByRole('button', { name: '保存' }).tap()
  }
  for (const phone of [page, other]) await phone.goto(`/pages/tarbar/addTimeLine?id=${id}&time=2026-03-11`)
  await editor.getByLabel('日程名称').fill('夜跑')
  await part(page, editor, '拉伸')
  await elsewhere.getByLabel('日程名称').fill('慢跑')
  await elsewhere.getByRole('radio', { name: '45分钟' }).tap()
  await part(other, elsewhere, '喝水')
  await save(editor)
  await expect.poll(async () => (await stored()).name).toBe('夜跑')

  await save(elsewhere)
  await other.getByText('名称：这里“慢跑”，那边“夜跑”').waitFor()
  await other.getByRole('button', { name: '用那边的' }).tap()
  await other.getByText('子任务在别处也添加过').waitFor()
  await save(elsewhere)
  await expect.poll(stored).toMatchObject({ name: '夜跑', endTime: '07:45:00' })
  expect(readParts((await stored()).subInfo).map(({ name }) => name)).toEqual(['拉伸', '喝水'])
})

test('a schedule whose reply got lost is corrected and not created twice, and neither is a copy', async () => {
  const { page, token, tab, editor } = await openTab()
  const name = editor.getByLabel('日程名称')
  async function saveTwice(corrected: string) {
    await page.route('**/schedule/appAdd', (route) => route.fetch().then(() => route.abort()), UNTIL_TOLD)
    await editor.getByRole('button', { name: '保存', exact: true }).tap()
    await page.getByText('保存失败').waitFor()
    await page.reload()
    await name.fill(corrected)
    await editor.getByRole('button', { name: '保存', exact: true }).tap()
    await expect.poll(() => editor.count()).toBe(0)
  }
  await tab.getByRole('button', { name: '添加日程' }).tap()
  await name.fill('开会')
  await saveTwice('例会')
  await tab.getByRole('button', { name: '例会，更多操作' }).tap()
  await page.getByRole('button', { name: '复制' }).last().tap()
  await expect.poll(() => name.inputValue()).toBe('例会')
  await saveTwice('周会')
  const all = (await journey.call('getScheduleAppAll', {}, { token })).data as { name: string }[]
  expect(all.map(({ name }) => name).toSorted()).toEqual(['例会', '周会'].toSorted())
})

test('while a day is being copied, it cannot be copied again by another tap', async () => {
  const { page, token, tab } = await openTab()
  await journey.call('appAddSchedule', { name: '开会', startDate: '2026-03-11', startTime: '09:00:00', time: '2026-03-11' }, { token })
  await page.reload()
  await tab.getByRole('button', { name: '开会，更多操作' }).waitFor()
  const asked = new Promise<Route>((done) => void page.route('**/schedule/appCopy*', done))
  await tab.getByRole('button', { name: '复制这一天' }).tap()
  await page.getByRole('button', { name: '复制全天' }).tap()
  await page.locator('.mask', { hasText: '复制中' }).waitFor()
  await (await asked).continue()
  await page.getByText('已复制').waitFor()
  await page.locator('.mask').waitFor({ state: 'detached' })
})
