/*
 * Drives the travel screens with taps and typed text, and compares what they show with what the
 * server has stored. Each test signs in through `journey`: the page acts as the user, and the
 * token lets the test ask the server directly. The first test is one long story whose steps build
 * on the trip left by the steps before, so its dates and sums have to be followed from the top.
 * Failures are put between page and server before the tap that sends the request. The other tests
 * create small trips of their own.
 */
import { readFileSync } from 'node:fs'
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { Entry, PackingRow } from '../model/books/travel/trip'
import { screen, useJourney } from './journey'
import { pickDay, pickFiles } from './picking'
import { button, sheet, shows } from './reading'
import { doubleTap, longPress } from './touch'
import { UNTIL_TOLD } from './slowNetwork'

const journey = useJourney()
const PICTURE = 'app/public/static/logo.png'

const confirm = (page: Page, name = '确定') => button(page.getByRole('alertdialog'), name).tap()

const addPictures = (card: Locator, count: number) => pickFiles(button(card, '添加图片'), Array<string>(count).fill(PICTURE))

/**
 * Lets the nth request to the path fail, counted from now on, however often the app sends it again. With `done`, the server has
 * carried it out before it fails. With `msg`, the server refuses it.
 */
async function failOnce(page: Page, path: string, { nth = 1, done = false, msg = '' } = {}) {
  // The route stays for the rest of the test with its own count. Playwright asks the newest
  // matching route first, so a second failOnce for the same path comes before the older one, which
  // is past its failures and lets requests through.
  let count = 0
  await page.route(
    ({ pathname }) => pathname.endsWith(path),
    async (route) => {
      // The first request that gets through again. With nth = 2 and a `msg` this is 3, so just the
      // second is refused. Without a `msg`, the app repeats a lost request, so UNTIL_TOLD.times of
      // them have to fail in a row before the user hears of it.
      const last = nth + (msg ? 1 : UNTIL_TOLD.times)
      if (++count < nth || count >= last) return route.fallback()
      // This really sends the request and drops the answer. The server has written, but the page
      // sees a lost connection, also for each repeated try that still has to fail.
      if (done) await route.fetch()
      await (msg ? route.fulfill({ json: { code: 500, msg } }) : route.abort())
    },
  )
}

/** Saves the picture of a trip. Returns how many times higher than wide it is. */
async function savedShape(preview: Locator) {
  const [download] = await Promise.all([preview.page().waitForEvent('download'), button(preview, '保存图片').tap()])
  const png = readFileSync(await download.path())
  // A PNG starts with an 8-byte signature and the IHDR chunk, which has the width at byte 16 and
  // the height at byte 20, both big-endian. A picture of 800 by 1200 gives 1.5.
  return png.readUInt32BE(20) / png.readUInt32BE(16)
}

test('a five-day trip is planned, moved, shortened and extended through failures, and nothing is lost', async () => {
  const { page, token } = await journey.signedIn()
  await page.clock.setSystemTime(new Date('2026-05-10T10:00:00+08:00'))
  await page.getByRole('button', { name: '记旅行' }).tap()
  const [list, editor] = [screen(page, 'travel/listTravel'), screen(page, 'travel/tripPlan')]
  const tab = (name: string) => editor.getByRole('tab', { name }).tap()
  const row = (within: Locator, name: string) => within.getByRole('button', { name })

  await button(list, '开启新旅程').tap()
  await editor.getByLabel('行程名称').fill('云南五日')
  await pickDay(row(editor, '开始时间'))
  await pickDay(row(editor, '结束时间'), 12, 14)
  for (const [label, text] of Object.entries({ 出发地: '上海', 目的地: '大理', 人数: '2' })) await editor.getByLabel(label).fill(text)
  await doubleTap(button(editor, '进入行程规划'))
  await shows(editor, '2026-05-10~2026-05-14（共5天）')
  const trips = (await journey.call('listTravel', {}, { token })).data
  expect(trips.length).toBe(1)
  // Puts the stored trip into one line, with days instead of dates: "10~14 10大理 14图" runs from the
  // 10th to the 14th and has two entries. An entry without a name shows its destination, and one
  // without either counts as a picture.
  async function stored() {
    const { travel, travelDetails } = (await journey.call('detailsTravel', { id: trips[0].id }, { token })).data
    const entries = travelDetails.map(({ day, name, endAddress }: Entry) => `${day.slice(8)}${name || endAddress || '图'}`)
    return [`${travel.startTime.slice(8)}~${travel.endTime.slice(8)}`, ...entries].join(' ')
  }

  // The note and the pictures of the trip are only saved with "完成". They are still there after everything was loaded again, and
  // after a reload.
  await editor.getByLabel('行程备注').fill('带外套')
  const pictures = (name: string) => editor.getByRole('region', { name })
  await failOnce(page, 'common/upload', { nth: 2, msg: '图片空间已用完' })
  await addPictures(pictures('行程图片'), 3)
  await page.getByText('1张图片上传失败：图片空间已用完').waitFor()
  await button(pictures('行程图片'), '第1张图片').tap()
  await page.getByText('1 / 1').waitFor()
  await page.goBack()
  await page.getByText('1 / 1').waitFor({ state: 'hidden' })
  await addPictures(pictures('Day5'), 1)
  await shows(pictures('Day5'), '当日小计：¥0')
  await page.reload()

  await tab('每日计划')
  async function add(day: number, type: string, fields: Record<string, string>, before?: (form: Locator) => Promise<void>) {
    await tab(`Day ${day}`)
    await button(editor, '添加安排').tap()
    await button(page.getByRole('dialog'), type).tap()
    const form = sheet(page, `添加${type}`)
    for (const [label, text] of Object.entries(fields)) await form.getByLabel(label).fill(text)
    await before?.(form)
    await button(form, '确认').tap()
    await form.waitFor({ state: 'detached' })
  }
  await add(1, '交通', { 出发地: '上海', 目的地: '大理', 基础价格: '100' }, async (form) => {
    await button(form, '添加附加项').tap()
    await form.getByLabel('附加项名称').fill('托运')
    await form.getByLabel('附加项价格').fill('20.1')
    // The server stores the entry although the page reports a failure, and add() then taps 确认 once
    // more. The plan below must still have a single 10大理.
    await failOnce(page, 'travelDetail/appUpdate', { done: true })
    await button(form, '确认').tap()
    await page.getByText('添加失败').waitFor()
  })
  await add(3, '景点', { 景点名称: '苍山', 基础价格: '70' })
  await add(3, '餐饮', { 餐饮名称: '米线', 基础价格: '15' })
  await add(4, '住宿', { 住宿名称: '小院', 基础价格: '300.2' }, async (form) => {
    await pickDay(row(form, '开始时间'))
    await shows(form, '结束时间2026-05-1408:00')
  })
  expect(await stored()).toBe('10~14 10大理 12苍山 12米线 13小院 14图')

  await tab('物品清单')
  await button(editor, '添加证件').tap()
  await editor.getByLabel('物品名称').fill('身份证')
  await editor.getByRole('checkbox').tap()
  await tab('总览')
  await shows(editor, '证件身份证✓总花费¥505.3')

  // Only the start changes. That needs two steps, and the second one fails.
  await button(editor, '修改').tap()
  const info = sheet(page, '编辑行程信息')
  // The start moves by two days and takes the entries along, so the picture of the 14th would land
  // on the 16th. The end is still the 14th, and is refused. The reload shows that the chosen start
  // survives in the open sheet.
  await pickDay(row(info, '开始时间'), 12)
  await page.reload()
  await button(info, '确认修改').tap()
  await page.getByText('行程已安排到5月16日，结束时间不能更早').waitFor()
  await pickDay(row(info, '结束时间'), 16)
  await failOnce(page, 'travel/appUpdate')
  await button(info, '确认修改').tap()
  await confirm(page)
  await page.getByText('网络请求失败').waitFor()
  // The second try must not move the entries again: the 10th becomes the 12th, not the 14th.
  await button(info, '确认修改').tap()
  await page.getByText('修改成功').waitFor()
  expect(await stored()).toBe('12~16 12大理 14苍山 14米线 15小院 16图')

  // The middle day is deleted completely or not at all.
  await tab('每日计划')
  await tab('Day 3')
  async function drop(told: string) {
    await button(editor, '删除当天').tap()
    await confirm(page)
    await page.getByText(told).waitFor()
    return stored()
  }
  await failOnce(page, 'travel/appUpdate')
  expect(await drop('网络请求失败')).toBe('12~16 12大理 14苍山 14米线 15小院 16图')
  // Day 3 is 14 May. Both its entries go, the later ones move up (15 to 14, 16 to 15), and the
  // trip ends a day earlier.
  expect(await drop('更新成功')).toBe('12~15 12大理 14小院 15图')
  // If the plan can't be read after a write, the old one isn't shown.
  await button(editor, '新增一天').tap({ trial: true })
  await failOnce(page, 'travel/appDetail')
  await button(editor, '新增一天').tap()
  await button(editor, '重新加载').tap()
  await shows(editor, '共5天')

  await longPress(editor.getByText('小院'))
  await button(page, '编辑').tap()
  const lodging = sheet(page, '编辑住宿')
  // The end is chosen first here, and the start picked after it must leave it alone. In the new
  // form above, the end followed the start.
  await pickDay(row(lodging, '结束时间'), 16)
  await pickDay(row(lodging, '开始时间'))
  await shows(lodging, '结束时间2026-05-1608:00')
  await lodging.getByLabel('基础价格').fill('310.2')
  await button(page, '确认').tap()
  await shows(editor, '基础价：¥310.2')

  // The entry that only stores pictures is deleted with the last one.
  await tab('总览')
  // Day 4 is now 15 May, with the picture entry. The total is 505.3 - 70 - 15 for the deleted day
  // + 10 for the dearer lodging = 430.3.
  await button(pictures('Day4'), '移除图片').tap()
  await confirm(page)
  await shows(pictures('Day4'), '未安排行程')
  await shows(editor, '总花费¥430.3')
  // Only the start changes, and the trip still ends on the day that the sheet shows.
  await button(editor, '修改').tap()
  await pickDay(row(info, '开始时间'), 11)
  await button(info, '确认修改').tap()
  await confirm(page)
  await info.waitFor({ state: 'detached' })
  // Six pictures are the limit. Two of the first three were stored, so four of these five fit.
  await addPictures(pictures('行程图片'), 5)
  await shows(page.getByRole('alertdialog'), '这里还能放4张，选中的最后1张没有添加')
  await confirm(page, '知道了')
  await button(pictures('行程图片'), '第6张图片').waitFor()
  await button(editor, '完成').tap()
  await shows(list, '5月11日出发预算¥430.3')
  expect(await stored()).toBe('11~16 11大理 13小院')
  const [trip] = (await journey.call('listTravel', {}, { token })).data
  expect([trip.remark, trip.images.split(',').length]).toEqual(['带外套', 6])

  await button(list, '预览').tap()
  const preview = screen(page, 'travel/tripPreview')
  await shows(preview, '高铁：上海→大理总价：¥120.1（基础：¥100+托运：¥20.1）')
  const saved = await savedShape(preview)
  const { width, height } = (await preview.locator('#render-sub').boundingBox())!
  // The picture is 32 pixels larger than the element in both directions. Pixel density cancels out
  // in a ratio. The precision of 1 allows a difference below 0.05.
  expect(saved).toBeCloseTo((height + 32) / (width + 32), 1)
  await page.goBack()

  const ask = journey.asking(token)
  // This trip starts in 2025 and ends in 2026. It has to count for 2025, or the statistics would
  // have one year instead of two.
  const travelId = await ask('updateTravel', { name: '去年', startTime: '2025-12-31', endTime: '2026-01-01' })
  const times = { day: '2026-01-01', startTime: '2026-01-01 09:00:00', endTime: '2026-01-01 10:00:00' }
  // With the 430.3 of the first trip this makes 12430.3, shown as ¥1.2w. Half of it is the ¥6215.
  await ask('updateTravelDetail', { travelId, type: 2, name: '雪山', price: 12000, ...times })
  await button(list, '旅行统计').tap()
  for (const text of ['¥1.2w', '¥6215', '2025年', '共2个年度数据']) await shows(screen(page, 'travel/tripCount'), text)
  await page.goBack()

  await list.getByRole('searchbox').fill('大理')
  await shows(list, '全部行程1个')
  await longPress(list.getByText('云南五日'))
  await page.getByRole('button', { name: '删除行程' }).tap()
  await confirm(page, '删除')
  await list.getByText('没有找到相关行程').waitFor()
}, 180_000)

test('the picture of a very long trip has several columns', async () => {
  const { page, token } = await journey.signedIn()
  const id = (await journey.call('updateTravel', { name: '环球', startTime: '2026-03-01', endTime: '2026-06-10' }, { token })).data
  await page.goto(`/pages/travel/tripPreview?id=${id}`)
  const preview = screen(page, 'travel/tripPreview')
  const saved = await savedShape(preview)
  const { width, height } = (await preview.locator('#render-sub').boundingBox())!
  // Two columns halve the height and double the width, so the shape is divided by 4: an element 20
  // times as high as wide gives 5.
  expect(saved).toBeCloseTo(height / width / 4, 0)
  expect(await preview.locator('#render-sub').count()).toBe(1)
})

test('a picture that is saved before the photos have arrived contains the whole trip', async () => {
  const { page, token } = await journey.signedIn()
  const ask = journey.asking(token)
  const travelId = await ask('updateTravel', { name: '周末', startTime: '2026-05-09', endTime: '2026-05-09' })
  const times = { day: '2026-05-09', startTime: '2026-05-09 09:00:00', endTime: '2026-05-09 10:00:00' }
  await ask('updateTravelDetail', { travelId, type: 2, name: '外滩', images: '/static/logo.png', ...times })
  await page.route('**/static/logo.png', (route) => page.waitForTimeout(1000).then(() => route.continue()))
  await page.goto(`/pages/travel/tripPreview?id=${travelId}`)
  const preview = screen(page, 'travel/tripPreview')
  const saved = await savedShape(preview)
  const { width, height } = (await preview.locator('#render-sub').boundingBox())!
  expect(saved).toBeCloseTo((height + 32) / (width + 32), 1)
})

test('the second half of a double tap does nothing, even if it comes after the reply', async () => {
  const { page, token } = await journey.signedIn()
  const id = (await journey.call('updateTravel', { name: '周末', startTime: '2026-05-09', endTime: '2026-05-10' }, { token })).data
  await page.clock.install({ time: '2026-05-01T10:00:00+08:00' })
  await page.goto(`/pages/travel/tripPlan?type=edit&id=${id}`)
  const editor = screen(page, 'travel/tripPlan')
  await editor.getByRole('tab', { name: '每日计划' }).tap()
  // The page's time stands still from here on. However late the second tap really comes, for the
  // app no time has passed.
  await page.clock.pauseAt('2026-05-01T11:00:00+08:00')
  async function twice(target: Locator) {
    // Once the plan has been read again, the first tap's request is over and can't be what holds
    // back the second tap.
    await Promise.all([page.waitForResponse('**/travel/appDetail**'), target.tap()])
    await target.tap()
  }
  await twice(button(editor, '新增一天'))
  await editor.getByRole('tab', { name: '物品清单' }).tap()
  await twice(button(editor, '添加证件'))
  await twice(editor.getByRole('checkbox'))
  await page.clock.resume()
  await button(editor, '完成').tap()
  await page.getByText('保存成功').waitFor()
  const stored = (await journey.call('detailsTravel', { id }, { token })).data
  // One day more and not two, one item, and status 1, since a checkbox that took both taps would
  // be off again.
  expect(stored).toMatchObject({ travel: { endTime: '2026-05-11' }, travelItems: [{ status: 1 }] })
})

test('an item of the packing list that was named without a connection has its name when the trip is opened again', async () => {
  const { page, token } = await journey.signedIn()
  const ask = journey.asking(token)
  const travelId = await ask('updateTravel', { name: '周末', startTime: '2026-05-09', endTime: '2026-05-10' })
  await ask('updateTravelItem', { travelId, type: 1, name: '' })
  const storedNames = async () => (await ask('detailsTravel', { id: travelId })).travelItems.map(({ name }: PackingRow) => name)
  await page.getByRole('button', { name: '记旅行' }).tap()
  const [list, editor] = [screen(page, 'travel/listTravel'), screen(page, 'travel/tripPlan')]
  const name = editor.getByLabel('物品名称')

  await list.getByText('周末').tap()
  await editor.getByRole('tab', { name: '物品清单' }).tap()
  await name.fill('护照')
  await page.context().setOffline(true)
  await button(editor, '返回').tap()
  await editor.waitFor({ state: 'detached' })
  // Until then the app would ask again by itself.
  await page.waitForTimeout(1000)
  await page.context().setOffline(false)

  await list.getByText('周末').tap()
  await expect.poll(() => name.inputValue()).toBe('护照')
  expect(await storedNames()).toEqual([''])
  await button(editor, '返回').tap()
  await expect.poll(storedNames).toEqual(['护照'])
  await list.getByText('周末').tap()
  await shows(editor, '证件护照')
})

test('a half-typed plan of a new trip is open again after a reload, and later offered for this trip and not for the next new one', async () => {
  const { page: first } = await journey.signedIn()
  // dropApp replaces the page. The locators below are functions because one made earlier would
  // still belong to the closed page.
  let page = first
  const editor = () => screen(page, 'travel/tripPlan')
  const name = () => sheet(page, '添加景点').getByLabel('景点名称')
  /** The phone has dropped the app, and with it everything that belonged to the visit. */
  async function dropApp() {
    // A new page of the same context shares local storage with the old one, but not its session
    // storage.
    const next = await page.context().newPage()
    await page.close()
    page = next
  }
  async function createTrip() {
    await page.goto('/pages/travel/tripPlan')
    await editor().getByLabel('行程名称').fill('周末')
    await pickDay(editor().getByRole('button', { name: /^开始时间/ }))
    await pickDay(editor().getByRole('button', { name: /^结束时间/ }))
    for (const [label, text] of Object.entries({ 出发地: '北京', 目的地: '上海', 人数: '2' })) await editor().getByLabel(label).fill(text)
    await button(page, '进入行程规划').tap()
  }
  async function addSight() {
    await editor().getByRole('tab', { name: '每日计划' }).tap()
    await button(page, '添加安排').tap()
    await button(page, '景点').tap()
  }

  await createTrip()
  await addSight()
  await name().fill('外滩')
  await page.reload()
  await expect.poll(() => name().inputValue()).toBe('外滩')
  const address = page.url()
  await dropApp()

  await createTrip()
  await addSight()
  // A draft would have been found by then.
  await page.waitForTimeout(500)
  expect(await name().inputValue()).toBe('')
  expect(await button(page, '恢复').count()).toBe(0)

  await page.goto(address)
  await addSight()
  await button(page, '恢复').tap()
  await expect.poll(() => name().inputValue()).toBe('外滩')
})
