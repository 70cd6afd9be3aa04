import { readFileSync } from 'node:fs'
import type { Locator, Page, Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { pickFiles } from './picking'
import { topButton } from './reading'
import { UNTIL_TOLD, slowNetwork } from './slowNetwork'
import { doubleTap, longPress, middleOf, swipe } from './touch'

const journey = useJourney({ clock: () => NOW })
const NOW = new Date('2028-03-01T10:20:30+08:00')

const tap = (within: Page | Locator, name: string) => topButton(within, name).tap()
/** If a page is scrolled into view while it is still gliding, its pager goes back. */
const inPlace = (page: Locator) => expect.poll(async () => (await page.boundingBox())!.x, { timeout: 20_000 }).toBe(0)
async function begin() {
  const { page, token } = await journey.signedIn()
  await page.clock.setSystemTime(NOW)
  const call = journey.asking(token)
  const [list, detail, editor, form] = ['listMarkTimes', 'countMarkTimes', 'addMarkTimes', 'checkTimes'].map((name) =>
    screen(page, `markTimes/${name}`),
  ) as [Locator, Locator, Locator, Locator]
  return { page, call, list, detail, editor, form }
}

test('all seven types of fields work in complete and quick records, and both stay readable after the fields have changed', async () => {
  const { page, call, list, detail, editor, form } = await begin()
  await tap(page, '记事件')
  await list.getByText('暂无事件').waitFor()
  await tap(list, '添加事件')
  await editor.getByLabel('名称').fill('跑步')

  const sheet = page.getByRole('dialog', { name: '添加属性' })
  for (const [kind, name] of Object.entries({
    数值: '距离',
    文本: '地点',
    单选: '天气',
    多选: '装备',
    开关: '拉伸',
    图片: '风景',
    评分: '状态',
  })) {
    await tap(editor, '添加属性')
    await page.getByRole('dialog').getByRole('button', { name: kind }).first().tap()
    if (kind === '文本') {
      await sheet.getByLabel('名称').fill('距离')
      await tap(sheet, '保存')
      await page.getByText('已有同名属性').waitFor()
    }
    await sheet.getByLabel('名称').fill(name)
    if (kind === '数值') {
      await sheet.getByLabel('单位').fill('km')
      await sheet.getByLabel('默认值').fill('5')
    }
    if (['文本', '开关', '图片'].includes(kind)) await sheet.getByRole('switch').tap()
    for (const option of kind.endsWith('选') ? ['B', 'A'] : []) {
      await tap(sheet, '添加选项')
      await page.getByPlaceholder('请输入选项名称').fill(option)
      await tap(page.getByRole('dialog', { name: '添加选项' }), '保存')
    }
    await tap(sheet, '保存')
  }
  await doubleTap(editor.getByRole('button', { name: '保存设置' }))

  await tap(list, '记录')
  const field = (name: string) => form.getByRole('group', { name }).first()
  await tap(form, '保存记录')
  await page.getByText('地点必填').waitFor()
  await form.getByPlaceholder('请输入数值').fill('7.5')
  await form.getByPlaceholder('请输入内容').fill('河边')
  await field('天气').getByText('A').tap()
  for (const option of ['B', 'A']) await field('装备').getByText(option).tap()
  for (const star of ['2星', '2星']) await form.getByRole('radio', { name: star }).tap()
  async function saveMeanwhile(route: Route) {
    await tap(form, '保存记录')
    await page.getByText('请等待图片上传完成').waitFor()
    await route.continue()
  }
  await page.route('**/upload', saveMeanwhile, { times: 1 })
  const uploaded = page.waitForResponse('**/upload')
  await pickFiles(topButton(form, '添加图片'))
  await uploaded
  await expect.poll(() => form.getByText('%').count()).toBe(0)
  await page.reload()
  await doubleTap(form.getByRole('button', { name: '保存记录' }))
  await list.getByText('今天').waitFor()
  const [{ id: thingId }, ...twins] = await call('listThing', {})
  const contents = async () => (await call('listThingRecord', { thingId })).map(({ content }: { content: string }) => JSON.parse(content))
  const full = [
    { 距离: '7.5' },
    { 地点: '河边' },
    { 天气: 'A' },
    { 装备: ['A', 'B'] },
    { 拉伸: true },
    { 风景: expect.stringContaining('/upload/') },
    { 状态: 0 },
  ]
  expect([twins, await contents()]).toEqual([[], [full]])

  async function editType(change: () => Promise<unknown>) {
    await tap(detail, '事件设置')
    await tap(page, '编辑事件')
    await change()
    await tap(editor, '保存设置')
    await editor.waitFor({ state: 'detached' })
  }
  await list.getByText('跑步').tap()
  await editType(() => editor.getByRole('switch', { name: '快速记录' }).tap())
  await detail.getByText('7.5km').waitFor()
  await page.goto('/pages/markTimes/listMarkTimes')
  await doubleTap(list.getByRole('button', { name: '记录', exact: true }))
  await page.getByText('记录成功').waitFor()
  expect(await contents()).toEqual([[{ 距离: '5' }, {}, {}, {}, { 拉伸: true }, {}, {}], full])

  await list.getByText('跑步').tap()
  await editType(async () => {
    await tap(editor, '删除地点')
    await tap(page, '确定')
  })
  await editType(() => editor.getByLabel('名称').fill('晨跑'))
  await detail.getByRole('heading', { name: '晨跑' }).waitFor()
  expect(JSON.parse((await call('listThing', {}))[0].config)).toHaveLength(6)
  const cards = await detail.locator('dl').allTextContents()
  expect(cards.map((text) => text.replace(/ [\d:]{8}/, ''))).toEqual([
    '时间2028-03-01距离7.5km地点河边天气A装备AB拉伸✅风景状态',
    '时间2028-03-01距离5km拉伸✅',
  ])
  await detail.locator('[data-day="2028-03-01"] img').waitFor()

  await detail.getByText('7.5km').tap()
  await tap(page, '编辑记录')
  await form.getByPlaceholder('请输入内容').fill('公园')
  await tap(form, '更新记录')
  await detail.getByText('公园').waitFor()
  await detail.getByText('5km', { exact: true }).tap()
  await page.getByRole('button', { name: '删除记录' }).waitFor()
  expect(await page.getByRole('button', { name: '编辑记录' }).count()).toBe(0)
  await tap(page, '删除记录')
  await tap(page, '确定')
  await expect.poll(contents).toEqual([full.with(1, { 地点: '公园' })])
})

test('cards are sorted by dragging, even within a category, and a refused order is undone', async () => {
  const { page, call, list } = await begin()
  const type = await call('updateTypeCommon', { name: '健康', category: '804' })
  for (const name of '甲乙丙丁戊') await call('updateThing', { name, type: '乙丁'.includes(name) ? type : 0 })
  await page.goto('/pages/markTimes/listMarkTimes')
  const shown = list.locator('.page-frame:not([inert])')
  const saved = async () => (await call('listThing', {})).map(({ name }: { name: string }) => name).join('')
  async function showTab(name: string) {
    await list.getByRole('tab', { name }).tap()
    await inPlace(shown)
  }
  async function drag(name: string, onto: string) {
    const [card, place] = [name, onto].map((name) => shown.locator('li', { hasText: name }))
    const [from, to] = [await middleOf(card!), await middleOf(place!)]
    const answered = Promise.race([page.waitForResponse(/thing\/appList/), page.waitForEvent('requestfailed')])
    await swipe(card!, { x: to.x - from.x, y: to.y - from.y, hold: 500, rest: 500 })
    await answered
  }
  await tap(list, '排序')
  await showTab('健康')
  await drag('丁', '乙')
  expect(await saved()).toBe('甲丁丙乙戊')

  await showTab('全部')
  await tap(list, '切换布局')
  await drag('甲', '丙')
  expect(await saved()).toBe('丁丙甲乙戊')

  await page.route(/appSort/, (route) => route.fulfill({ json: { code: 500, msg: '' } }))
  await drag('戊', '乙')
  await page.getByText('排序保存失败').waitFor()
  expect((await shown.locator('h2').allTextContents()).join('')).toBe('丁丙甲乙戊')
  await page.reload()
  await shown.getByText('记录', { exact: true }).first().waitFor()
})

test('trends of weeks and months can be saved as a picture, and an archived type disappears until it is restored', async () => {
  const { page, call, list, detail } = await begin()
  const thingId = await call('updateThing', { name: '理发' })
  for (const day of ['02-27', '02-29', '02-29', '03-01']) await call('updateThingRecord', { thingId, time: `2028-${day} 09:00:00` })
  await page.goto('/pages/markTimes/listMarkTimes')
  await tap(list, '数据统计')
  const trends = screen(page, 'markTimes/trendMarkTimes').locator('.page-frame:not([inert])')
  const shows = (text: RegExp) => expect.poll(() => trends.textContent(), { timeout: 20_000 }).toMatch(text)
  await shows(/3月第1周.*3次/)
  expect(await trends.locator('.dots .on').count()).toBe(2)
  await swipe(trends.getByText('3次'), { x: -280 })
  await shows(/3月理发.*1次/)
  await inPlace(trends)
  await tap(trends, '上一个')
  await shows(/2月理发.*3次/)
  const download = page.waitForEvent('download')
  await tap(page, '导出')
  await page.getByText('导出为图片').tap()
  expect(readFileSync(await (await download).path()).toString('latin1', 1, 4)).toBe('PNG')
  await page.goBack()

  await list.getByText('理发').tap()
  await tap(detail, '全部记录')
  await detail.getByText('4条').waitFor()
  await expect.poll(async () => (await detail.getByText('4条').boundingBox())!.y).toBeLessThan(450)
  await tap(detail, '事件设置')
  await tap(page, '归档事件')
  await list.getByText('暂无事件').waitFor()
  await tap(list, '归档')
  const archive = screen(page, 'markTimes/archiveMarkTimes')
  await longPress(archive.getByText('今天归档'))
  await page.getByText('查看详情').tap()
  await tap(detail, '事件设置')
  expect(await page.getByRole('dialog').getByRole('button').allTextContents()).toEqual([
    expect.stringContaining('删除事件'),
    expect.stringContaining('取消归档'),
    '取消',
  ])
  await tap(page, '取消归档')
  await archive.getByText('暂无归档').waitFor()
})

test('only a quick record that was stored is reported as done and sent to the widget', async () => {
  const { page, call, list } = await begin()
  const id = await call('updateThing', { name: '浇花', remark: 1 })
  await page.addInitScript('tessalyPlugins = { TimelineWidget: { syncMarkTimesData: (sent) => (window.sent = JSON.parse(sent.data)) } }')
  await page.goto('/pages/markTimes/listMarkTimes?platform=ios')
  await page.route(/thingRecord\/appUpdate/, (route) => route.fulfill({ json: { code: 500, msg: '' } }), { times: 1 })
  await tap(list, '记录')
  await page.getByText('保存失败').waitFor()
  const item = { id, name: '浇花', iconUrl: '/profile/icon/pushpin.svg', color: '#B8A9C9', preTime: '', type: 0 }
  expect(await page.evaluate('sent')).toEqual({ date: '2028-03-01', items: [item] })

  // A quicker tap would be the second half of a double tap.
  await page.waitForTimeout(300)
  await tap(list, '记录')
  await list.getByText('今天').waitFor()
  expect(await page.evaluate('sent.items[0].preTime')).toMatch(/^2028-03-01 10:/)
})

test('a quick record is stored for each tap, also while another one is under way, and a tap after a lost reply repeats the first', async () => {
  const { page, call, list } = await begin()
  const ids = [await call('updateThing', { name: '喝咖啡', remark: 1 }), await call('updateThing', { name: '喝茶', remark: 1 })]
  await tap(page, '记事件')
  const [coffee, tea] = [0, 1].map((place) => list.getByRole('button', { name: /记录/ }).nth(place)) as [Locator, Locator]
  await page.route(/thingRecord\/appUpdate/, (route) => route.fetch().then(() => route.abort()), UNTIL_TOLD)
  await coffee.tap()
  await page.getByText('保存失败').waitFor()
  await list.getByText('今天').waitFor()
  await page.clock.setSystemTime(+NOW + 5000)
  const net = await slowNetwork(page)
  net.set('updateThingRecord', { ms: 900 })
  const counts = async () => {
    await net.quiet()
    const records = await Promise.all(ids.map((thingId) => call('listThingRecord', { thingId })))
    return records.map(({ length }) => length)
  }
  // A locator would wait until nothing covers the second one.
  for (const { x, y } of [await middleOf(coffee), await middleOf(tea)]) {
    await page.touchscreen.tap(x, y)
    await page.waitForTimeout(400)
  }
  expect(await counts()).toEqual([1, 1])
  for (const thing of [coffee, tea]) await thing.tap()
  expect(await counts()).toEqual([2, 2])
})
