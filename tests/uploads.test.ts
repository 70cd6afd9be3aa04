/*
 * Uploads photos from several screens while the test holds, breaks or delays the requests, and
 * checks that no picture gets lost or out of order. Routes on the upload path decide what happens
 * to a request, and the page's clock can be moved on without real waiting. A response event comes
 * only from an upload that got an answer, so waiting for one skips the aborted tries. The meal
 * tests finally count the pictures in the stored records.
 */
import type { Page, Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { sql } from '../server/store'
import { screen, useJourney } from './journey'
import { pickFiles, png } from './picking'
import { button, shows, toasts } from './reading'
import { UNTIL_TOLD } from './slowNetwork'

const journey = useJourney()
const UPLOAD = '**/common/upload'
const photos = (count: number) => Array.from({ length: count }, (_, i) => png(undefined, `${i}.png`))

async function addMeal() {
  const { page, token } = await journey.signedIn()
  await page.clock.install()
  await page.goto('/pages/eat/addEat')
  const stored = async () =>
    (await journey.call('listMeals', {}, { token })).data.map(({ remark }: { remark: string }) => remark.split(',').length)
  return { page, stored }
}

/** Uploads wait here until the test lets them go on. */
async function holdUploads(page: Page) {
  const held: Route[] = []
  await page.route(UPLOAD, (route) => void held.push(route))
  // A held route leaves its request open. Releasing empties the list as well, so the next count
  // starts from zero and shows just the uploads that began afterwards.
  return { count: () => held.length, release: () => Promise.all(held.splice(0).map((route) => route.continue())) }
}

test('photos are uploaded two at a time, and none is given up because the others take long', async () => {
  const { page, stored } = await addMeal()
  const uploads = await holdUploads(page)
  await pickFiles(button(page, '添加图片'), photos(5))
  // Five photos make rounds of 2, 2 and 1. The last one is sent after 90 seconds of page time, so
  // a time limit that began with the selection would hit it before its turn.
  for (const atOnce of [2, 2, 1]) {
    await expect.poll(uploads.count).toBe(atOnce)
    await page.clock.runFor(45_000)
    expect(uploads.count()).toBe(atOnce)
    await uploads.release()
  }
  await page.locator('.over').first().waitFor({ state: 'detached' })
  await button(page, '保存记录').tap()
  await expect.poll(stored).toEqual([5])
})

test('after a lost connection a photo is sent again by itself, by a tap, and once there is a connection', async () => {
  const { page, stored } = await addMeal()
  await page.route(UPLOAD, (route) => route.abort(), { times: 1 })
  // The first try is aborted and has no response, so this resolves with the one that the app sends
  // by itself.
  const arrived = page.waitForResponse(UPLOAD)
  await pickFiles(button(page, '添加图片'))
  await arrived
  await page.route(UPLOAD, (route) => route.abort(), UNTIL_TOLD)
  await pickFiles(button(page, '添加图片'))
  await page.getByText('点击重试').tap()
  await page.locator('.over').waitFor({ state: 'detached' })
  // In a tunnel the phone may still believe that it has a connection.
  await page.route('/', (route) => route.abort())
  // The app looks for the server with a HEAD request. Once that has failed, too, the route is
  // removed, and moving the clock on lets the app look again and send the third photo without a
  // tap.
  const looked = page.waitForEvent('requestfailed', (request) => request.method() === 'HEAD')
  await page.route(UPLOAD, (route) => route.abort(), UNTIL_TOLD)
  await pickFiles(button(page, '添加图片'))
  await looked
  await page.unroute('/')
  await page.clock.runFor(20_000)
  await page.locator('.over').waitFor({ state: 'detached', timeout: 40_000 })
  await button(page, '保存记录').tap()
  await expect.poll(stored).toEqual([3])
})

test.each([
  ['account/addAccount', '选择图片', '重新上传图片'],
  ['recipe/addRecipe', '封面', '重试'],
])("a single picture on %s isn't left behind unasked, and is sent again by a tap, too", async (path, field, again) => {
  const { page } = await journey.signedIn()
  await page.route(UPLOAD, (route) => route.abort(), UNTIL_TOLD)
  await page.goto(`/pages/${path}`)
  // Leaving has to wait until the upload has been sent, or there would be nothing on its way to
  // ask about.
  await Promise.all([page.waitForRequest(UPLOAD), pickFiles(button(page, field))])
  await page.goBack()
  await page.getByText('还没有传完的图片会丢失').waitFor()
  await button(page, '继续编辑').tap()
  const arrived = page.waitForResponse(UPLOAD)
  await button(page, again).tap()
  expect(await (await arrived).json()).toMatchObject({ code: 200 })
})

test('no photo is lost by leaving or saving: not one on its way, and not one that is added during the save', async () => {
  const { page, stored } = await addMeal()
  const told = await toasts(page)
  const uploads = await holdUploads(page)
  await pickFiles(button(page, '添加图片'))
  await expect.poll(uploads.count).toBe(1)
  await button(page, '保存记录').tap()
  await told('图片正在上传，请稍候')
  await page.goBack()
  await page.getByText('还没有传完的图片会丢失').waitFor()
  await button(page, '继续编辑').tap()
  await uploads.release()
  await page.locator('.over').waitFor({ state: 'detached' })

  let arrive!: () => void
  const arrives = new Promise<void>((done) => (arrive = done))
  await page.route('**/meals/appUpdate', (route) => arrives.then(() => route.continue()))
  await button(page, '保存记录').tap()
  await page.getByText('保存中...').waitFor()
  let isOffered = false
  page.on('filechooser', () => (isOffered = true))
  // The save is still held back by its route here. A tap that opened the file picker would add a
  // photo which that save doesn't contain.
  await button(page, '添加图片').tap()
  arrive()
  await told('保存成功')
  expect(isOffered).toBe(false)
  expect(await stored()).toEqual([1])
})

test('a photo that arrives after the sign-in has ended leads to the sign-in screen', async () => {
  const { page } = await addMeal()
  // This would notice it, too.
  await page.route('**/appDay?*', (route) => route.abort())
  journey.house.store.run(sql`DELETE FROM "signIn"`)
  await pickFiles(button(page, '添加图片'))
  await screen(page, 'login/login').waitFor()
})

test('photos come into a diary entry in their order, even if one has to be sent again by a tap', async () => {
  const { page, token } = await journey.signedIn()
  await page.goto('/pages/diary/addDiaryFinal')
  const editor = screen(page, 'diary/addDiaryFinal')
  await editor.getByRole('textbox', { name: '正文' }).tap()
  await button(editor, '插入').tap()
  let sent = 0
  await page.route(UPLOAD, (route) => {
    // The first upload succeeds, and the next UNTIL_TOLD.times fail. The names count all tries, so
    // the expected 6.jpg and 7.jpg fit four failures, 2 to 5. The text typed meanwhile stays
    // between the first photo and the two that follow after the tap.
    const isBroken = ++sent > 1 && sent <= 1 + UNTIL_TOLD.times
    return isBroken ? route.abort() : route.fulfill({ json: { code: 200, fileName: `/profile/upload/${sent}.jpg` } })
  })
  await pickFiles(button(editor, '相册'), photos(3))
  await shows(editor, '图片上传失败2/3')
  await page.keyboard.type('写到')
  await button(editor, '重试').tap()
  await expect.poll(() => editor.locator('.rich img').count()).toBe(3)
  await button(editor, '完成').tap()
  const entries = async () => (await journey.call('listDiary', {}, { token })).data.map(({ content }: { content: string }) => content)
  await expect.poll(entries).toEqual([expect.stringMatching(/1\.jpg.*写到.*6\.jpg.*7\.jpg/)])
})
