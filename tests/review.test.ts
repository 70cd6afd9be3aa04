import { readFileSync } from 'node:fs'
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { BillDayGroup } from '../model/books/bill/bill'
import type { DayHabit } from '../model/books/habit'
import type { Step, Target } from '../model/books/target'
import { daysIn, periodOf } from '../model/day'
import { addUp } from '../model/money'
import type { OperationName } from '../model/operations'
import { fillDemo } from '../server/demo'
import { screen, useJourney } from './journey'
import { button, shows } from './reading'
import { swipe } from './touch'

const NOW = new Date('2026-01-02T21:00:00+08:00')
let now = NOW
const journey = useJourney({ clock: () => now })

const textOf = async (part: Locator) => (await part.innerText()).replace(/\s+/g, '')
const openTab = (page: Page, name = '复盘') => button(page.getByRole('navigation'), name).tap()
const dotsOf = (card: Locator) =>
  card.locator('.dot').evaluateAll((dots) => dots.map((dot) => dot.classList[1]! + dot.textContent).join(' '))

async function signedIn() {
  const { page, token, id } = await journey.signedIn()
  // The clock must run. If it is stopped, Vue only passes a touch to its first handler, and the pages wouldn't follow a swipe.
  await page.clock.setSystemTime(NOW)
  const shown = screen(page, 'nav/replay').locator('.page-frame:not([inert])')
  async function call(name: OperationName, data: object = {}) {
    const reply = await journey.call(name, data, { token })
    expect([name, reply.code], reply.msg).toEqual([name, 200])
    return reply.data
  }
  return { page, id, call, shown, card: (name: string) => shown.getByRole('region', { name }) }
}

/** Creates a few records in every book, in and around the week from 29 December to 4 January. */
async function withRecords() {
  const phone = await signedIn()
  const { call } = phone
  now = new Date('2025-12-01T08:00:00+08:00')
  const habit = await call('updateHabit', { name: '喝水', repeatNum: 2, repeatTime: '1,2,3,4,5' })
  now = NOW
  for (const time of ['2025-12-28', '2025-12-29', '2025-12-29', '2025-12-31', '2026-01-01', '2026-01-01', '2026-01-02'])
    await call('updateHabitLog', { viewItemId: habit, time })
  for (const [remark, selectedEmoji] of [
    ['2025-12-28', 403],
    ['2025-12-31', 403],
    ['2026-01-01', 403],
    ['2026-01-01', 404],
  ])
    await call('updateMood', { remark, selectedEmoji })
  const target = await call('updateTarget', { name: '跑步', num: 3, step: 0.1, startTime: '2025-12-01', endTime: '2026-02-01' })
  for (const step of [0.1, 0.2]) await call('updateTargetLog', { viewItemId: target, time: '2026-01-01', status: 1, step })
  await call('updateTarget', { name: '去年的', num: 3, step: 1, startTime: '2025-12-01', endTime: '2025-12-28' })
  const daily = await call('updateMatter', { title: '背单词', typeId: 2, startTime: '2025-12-31 ', matterRepeat: { type: 1 } })
  await call('updateDayView', { type: 'matter', viewItemId: daily, time: '2025-12-31', status: 1 })
  await call('updateMatter', { title: '交房租', typeId: 1, startTime: '2026-01-01 ', matterRepeat: { type: 0 }, isComplete: 1 })
  const thingId = await call('updateThing', { name: '咖啡' })
  for (const time of ['2025-12-28 23:59:59', '2025-12-31 23:59:59', '2026-01-01 00:00:00', '2026-01-01 15:00:00'])
    await call('updateThingRecord', { thingId, time })
  const other = await call('updateHeight', { name: '妈妈' })
  await call('updateWeight', { personId: other, time: '2026-01-01', weight: 50 })
  const personId = await call('updateHeight', { name: '我', remark: 1, checked: 1 })
  await call('updateWeight', { personId, time: '2025-12-30', weight: 122 })
  await call('updateWeight', { personId, time: '2026-01-02', weight: 120, weight1: 121 })
  for (const [time, type, amount] of [
    ['2025-12-28', 0, 7],
    ['2025-12-31', 0, 120.3],
    ['2026-01-01', 0, 0.2],
    ['2026-01-02', 1, 100],
  ])
    await call('updateBill', { time, type, amount })
  await openTab(phone.page)
  return phone
}

test('a week across New Year and its month match figures that were calculated by hand', async () => {
  const { page, call, shown, card } = await withRecords()
  await shows(shown, '1月第1周2025年12月29日-2026年1月4日')
  await shows(card('目标进度'), '1个跑步0.3/310%')
  await shows(card('事项完成'), '背单词1/5交房租')
  await card('事项完成').getByRole('img', { name: '已完成' }).waitFor()
  await shows(card('记事件'), '咖啡2天/3次')
  expect(await dotsOf(card('记事件'))).toBe('undone undone done done undone undone undone')
  await expect.poll(() => dotsOf(card('习惯打卡'))).toBe('done2 undone part1 done2 part1 skip skip')
  await shows(card('体重记录'), '单位：kg早上最高61最低60平均60.5晚上最高60.5最低60.5平均60.5')
  await shows(card('收支记录'), '收入100.00支出120.50结余-20.50')
  const faces = () =>
    card('心情记录').evaluate((card) => [...card.querySelectorAll('.week > div')].map((day) => +!!day.querySelector('img')))
  await expect.poll(faces).toEqual([0, 0, 1, 1, 0, 0, 0])

  await swipe(card('心情记录').locator('.week > div').last(), { x: -300 })
  await shows(card('心情统计'), '共2条')
  await shows(card('习惯打卡'), '喝水3次')
  await shows(card('事项完成'), '背单词0/31')
  await shows(card('记事件'), '咖啡1天/2次')
  await shows(card('体重记录'), '早上最高60最低60平均60.0')
  await shows(card('收支记录'), '收入100.00支出0.20结余99.80')

  // Both pages move together, and stay where they are while another tab is open.
  await button(shown, '上一个').tap()
  await shows(card('收支记录'), '支出127.30')
  await shows(card('目标进度'), '去年的')
  await page.getByRole('tab', { name: '周复盘' }).tap()
  await shows(shown, '12月第1周')
  await shows(card('收支记录'), '暂无数据')
  await openTab(page, '应用')
  const books: { id: number; name: string }[] = await call('listFeatureNew')
  await call('updateUserFeature', { featureId: books.find(({ name }) => name === '记账')!.id, status: 1 })
  await openTab(page)
  await card('收支记录').waitFor({ state: 'detached' })
  await shows(shown, '12月第1周')
})

test('if the tabs stay open overnight on today, they show the new day and month', async () => {
  const { page, shown } = await signedIn()
  await openTab(page)
  await page.getByRole('tab', { name: '月复盘' }).tap()
  await shows(shown, '2026年1月1日-1月31日')
  await openTab(page, '事项')
  await page.clock.setSystemTime(new Date('2026-02-01T07:00:00+08:00'))
  await openTab(page)
  await shows(shown, '2026年2月1日-2月28日')
  await openTab(page, '事项')
  await shows(screen(page, 'nav/matter'), '2026/02')
})

test.each([1, 2] as const)('the summaries of period type %d match the lists of the books, day by day', async (queryType) => {
  const { id, token } = journey.account()
  await fillDemo(journey.house, id)
  const call = journey.asking(token)
  const asked = { queryType, reviewTime: '2025-12-30' }
  const days = daysIn(periodOf(queryType, asked.reviewTime))
  const eachDay = <T>(read: (day: string) => Promise<T>) => Promise.all(days.map(read))

  const listed: DayHabit[][] = await eachDay((searchValue) => call('listHabit', { searchValue }))
  // What was done before a habit was archived stays here, but the list of the day leaves it out.
  const archived = Object.values<{ id: number }[]>(await call('countByTypeHabit', { status: 1 })).flat()
  const habits = (await call('listHabitWeekAndMonthList', asked)).filter(
    (habit: { id: number }) => !archived.some(({ id }) => id === habit.id),
  )
  expect(habits.length).toBeGreaterThan(3)
  for (const habit of habits)
    expect(habit.habitLogs.map(({ status, dayNum }: Record<string, number>) => (status === 2 ? undefined : dayNum))).toEqual(
      listed.map((day) => day.find(({ id }) => id === habit.id)?.habitLogs.length),
    )

  const things = await call('countThing', { queryType, queryTime: asked.reviewTime, status: 0 })
  expect(things.length).toBeGreaterThan(1)
  for (const { id: thingId, thingRecords } of things)
    expect(thingRecords).toEqual(
      await eachDay(async (day) => (await call('listThingRecord', { thingId, startTime: day, endTime: day })).length || null),
    )

  const targets = await call('listTargetMonthList', { ...asked, queryMonth: queryType })
  expect(targets.length).toBeGreaterThan(1)
  expect([...(await call('listTarget', { status: 0 })), ...(await call('listTarget', { status: 1 }))]).toEqual(
    expect.arrayContaining(targets.map((target: Target) => ({ ...target, progress: expect.any(Number) }))),
  )
  for (const { id: viewItemId, progress } of targets) {
    const steps: Step[] = await call('listTargetLog', { viewItemId })
    expect(progress).toBe(steps.find(({ time }) => time <= days.at(-1)!)?.result ?? 0)
  }

  const weighed: { time: string }[] = await call('listWeight', { unit: 'kg' })
  expect(weighed.filter(({ time }) => days.includes(time))).toMatchObject(await call('listWeightList', { ...asked, unit: 'kg' }))

  const bookIds = new Set<number>([0, ...(await call('listBillBook')).map(({ id }: { id: number }) => id)])
  const billed = await eachDay(
    async (time) => (await Promise.all([...bookIds].map((bookId) => call('listBill', { bookId, time })))).flat() as BillDayGroup[],
  )
  const { disburseList, receivedList } = await call('listBillCountForReview', asked)
  expect(Object.values(disburseList)).toEqual(billed.map((groups) => addUp(groups.map(({ sendAmount }) => sendAmount))))
  expect(Object.values(receivedList)).toEqual(billed.map((groups) => addUp(groups.map(({ receivedAmount }) => receivedAmount))))
})

test("if a section can't be loaded, the others are still shown, and never with the figures of another period", async () => {
  const { page, shown, card } = await withRecords()
  await shows(card('收支记录'), '支出120.50')
  await page.route('**/bill/appCountForReview', (route) => route.abort(), { times: 1 })
  await button(shown, '上一个').tap()
  await shows(card('收支记录'), '加载失败')
  await shows(card('记事件'), '1天/1次')
  await button(card('收支记录'), '重新加载').tap()
  await shows(card('收支记录'), '支出7.00')

  const held = new Promise<() => Promise<void>>(
    (done) => void page.route('**/thing/appCount', (route) => done(() => route.continue()), { times: 1 }),
  )
  await button(shown, '上一个').tap()
  const release = await held
  expect(await button(page, '保存为图片').isDisabled()).toBe(true)
  await button(shown, '下一个').tap()
  await shown.locator('[aria-label="记事件"][aria-busy="false"]').waitFor()
  const late = page.waitForEvent('requestfinished', (request) => request.postData()?.includes('"queryTime":"2025-12-19"') ?? false)
  await release()
  await late
  await button(page, '保存为图片').tap({ trial: true })
  expect(await textOf(card('记事件'))).toContain('1天/1次')
})

test("a new user sees one friendly card, but without a connection the app doesn't say that there are no records", async () => {
  const { page, shown } = await signedIn()
  await openTab(page)
  await shows(shown, '这一周还没有记录')
  expect(await shown.getByRole('region').count()).toBe(0)
  await page.context().setOffline(true)
  await button(shown, '下一个').tap()
  await shows(shown, '加载失败')
  await page.context().setOffline(false)
  await shows(shown, '这一周还没有记录')
})

async function saved(page: Page, opener: Locator) {
  const [download] = await Promise.all([page.waitForEvent('download'), opener.tap()])
  const file = readFileSync(await download.path())
  return { name: download.suggestedFilename(), file, width: file.readUInt32BE(16), height: file.readUInt32BE(20) }
}

test('the picture contains the whole review, including the lines of its charts', async () => {
  const { page } = await withRecords()
  const { name, file, width, height } = await saved(page, button(page, '保存为图片'))
  await page.getByText('已保存到相册').waitFor()
  expect([name, width, height > 3 * 844]).toEqual([expect.stringMatching(/^review_\d{13}\.png$/), 1170, true])
  // Only the line of the income and its dot in the legend have this colour.
  const dots = await page.evaluate(async (bytes) => {
    const picture = await createImageBitmap(new Blob([Uint8Array.from(atob(bytes), (char) => char.charCodeAt(0))]))
    const drawing = new OffscreenCanvas(picture.width, picture.height).getContext('2d')!
    drawing.drawImage(picture, 0, 0)
    return new Uint32Array(drawing.getImageData(0, 0, picture.width, picture.height).data.buffer).filter((dot) => dot === 0xffa5c9a5).length
  }, file.toString('base64'))
  expect(dots).toBeGreaterThan(2000)
})

test('the poster is saved, and passed to WeChat as a picture', async () => {
  const { page } = await signedIn()
  await page.addInitScript(() => {
    window.tessalyPlugins = {
      Share: {
        share({ provider, scene, imageUrl }, done) {
          document.body.dataset.shared = `${provider} ${scene} ${imageUrl.slice(0, 14)}`
          done(true)
        },
      },
    }
  })
  await page.goto('/my-components/canvasToImage/canvasToImage')
  expect((await saved(page, button(page, '保存海报'))).width).toBe(1170)
  await button(page, '分享').tap()
  expect((await saved(page, button(page, '保存'))).name).toMatch(/^pagePic\d+\.png$/)
  await button(page, '微信').tap()
  await expect
    .poll(() => page.locator('body').getAttribute('data-shared'), { timeout: 20_000 })
    .toBe('weixin WXSceneSession data:image/png')
  const preview = page.getByRole('img', { name: '分享的图片' })
  await preview.waitFor()
  await button(page, '关闭').tap()
  await preview.waitFor({ state: 'detached' })
})
