import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { pickFiles, png } from './picking'
import { button, shows } from './reading'
import { UNTIL_TOLD } from './slowNetwork'
import { type Point, fingers, longPress } from './touch'

const journey = useJourney()

/** Taps the element, and chooses a photo in one colour that is twice as wide as high. */
async function choosePhoto(page: Page, target: Locator, colour: string) {
  const url = await page.evaluate((fillStyle) => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 400, height: 200 })
    Object.assign(canvas.getContext('2d')!, { fillStyle }).fillRect(0, 0, 400, 200)
    return canvas.toDataURL()
  }, colour)
  await pickFiles(target, png(Buffer.from(url.split(',')[1]!, 'base64')))
}

/** The left, top, right and bottom edges of the red and the blue area in a canvas or a picture, on a scale of 300. */
const patches = (drawn: Locator) =>
  drawn.evaluate(async (source: HTMLCanvasElement | HTMLImageElement) => {
    if ('decode' in source) await source.decode()
    const context = new OffscreenCanvas(300, 300).getContext('2d')!
    context.drawImage(source, 0, 0, 300, 300)
    const { data } = context.getImageData(0, 0, 300, 300)
    return [0, 2].flatMap((channel) => {
      const at = Array.from({ length: 90_000 }, (_, i) => i).filter((i) => data[4 * i + channel]! > 200 && data[4 * i + 1]! < 100)
      const [xs, ys] = [at.map((i) => i % 300), at.map((i) => Math.floor(i / 300))]
      return [Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys)]
    })
  })
const about = (places: number[]) => places.map((place) => expect.closeTo(place, -1))

test('a piece is photographed and cropped, added to an outfit by touch, and worn', async () => {
  const { page, token } = await journey.signedIn()
  await button(page, '记穿搭').tap()
  const list = screen(page, 'wardrobe/wardrobeList')
  await shows(list, '暂无衣物数据')
  await button(list, '添加衣服').tap()
  const editor = screen(page, 'wardrobe/addWardrobeList')
  await choosePhoto(page, button(editor, '选择图片'), '#f00')
  const cropper = page.getByRole('dialog', { name: '裁剪图片' })
  await cropper.locator('.cropper-crop-box, cropper-selection').waitFor()
  await button(cropper, '完成').tap()
  await editor.locator('.picture-field img').waitFor()
  await editor.getByLabel('名称').fill('红衬衫')
  await button(editor, '保存').tap()
  await shows(list, '1件单品红衬衫')

  await button(list, '搭配灵感').tap()
  await button(screen(page, 'wardrobe/matchList'), '添加搭配').tap()
  const composer = screen(page, 'wardrobe/addMatchList')
  await button(composer, '选择单品').tap()
  await page.getByRole('checkbox', { name: '红衬衫' }).tap()
  await button(page, '完成选择（1件）').tap()
  const canvas = composer.locator('canvas').first()
  await expect.poll(() => button(composer, '移除所选图片').isEnabled()).toBe(true)
  await choosePhoto(page, button(composer, '添加图片'), '#00f')
  await expect.poll(() => patches(canvas)).toEqual(about([100, 125, 200, 175, 100, 225, 200, 275]))

  const box = (await canvas.boundingBox())!
  const at = (x: number, y: number): Point => ({ x: box.x + (x * box.width) / 300, y: box.y + (y * box.width) / 300 })
  const hand = await fingers(page)
  async function gesture(placesAt: (share: number) => Point[]) {
    await hand.down(...placesAt(0))
    for (let step = 1; step <= 8; step++) await hand.move(...placesAt(step / 8))
    await hand.up()
  }
  // One finger moves the red picture up and to the left. Two fingers enlarge it by half and turn it upright.
  await gesture((share) => [at(150 - 80 * share, 150 - 50 * share)])
  await expect.poll(() => patches(canvas)).toEqual(about([20, 75, 120, 125, 100, 225, 200, 275]))
  await gesture((share) => {
    const [reach, angle] = [20 + 10 * share, (share * Math.PI) / 2]
    return [-reach, reach].map((far) => at(70 + far * Math.cos(angle), 100 + far * Math.sin(angle)))
  })
  const red = [32, 25, 107, 175]
  await expect.poll(() => patches(canvas)).toEqual(about([...red, 100, 225, 200, 275]))
  // The blue picture is enlarged by its corner.
  await gesture(() => [at(150, 250)])
  await page.evaluate(() => new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn))))
  await gesture((share) => [at(200 + 60 * share, 225 - 30 * share)])
  const composed = about([...red, 100, 195, 260, 275])
  await expect.poll(() => patches(canvas)).toEqual(composed)
  await page.reload()
  await expect.poll(() => patches(canvas)).toEqual(composed)

  // If the upload is refused, nothing is saved, and the canvas stays.
  await composer.getByLabel('名称').fill('周一')
  await page.route('**/common/upload', (route) => route.fulfill({ json: { code: 200 } }), { times: 1 })
  await button(composer, '保存搭配').tap()
  await page.getByText('上传失败').waitFor()
  expect((await journey.call('listClothesMatch', {}, { token })).data).toEqual([])
  await button(composer, '保存搭配').tap()
  await screen(page, 'wardrobe/matchList').getByText('周一').tap()
  expect(await patches(screen(page, 'wardrobe/matchDetail').locator('img'))).toEqual(composed)

  await page.goto('/pages/wardrobe/calendarRecord')
  const calendar = screen(page, 'wardrobe/calendarRecord')
  for (const [way, name, unit, count] of [
    ['选择穿搭', '周一', '套', 1],
    ['选择单品', '红衬衫', '件', 2],
  ] as const) {
    await button(calendar, '添加穿搭记录').tap()
    await page.getByRole('dialog').getByText(way).tap()
    await page.getByRole('checkbox', { name }).tap()
    await button(page, `确认选择（1${unit}）`).tap()
    await button(calendar, `第${count}张图片`).waitFor()
  }
  await button(calendar, '添加穿搭记录').tap()
  await choosePhoto(page, page.getByText('上传图片'), '#0f0')
  await button(calendar, '第3张图片').waitFor()
  await longPress(button(calendar, '第2张图片'))
  await button(page, '删除').tap()
  await calendar.getByText('2 张').waitFor()
  const { data: days } = await journey.call('listClothesRecord', {}, { token })
  const { data: outfits } = await journey.call('listClothesMatch', {}, { token })
  expect(days).toMatchObject([{ imgs: expect.stringMatching(`^${outfits[0].imgs},[^,]+$`) }])
})

test('search results can be edited and deleted, and an outfit keeps its picture', async () => {
  const { page, token } = await journey.signedIn()
  const imgs = '/profile/icon/dress.svg'
  await journey.call('updateClothesMatch', { name: '看展', imgs }, { token })
  await page.goto('/pages/wardrobe/searchMatch')
  const search = screen(page, 'wardrobe/searchMatch')
  await search.getByRole('searchbox').fill('展')
  await button(search, '搜索').tap()
  await search.getByText('看展').tap()
  await page.getByText('编辑搭配').tap()
  await screen(page, 'wardrobe/addMatchList').getByLabel('名称').fill('逛展')
  await button(page, '保存搭配').tap()
  await search.getByText('逛展').tap()
  expect((await journey.call('listClothesMatch', {}, { token })).data).toMatchObject([{ name: '逛展', imgs }])
  await page.getByText('删除搭配').tap()
  await button(page, '删除').tap()
  await shows(search, '未找到相关搭配')
})

test('a new piece gets the category that is shown, and is saved and visible even if that was deleted in the meantime', async () => {
  const { page, token } = await journey.signedIn()
  const { data: id } = await journey.call('updateTypeCommon', { name: '上衣', category: 'wardclass' }, { token })
  await journey.call('updateTypeCommon', { name: '鞋', category: 'wardclass' }, { token })
  await button(page, '记穿搭').tap()
  const list = screen(page, 'wardrobe/wardrobeList')
  const editor = screen(page, 'wardrobe/addWardrobeList')
  await list.getByRole('tab', { name: '上衣' }).tap()
  await button(list, '添加衣服').tap()
  await shows(editor, '分类上衣')
  await editor.getByLabel('名称').fill('衬衫')
  await button(editor, '管理分类').tap()
  await shows(screen(page, 'common/listClass'), '上衣')
  await journey.call('deleteTypeCommon', { id }, { token })
  await page.goBack()
  await shows(editor, '分类请选择')
  await button(editor, '保存').tap()
  await shows(list, '无1件单品衬衫')

  await button(list, '添加衣服').tap()
  await editor.getByLabel('名称').fill('跑鞋')
  await editor.getByText('分类', { exact: true }).tap()
  await page.getByRole('dialog').getByText('鞋', { exact: true }).tap()
  await button(page, '确定').tap()
  await button(editor, '保存').tap()
  await shows(list, '鞋1件单品跑鞋')

  // When everything has a category, the wardrobe opens on a tab with clothes.
  const { data: pieces } = await journey.call('listClothes', {}, { token })
  await journey.call('updateClothes', { ...pieces[1], type: pieces[0].type }, { token })
  await page.reload()
  await shows(list, '鞋2件单品')
})

test('pieces are added to a day once, even if the reply got lost and the user taps again', async () => {
  const { page, token } = await journey.signedIn()
  const ask = journey.asking(token)
  await ask('updateClothes', { name: '衬衫', img: '/shirt.png', num: 1 })
  await page.goto('/pages/wardrobe/chooseCalendarSingleRecord?time=2026-03-08')
  const chooser = screen(page, 'wardrobe/chooseCalendarSingleRecord')
  await chooser.getByRole('checkbox', { name: '衬衫' }).tap()
  await page.route('**/clothesRecord/appUpdate', (route) => route.fetch().then(() => route.abort()), UNTIL_TOLD)
  // The pieces are loaded again after that, but don't show what the day has.
  const isLoadedAgain = page.waitForResponse('**/clothes/appList*')
  await button(chooser, '完成').tap()
  await page.locator('.toast', { hasText: '失败' }).waitFor()
  await isLoadedAgain
  await button(chooser, '完成').tap()
  await chooser.waitFor({ state: 'detached' })
  expect(await ask('listClothesRecord', { queryTime: '2026-03-01' })).toMatchObject([{ imgs: '/shirt.png' }])
})
