import { test } from 'vitest'
import { screen, useJourney } from './journey'
import { button, shows } from './reading'

const now = new Date('2026-01-20T10:00:00+08:00')
const journey = useJourney({ clock: () => now })

test('measurements are added, edited, compared across New Year and deleted', async () => {
  const { page, token } = await journey.signedIn()
  await page.clock.setFixedTime(now)
  await button(page, '记体围').tap()
  const list = screen(page, 'bodyCircumference/listBodyCircumference')
  const form = screen(page, 'bodyCircumference/addBodyCircumference')
  await button(list, '开始记录').tap()
  await button(form, '保存记录').tap()
  await page.getByText('请至少输入一项数据').waitFor()
  await form.getByLabel('腰围').fill('8o')
  await button(form, '保存记录').tap()
  await page.getByText('腰围不是有效的数字').waitFor()
  await form.getByLabel('腰围').fill('80.5')
  await form.getByLabel('上胸围').fill('90')
  for (const earlier of [
    { time: '2026-01-03', waistline: 81 },
    { time: '2026-01-03', hipline: '95.3' },
    { time: '2025-12-31', waistline: 80.8, hipline: 95.1 },
    { time: '2025-07-31', waistline: 84 },
  ])
    await journey.call('updateGirth', earlier, { token })
  await button(form, '保存记录').tap()
  await shows(list, '总记录3最新上胸围90本月变化-趋势')
  await button(list, '切换').tap()
  await page.getByText('腹部最细处').tap()
  await shows(list, '总记录3最新腰围80.5本月变化-0.5')

  // If a measure is cleared, it stays empty.
  await list.getByText('2026-01-20').tap()
  await page.getByText('编辑记录').tap()
  await form.getByLabel('上胸围').fill('')
  await button(form, '保存修改').tap()
  await shows(list, '2026-01-20上胸围-下胸围-腰围80.5')

  await page.route('**/girth/appList*queryMonth=12*', (route) => route.abort())
  await list.getByText('历史记录').tap()
  const history = screen(page, 'bodyCircumference/hisBodyCircumference')
  await shows(history, '历史数据加载失败')
  await page.unrouteAll()
  await button(history, '重新加载').tap()
  await shows(history, '最新腰围80.5cm总变化-3.5cm最低80.5cm最高84.0cm')
  await history.getByRole('tab', { name: '近6月' }).tap()
  await shows(history, '总变化-0.3cm最低80.5cm最高81.0cm')
  for (const cell of ['80.5cm-0.5', '95.3cm+0.2', '81.0cm+0.2']) await shows(history, cell)

  await history.getByRole('button', { name: /81\.0/ }).tap()
  await page.getByText('删除记录').tap()
  await button(page.getByRole('alertdialog'), '删除').tap()
  await shows(history, '80.5cm-0.3')

  // The month has no value for the upper chest any more, so it starts with another measure.
  await page.goto('/pages/bodyCircumference/listBodyCircumference')
  await shows(list, '最新腰围80.5')
})
