import { join } from 'node:path'
import sharp, { type Sharp } from 'sharp'
import { expect, test } from 'vitest'
import { smallCopy } from '../server/smallCopies'
import { sql } from '../server/store'
import { keepBytes } from '../server/testHouse'
import { screen, useJourney } from './journey'
import { pickFiles } from './picking'
import { button } from './reading'
import { middleOf } from './touch'

const journey = useJourney()

const plain = (width: number, height: number) => sharp({ create: { width, height, channels: 4, background: '#6a8' } })
/** A photo that lies on its side, with the place where it was taken. */
const camera = (photo: Sharp) =>
  photo
    .jpeg()
    .withExif({ IFD3: { GPSLatitude: '30/1 30/1 0/1' } })
    .withMetadata({ orientation: 6 })
const file = async (name: string, picture: Pick<Sharp, 'toBuffer'>) => ({
  name,
  mimeType: `image/${name.split('.')[1]}`,
  buffer: await picture.toBuffer(),
})
const HEIC = { name: 'new.heic', mimeType: 'image/heic', buffer: Buffer.from('\0\0\0\x18ftypheic\0\0\0\0mif1heic', 'latin1') }

/** What an account's pictures have become on the server, in the order of their width. */
async function arrived(account: number) {
  const rows = journey.house.store.all<{ path: string }>(sql`SELECT "path" FROM "upload" WHERE "userId" = ${account}`)
  const pictures = await Promise.all(rows.map(({ path }) => sharp(join(journey.house.settings.dataDir, path)).metadata()))
  return pictures
    .map(({ format, width, height, orientation = 1, exif }) => `${format} ${width}x${height}${orientation > 1 || exif ? ' as taken' : ''}`)
    .sort((a, b) => parseInt(a.slice(4)) - parseInt(b.slice(4)))
}

test("a form's pictures arrive upright, readable, and without their place", async () => {
  const { page, id } = await journey.signedIn()
  await page.goto('/pages/eat/addEat')
  const editor = screen(page, 'eat/addEat')
  await pickFiles(button(editor, '添加图片'), [
    await file('sticker.webp', plain(300, 200).webp()),
    await file('small.jpg', camera(plain(800, 600))),
    await file('chat.png', plain(1080, 11_000).png()),
    await file('photo.jpg', camera(plain(4000, 3000))),
    await file('panorama.jpg', plain(9000, 2400).jpeg()),
    HEIC,
  ])
  await page.getByText('1张图片没有添加：这台设备读不了这种图片，请换成JPG或PNG').waitFor()
  await button(page, '知道了').tap()
  await expect
    .poll(() => arrived(id), { timeout: 20_000 })
    .toEqual(['png 300x200', 'jpeg 600x800', 'png 1080x11000', 'jpeg 1536x2048', 'jpeg 5760x1536'])
})

test('a phone that sleeps while it draws a photo sends no original with its place, and nothing is saved without the photo', async () => {
  const { page, id, token } = await journey.signedIn()
  await page.clock.install()
  await page.goto('/pages/eat/addEat')
  const save = await middleOf(button(page, '保存'))
  await page.evaluate(() => {
    const { toBlob } = HTMLCanvasElement.prototype
    HTMLCanvasElement.prototype.toBlob = function (...options) {
      addEventListener('awake', () => toBlob.apply(this, options), { once: true })
      document.title = 'asleep'
    }
  })
  const photo = await file('photo.jpg', camera(plain(4000, 3000)))
  photo.buffer = Buffer.concat([photo.buffer, Buffer.alloc(2_000_000)])
  await pickFiles(button(screen(page, 'eat/addEat'), '添加图片'), photo)
  await expect.poll(() => page.title()).toBe('asleep')
  await page.touchscreen.tap(save.x, save.y)
  await page.clock.fastForward(60_000)
  await page.evaluate(() => dispatchEvent(new Event('awake')))
  await expect.poll(() => arrived(id)).toEqual(['jpeg 1536x2048'])
  expect((await journey.call('listMeals', {}, { token })).data).toEqual([])
})

test('a memo keeps all pixels that the server takes', async () => {
  const { page, id } = await journey.signedIn()
  await page.goto('/pages/memo/addMemo?id=0')
  const editor = screen(page, 'memo/addMemo')
  await editor.getByRole('textbox', { name: '正文' }).tap()
  await button(editor, '插入').tap()
  await pickFiles(button(editor, '相册'), [
    await file('large.jpg', plain(4000, 3000).jpeg()),
    await file('largest.jpg', plain(8200, 6200).jpeg()),
    HEIC,
  ])
  await page.getByText('1张图片处理失败：这台设备读不了这种图片').waitFor()
  expect(await arrived(id)).toEqual(['jpeg 4000x3000', 'jpeg 8131x6148'])
})

test('a part that is cut out of a photo keeps its pixels', async () => {
  const { page, id } = await journey.signedIn()
  await page.goto('/pages/media/addMedia')
  await pickFiles(button(screen(page, 'media/addMedia'), '选择图片'), await file('photo.jpg', plain(4000, 3000).jpeg()))
  await page.locator('.cropper-crop-box').waitFor()
  await button(page, '完成').tap()
  await expect.poll(() => arrived(id)).toEqual(['jpeg 682x1024'])
})

test('without a connection, a photo opens as the list shows it, and its original follows', async () => {
  const { page, token, id } = await journey.signedIn()
  const call = journey.asking(token)
  const eventId = await call('updateEvent', { eventName: '旅行', time: '2026-05-01' })
  const imgs = await keepBytes(journey, id, await plain(2000, 1500).jpeg().toBuffer())
  await call('updateEventRecord', { eventId, time: '2026-05-01', imgs })
  await expect.poll(() => smallCopy(journey.house, imgs, id, 1200)).toBeTruthy()
  const original = `**${imgs}`
  await page.route(original, (route) => route.abort())

  await page.goto(`/pages/countdownDay/countdownRecord?eventId=${eventId}`)
  const font = () => page.evaluate(() => getComputedStyle(document.body).fontFamily)
  const before = await font()
  await button(screen(page, 'countdownDay/countdownRecord'), '第1张图片').tap()
  const width = () => page.locator('.van-image-preview .van-image img').evaluate((photo: HTMLImageElement) => photo.naturalWidth)
  await expect.poll(width).toBe(1600)
  await page.unroute(original)
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await expect.poll(width).toBe(2000)
  expect(await font()).toBe(before)
})

test.each(['diary/listDiaryHis', 'media/listMedia'])('photos that got lost on their way to %s follow by themselves', async (path) => {
  const { page, token, id } = await journey.signedIn()
  const call = journey.asking(token)
  const photo = await keepBytes(journey, id, await plain(400, 600).jpeg().toBuffer())
  await call('updateDiary', { content: `<img src="${photo}">`, time: '2026-05-01 10:00:00' })
  await call('updateVideo', { name: '海边', images: photo })
  const isLost = page.waitForEvent('requestfailed', (request) => request.method() === 'HEAD')
  const lose = (url: URL) => url.pathname === '/' || url.pathname.includes(photo)
  await page.route(lose, (route) => (route.request().isNavigationRequest() ? route.continue() : route.abort()))
  await page.goto(`/pages/${path}`)
  await isLost
  await page.unroute(lose)
  await page.evaluate(() => dispatchEvent(new Event('online')))
  const photos = () => screen(page, path).locator(`[src*="${photo}"]`)
  await expect.poll(() => photos().evaluateAll(([image]) => (image as HTMLImageElement | undefined)?.naturalWidth)).toBe(400)
})
