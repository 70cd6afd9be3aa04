import type { Locator, Page } from 'playwright-core'
import { afterAll, expect, test } from 'vitest'
import { TEST_PHOTO, openTestVision } from '../server/outside/testVision'
import { screen, useJourney } from './journey'
import { pickFiles, png } from './picking'
import { button } from './reading'
import { doubleTap, swipe } from './touch'

const journey = useJourney()
const vision = await openTestVision()
afterAll(vision.close)

const shows = (within: Locator | Page, text: string) => within.getByText(text, { exact: true }).first().waitFor()
const stored = async (token: string) => (await journey.call('listMeals', {}, { token })).data

const choosePhotos = (opener: Locator, count = 1) =>
  pickFiles(
    opener,
    Array.from({ length: count }, (_, i) => png(TEST_PHOTO, `${i}.png`)),
  )

test('a first meal gets photos, a note and a place, and is edited and deleted', async () => {
  const { page, token } = await journey.signedIn({ permissions: ['geolocation'], geolocation: { latitude: 30.5, longitude: 114.25 } })
  await button(page, '记三餐').tap()
  const [list, editor, detail] = [screen(page, 'eat/listEat'), screen(page, 'eat/addEat'), screen(page, 'eat/eatDetail')]
  await button(list, '开始记录').tap()
  await editor.getByRole('radio', { name: '午餐' }).tap()
  await editor.getByPlaceholder('请输入餐厅名称').fill('老街面馆')
  await editor.getByPlaceholder('请输入热量').fill('很多')
  await button(editor, '保存记录').tap()
  await shows(page, '请输入正确的热量')
  await editor.getByPlaceholder('请输入热量').fill('680')
  await editor.getByRole('radio', { name: '4星' }).tap()
  await button(editor, '获取位置').tap()
  await expect.poll(() => page.locator('textarea').inputValue()).toBe('30.5000, 114.2500')
  await button(page, '使用此地址').tap()
  await editor.getByLabel('正文').tap()
  await page.keyboard.insertText('牛肉面 <多加香菜>')
  await choosePhotos(button(editor, '添加图片'), 5)
  await shows(editor, '5/9')
  await expect.poll(() => editor.getByText(/^\d+%$/).count()).toBe(0)

  await page.reload()
  await shows(editor, '牛肉面 <多加香菜>')
  await doubleTap(button(editor, '保存记录'))
  await shows(list, '共1条')
  await shows(list, '+2')
  expect(await list.getByLabel('今日饮食').innerText()).toMatch(/680 kcal\s+早餐\s+未记录\s+午餐\s+已记录/)
  const [meal] = await stored(token)
  expect(meal).toMatchObject({ type: 1, score: 4, address: '30.5000, 114.2500', content: '<p>牛肉面 &lt;多加香菜&gt;</p>', price: null })

  await list.getByText('点击查看详情').tap()
  await shows(detail, '5张')
  await button(detail, '编辑').tap()
  await button(editor, '移除图片').first().tap()
  await button(page, '确定').tap()
  await editor.getByPlaceholder('请输入金额').fill('26.5')
  await button(editor, '保存').tap()
  await shows(detail, '¥26.50')
  expect(await stored(token)).toEqual([
    { ...meal, price: 26.5, remark: meal.remark.replace(/^[^,]*,/, ''), updateTime: expect.any(String), revision: 2 },
  ])

  await button(detail, '删除').tap()
  await button(page.locator('#layers'), '删除').tap()
  await shows(list, '还没有饮食记录')
})

test('a search without results says so, instead of that there are no meals', async () => {
  const { page, token } = await journey.signedIn()
  await journey.call('updateMeals', { type: 1, time: '2026-03-14 12:00:00', content: '<p>牛肉面</p>' }, { token })
  await page.goto('/pages/eat/listEat')
  await page.getByPlaceholder('搜索三餐记录...').fill('披萨')
  await page.keyboard.press('Enter')
  await page.getByText('未找到相关饮食记录').waitFor()
})

test('recognition fills in the calories, or fails with a message and leaves the form as it is', async () => {
  const { page, token } = await journey.signedIn()
  await page.clock.install()
  await page.goto('/pages/eat/addEat')
  const editor = screen(page, 'eat/addEat')
  const [heat, recognise] = [editor.getByPlaceholder('请输入热量'), button(editor, '识别卡路里')]
  await heat.fill('100')
  await choosePhotos(recognise)
  await shows(page, '食物识别服务未配置')

  Object.assign(journey.house.settings, vision.settings)
  for (const [said, told] of [
    ['看不清', '食物识别服务返回的内容无法识别'],
    ['{"foods":[],"confidence":0.9}', '识别成功，但未找到热量数据'],
  ] as const) {
    vision.say(said)
    await recognise.tap()
    await shows(page, told)
  }
  await page.route('**/discern', (route) => route.abort(), { times: 1 })
  await recognise.tap()
  await shows(page, '识别失败，请检查网络')
  vision.next = undefined
  await recognise.tap()
  await expect.poll(() => vision.asked.length).toBe(3)
  await page.clock.fastForward(30_000)
  await shows(page, '识别超时，请重试')
  expect(await heat.inputValue()).toBe('100')

  vision.say('{"foods":[{"name":"米饭","calories":120},{"name":"青菜","portion":"一盘","calories":80.25}],"confidence":0.856}')
  await recognise.tap()
  await shows(page, '已识别约200.3 kcal')
  expect(await editor.getByLabel('识别结果').innerText()).toMatch(/共 2 种食物\s+200.25 kcal\s+米饭\s+份量未知[^]*识别可信度 86%/)
  await button(editor, '保存').tap()
  await expect.poll(() => stored(token)).toMatchObject([{ heat: 200.3, remark: expect.stringMatching(/^[^,]+\.png$/) }])
})

test("a photo that couldn't be uploaded is only left out after a question", async () => {
  const { page, token } = await journey.signedIn()
  await page.route('**/common/upload', (route) => route.fulfill({ json: { code: 200 } }))
  await page.goto('/pages/eat/addEat')
  await choosePhotos(button(page, '添加图片'))
  await shows(page, '点击重试')
  await button(page, '保存记录').tap()
  await shows(page, '有图片上传失败，是否继续保存？')
  expect(await stored(token)).toEqual([])
  await button(page, '确定').tap()
  await expect.poll(() => stored(token)).toMatchObject([{ type: 0, remark: '', content: '' }])
})

test('the list, the widget, the month and the week match across New Year', async () => {
  const { page, token } = await journey.signedIn()
  const photo = '/profile/icon/sun.svg'
  for (const meal of [
    ...Array.from({ length: 145 }, () => ({ time: '2025-11-01 08:00:00' })),
    { time: '2025-12-28 23:59:00', type: 3, heat: 50 },
    { time: '2025-12-31 12:00:00', type: 1, heat: 500, canteenName: '食堂' },
    { time: '2026-01-01 00:00:00', type: 1, heat: 0.1 },
    { time: '2026-01-01 12:00:00', type: 1, heat: 0.2, remark: photo, canteenName: '食堂' },
  ])
    await journey.call('updateMeals', meal, { token })
  await page.addInitScript(() => {
    const synced: unknown[] = []
    Object.assign(window, { synced, tessalyPlugins: { TimelineWidget: { syncEatData: (data: unknown) => synced.push(data) } } })
  })
  await page.clock.setFixedTime('2026-01-01T15:00:00+08:00')
  await page.goto('/pages/eat/listEat?platform=ios')
  const [list, month, week] = [screen(page, 'eat/listEat'), screen(page, 'eat/calendarRecord'), screen(page, 'eat/weekCalendarRecord')]
  await shows(list, '共149条')
  await shows(list.getByLabel('今日饮食'), '0.3 kcal')
  await list.getByRole('searchbox').fill('食堂')
  await page.keyboard.press('Enter')
  await shows(list, '共2条')
  expect(await list.getByLabel('今日饮食').count()).toBe(0)
  const synced = (await page.evaluate('synced')) as { data: string; token: string }[]
  expect(synced.map(({ data, token }) => ({ token, ...JSON.parse(data) }))).toMatchObject([
    { token, date: '2026-01-01', records: [{ heat: 0.2, remark: photo }, { heat: 0.1 }] },
  ])

  await button(list, '周视图').tap()
  await shows(week, '共 500.3 kcal')
  await shows(week, '12/29 - 1/4')
  await shows(week.locator('[data-day="2026-01-01"]'), '0.3kcal')
  expect(await week.locator('.figure-strip dd').allInnerTexts()).toEqual(['0', '3', '0', '0', '0'])
  expect(await button(week, '午餐照片').count()).toBe(0)
  await swipe(week.locator('.ring'), { x: 160 })
  await shows(week, '共 50 kcal')
  await shows(week, '2025年12月 · 周视图')
  await button(week, '回到本周').tap()
  await shows(week, '1月 · 周视图')
  await button(week, '返回').tap()

  await button(list, '饮食日历').tap()
  await shows(month, '2条记录')
  await shows(month, '0.3 kcal')
  await month.locator('.day[data-day="2026-01-01"] img').waitFor()
  await button(month, '上个月').tap()
  await button(month, '添加记录').tap()
  await shows(screen(page, 'eat/addEat'), '2025/12/01 周一 15:00')
  await button(screen(page, 'eat/addEat'), '保存').tap()
  await shows(month, '1条记录')
  await button(month, '今天').tap()
  await shows(month, '2条记录')
})
