import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { leaveApp, longPress, swipe } from './touch'

const NOW = new Date('2026-03-01T10:00:00+08:00')
const journey = useJourney({ clock: () => NOW })

test('several moods a day appear in the calendar and the widget, and the streak continues across the end of a month', async () => {
  const { page, token } = await journey.signedIn()
  await page.clock.install({ time: NOW })
  for (const remark of ['2026-02-25', '2026-02-27', ...Array(5).fill('2026-02-28')])
    await journey.call('updateMood', { selectedEmoji: 402, remark }, { token })
  let widget: unknown
  await page.exposeFunction('hear', (text: string) => (widget = JSON.parse(text)))
  await page.addInitScript('window.tessalyPlugins = { TimelineWidget: { syncMoodData: ({ data }) => hear(data) } }')
  await page.goto('/pages/mood/listMood?platform=ios')
  const [calendar, editor, history] = [screen(page, 'mood/listMood'), screen(page, 'mood/addMood'), screen(page, 'mood/hisMood')]
  const day = (date: string) => calendar.locator(`.ring-page:not([inert]) [data-day="${date}"]`)
  const figures = (of = calendar) => expect.poll(() => of.locator('dd').allTextContents())
  async function save(face: string) {
    await editor.getByRole('radio', { name: face }).tap()
    await editor.getByRole('button', { name: '完成并保存' }).tap()
    await editor.waitFor({ state: 'detached' })
  }

  await figures().toEqual(['0', '0', '0%'])
  await day('2026-03-02').tap()
  await page.getByText('不能记录未来的心情哦').waitFor()
  await day('2026-03-01').tap()
  await editor.getByRole('button', { name: '完成并保存' }).tap()
  await page.getByText('请选择心情').waitFor()
  await editor.getByLabel('描述你的心情').fill('放风筝')
  await save('开心')
  await calendar.getByRole('button', { name: '添加' }).tap()
  await save('困倦')
  await figures().toEqual(['1', '2', '3%'])
  await calendar.getByText('放风筝').tap()
  await save('期待')
  const records = [{ selectedEmoji: 404, info: '放风筝', remark: '2026-03-01' }, { selectedEmoji: 407 }]
  await expect.poll(() => widget).toMatchObject({ year: 2026, month: 3, records, emojis: expect.objectContaining({ length: 12 }) })

  await swipe(day('2026-03-16'), { x: 220 })
  await figures().toEqual(['3', '7', '11%'])
  expect([await day('2026-02-28').locator('img').count(), await day('2026-02-28').innerText()]).toEqual([4, '5'])
  await calendar.getByRole('button', { name: '今天' }).tap()
  await calendar.getByRole('heading', { name: '2026年03月' }).waitFor()

  await calendar.getByRole('button', { name: '历史心情' }).tap()
  await figures(history).toEqual(['9', '2', '3'])
  await longPress(history.getByText('放风筝'))
  await page.getByRole('button', { name: '删除记录' }).tap()
  await page.getByRole('alertdialog').getByRole('button', { name: '删除' }).tap()
  await figures(history).toEqual(['8', '1', '3'])

  // If the calendar stays open past midnight, it changes to the new day.
  await page.goBack()
  await figures().toEqual(['1', '1', '3%'])
  await day('2026-03-01').tap()
  const add = calendar.getByRole('button', { name: '添加' })
  await add.waitFor()
  await leaveApp(page, () => page.clock.setSystemTime(new Date('2026-03-02T00:01:00+08:00')))
  await add.waitFor({ state: 'detached' })
  await day('2026-03-02').tap()
  await editor.getByText('2026/03/02').waitFor()
})
