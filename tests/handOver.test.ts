import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'

/* A record that one screen passes to another, and what is left of it after a reload or after going forward. */

const journey = useJourney()

/** Everything that the browser stores about this page. */
const traces = (page: Page) =>
  page.evaluate(() => JSON.stringify([decodeURIComponent(location.href), history.state, { ...sessionStorage }, { ...localStorage }]))

test('a secret text is never stored in the browser, and after a reload the record is loaded again under what was typed', async () => {
  const { page, token } = await journey.signedIn()
  const { data: id } = await journey.call('updateLink', { url: 'a.cn', info: 'first', remark: 'pin7391' }, { token })
  await page.goto('/pages/website/listWebsite')
  await page.getByText('pin7391').tap()
  const field = (label: string) => screen(page, 'website/addWebsite').getByLabel(label)
  const form = () => Promise.all(['网址链接', '网站名称', '详细描述'].map((label) => field(label).inputValue()))
  expect(await form()).toEqual(['a.cn', 'first', 'pin7391'])
  await field('网址链接').fill('b.cn')
  await field('详细描述').fill('pin8402')
  expect(await traces(page)).not.toMatch(/pin7391|pin8402|first|a\.cn/)

  await journey.call('updateLink', { id, info: 'second' }, { token })
  await page.reload()
  await expect.poll(form).toEqual(['b.cn', 'second', 'pin7391'])

  // Leaving the screen discards the input.
  await page.goBack()
  await page.getByRole('button', { name: '离开' }).tap()
  await screen(page, 'website/addWebsite').waitFor({ state: 'detached' })
  await page.goForward()
  await expect.poll(form).toEqual(['a.cn', 'second', 'pin7391'])

  // A secret is never offered again later.
  await page.goto('/pages/website/addWebsite')
  await field('详细描述').fill('pin9513')
  await page.goto('/pages/website/addWebsite')
  await field('网址链接').tap()
  expect(await page.getByRole('alertdialog').count()).toBe(0)
})

test('a link can contain the record in either form, and its values keep their types', async () => {
  const { page } = await journey.signedIn()
  const record = { name: '奖金', type: 1, color: null, remark: '/static/a.png' }
  for (const query of [`item=${encodeURIComponent(JSON.stringify(record))}`, 'name=奖金&type=1&color=null&remark=/static/a.png']) {
    await page.goto(`/pages/bill/addBillClass?${query}`)
    const sent = page.waitForRequest('**/billType/appUpdate')
    await page
      .getByRole('button', { name: /保存|添加|完成/ })
      .last()
      .tap()
    expect((await sent).postDataJSON()).toMatchObject({ ...record, color: '#FF9500' })
    expect(page.url()).not.toMatch(/name|item/)
    // If the user leaves before the reply, the form offers what was typed.
    await page.getByText('添加成功').waitFor()
  }
})

test.each([
  ['tarbar/addTimeLine', '日程名称'],
  ['bill/addBill', '备注'],
])('what was typed in %s survives a reload', async (path, label) => {
  const { page } = await journey.signedIn()
  await page.goto(`/pages/${path}`)
  const field = screen(page, path).getByRole('textbox', { name: label })
  await field.fill('写到一半')
  await page.reload()
  expect(await field.inputValue()).toBe('写到一半')
})

test('a matter never gets old values back, and is saved when the app is hidden', async () => {
  const { page, token } = await journey.signedIn()
  const { data: id } = await journey.call('updateMatter', { title: '旧标题', startTime: '2026-03-14 ' }, { token })
  const stored = async () => (await journey.call('listMatter', {}, { token })).data[0]
  const detail = screen(page, 'tarbar/matterDetail')
  await page.goto(`/pages/tarbar/matterDetail?item=${encodeURIComponent(JSON.stringify(await stored()))}`)
  await detail.getByLabel('标题').fill('新标题')
  await page.goBack()
  await expect.poll(stored).toMatchObject({ id, title: '新标题' })
  await detail.waitFor({ state: 'detached' })

  await page.goForward()
  expect(await detail.getByLabel('标题').inputValue()).toBe('新标题')
  await detail.getByRole('checkbox', { name: '完成' }).tap()
  await expect.poll(stored).toMatchObject({ isComplete: 1 })
  await detail.getByLabel('描述').fill('写到一半')
  await page.reload()
  await detail.getByRole('checkbox', { name: '完成', checked: true }).waitFor()
  expect(await detail.getByLabel('描述').inputValue()).toBe('写到一半')

  await detail.getByLabel('描述').fill('写完了')
  await page.evaluate(() => {
    Object.defineProperty(document, 'hidden', { configurable: true, value: true })
    document.dispatchEvent(new Event('visibilitychange'))
  })
  await expect.poll(stored).toMatchObject({ title: '新标题', remark: '写完了', isComplete: 1 })
})

test('a record that another device has deleted is no longer shown, even if the list has passed it', async () => {
  const { page, token } = await journey.signedIn()
  const { data: id } = await journey.call('updateMeals', { time: '2026-03-14 08:00:00', heat: 300 }, { token })
  await page.goto('/pages/eat/listEat')
  await page.getByText('300 kcal').last().waitFor()
  await journey.call('deleteMeals', { id }, { token })
  await page.getByText('300 kcal').last().tap()
  await screen(page, 'eat/eatDetail').getByText('记录不存在').waitFor()
})

test('what was typed after a visit to another app is kept, even if the page crashes', async () => {
  const { page } = await journey.signedIn()
  await page.goto('/pages/bill/addBill')
  const note = screen(page, 'bill/addBill').getByRole('textbox', { name: '备注' })
  await note.fill('先写的')
  await page.evaluate(() => {
    for (const value of [true, false]) {
      Object.defineProperty(document, 'hidden', { configurable: true, value })
      document.dispatchEvent(new Event('visibilitychange'))
    }
  })
  await note.fill('先写的，后来又改了')
  await page.waitForTimeout(600)
  // If the page crashes, it can't save anything at the end.
  await page.evaluate(() => addEventListener('visibilitychange', (event) => event.stopImmediatePropagation(), true))
  await page.reload()
  await expect.poll(() => note.inputValue()).toBe('先写的，后来又改了')
})
