import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Page } from 'playwright-core'
import { expect, onTestFinished, test } from 'vitest'
import { screen, useJourney } from './journey'
import { button, shows } from './reading'
import { swipe } from './touch'

const journey = useJourney()

const AT_THE_LAKE = { permissions: ['geolocation'], geolocation: { latitude: 30.25, longitude: 120.15 } }
const SHIFTED = { latitude: 30.247678, longitude: 120.154707 }
const placesOf = async (token: string) => (await journey.call('listAddress', {}, { token })).data

async function pickHere(page: Page) {
  await button(page, '地址').tap()
  await page.getByText('空空如也').waitFor()
  await button(page, '增加地址').tap()
  await page.getByPlaceholder('请选择地址').tap()
  await button(page, '使用当前位置').tap()
  await expect.poll(() => page.getByLabel('坐标').inputValue()).toBe('30.247678, 120.154707')
}

test("without a map, a place is the phone's position, and closing the screen saves it, even if the connection only comes back later", async () => {
  const { page, token } = await journey.signedIn({ ...AT_THE_LAKE, userAgent: 'Android' })
  const [list, editor] = [screen(page, 'address/listAddress'), screen(page, 'address/addAddress')]
  await pickHere(page)
  await page.getByLabel('名称').fill('湖边 #1')
  await button(page, '确定').tap()
  await editor.getByPlaceholder('请输入附加信息').fill('a&b=?')
  await page.context().setOffline(true)
  await button(editor, '返回').tap()
  await page.getByText('地址未保存').waitFor()
  await page.context().setOffline(false)
  await page.reload()
  await shows(list, '湖边#1a&b=?')
  expect(await placesOf(token)).toMatchObject([SHIFTED])

  await page.evaluate(() => void (window.open = (address) => ((document.title = String(address)), null)))
  await button(list, '导航').tap()
  await expect.poll(() => page.title()).toMatch(/^geo:30.25,120.15\?/)

  // Without a name, nothing is saved, and nothing comes back at the next visit.
  await list.getByText('湖边 #1').tap()
  await editor.getByPlaceholder('请输入附加信息').fill('写错了')
  await editor.getByPlaceholder('请选择地址').fill('')
  await button(editor, '返回').tap()
  await page.getByText('没有填写名称').waitFor()
  await editor.waitFor({ state: 'detached' })
  await list.getByText('湖边 #1').tap()
  await editor.getByPlaceholder('请选择地址').fill('断桥')
  await button(editor, '返回').tap()
  await shows(list, '断桥a&b=?')
  expect(await placesOf(token)).toMatchObject([SHIFTED])
  await button(list, '更多').tap()
  await button(page, '删除').tap()
  await button(page, '确定').tap()
  await list.getByText('空空如也').waitFor()
})

test('a note that was typed without a position is offered at the next visit, until it is cleared', async () => {
  const { page } = await journey.signedIn()
  // The clocks of some browsers move in steps.
  await page.addInitScript(() => {
    const { now } = Date
    Date.now = () => Math.floor(now() / 50) * 50
  })
  await page.reload()
  const [list, editor] = [screen(page, 'address/listAddress'), screen(page, 'address/addAddress')]
  const note = editor.getByPlaceholder('请输入附加信息')
  await button(page, '地址').tap()
  for (const [found, typed] of [
    ['', '后门进'],
    ['后门进', '后门进'],
    ['后门进', ''],
    ['', ''],
  ] as const) {
    await button(list, '增加地址').tap()
    if (found) await button(page, '恢复').tap()
    await expect.poll(() => note.inputValue()).toBe(found)
    await note.fill(typed)
    await button(editor, '返回').tap()
    await editor.waitFor({ state: 'detached' })
  }
})

// Here the two systems differ by almost a whole tile.
test.each([
  { mapTilesShifted: false, middle: '/16/54640/26985' },
  { mapTilesShifted: true, middle: '/16/54641/26986' },
])(
  'a place is chosen by moving a real map, and is always stored in GCJ-02 (tiles shifted: $mapTilesShifted)',
  async ({ mapTilesShifted, middle }) => {
    const tiles = createServer((_, reply) =>
      reply.setHeader('content-type', 'image/svg+xml').end('<svg xmlns="http://www.w3.org/2000/svg"/>'),
    )
    await once(tiles.listen(0, '127.0.0.1'), 'listening')
    const origin = `http://127.0.0.1:${(tiles.address() as AddressInfo).port}`
    Object.assign(journey.house.settings, { mapTileUrl: `${origin}/{z}/{x}/{y}`, mapTilesShifted })
    onTestFinished(() => {
      journey.house.settings.mapTileUrl = ''
      tiles.close().closeAllConnections()
    })

    const { page, token } = await journey.signedIn(AT_THE_LAKE)
    await pickHere(page)
    const map = page.getByRole('dialog').locator('.leaflet-container')
    const tileUnderMarker = () =>
      map.evaluate((map) => {
        const { x, y, width, height } = map.getBoundingClientRect()
        const holds = ({ left, right, top, bottom }: DOMRect) =>
          left <= x + width / 2 && x + width / 2 < right && top <= y + height / 2 && y + height / 2 < bottom
        return [...map.querySelectorAll<HTMLImageElement>('.leaflet-tile-loaded')].find((tile) => holds(tile.getBoundingClientRect()))?.src
      })
    await expect.poll(tileUnderMarker).toBe(origin + middle)

    // Moving the finger down must move the map, and not the sheet around it.
    await swipe(map, { x: -100, y: 100, rest: 100 })
    await expect.poll(() => page.getByLabel('坐标').inputValue()).not.toContain('120.154707')
    await button(page, '确定').tap()
    await page.getByRole('dialog').waitFor({ state: 'detached' })
    await page.goBack()
    await screen(page, 'address/listAddress').locator('.leaflet-tile-loaded').first().waitFor()
    const [{ latitude, longitude }] = await placesOf(token)
    // At this zoom level, a hundred pixels are 0.0021 degrees of longitude and 0.0018 of latitude.
    expect(longitude - SHIFTED.longitude).toBeCloseTo(0.002, 3)
    expect(latitude - SHIFTED.latitude).toBeCloseTo(0.0018, 3)
  },
)

test('if the position is refused, the user is told where to allow it, and settings are only offered if there are any', async () => {
  const { page } = await journey.signedIn({ userAgent: 'Android', permissions: [] })
  const [picker, refusal] = [screen(page, 'address/addAddress'), page.getByRole('alertdialog')]
  async function locate() {
    await page.goto('/pages/address/addAddress')
    await picker.getByPlaceholder('请选择地址').tap()
    await button(page, '使用当前位置').tap()
  }
  await locate()
  await shows(refusal, '没有定位权限请点浏览器地址栏左边的图标')
  await button(refusal, '知道了').tap()
  await page.addInitScript(() => (window.tessalyPlugins = {}))
  await locate()
  await shows(refusal, '定位权限已被拒绝，请在设置中开启')
  await button(refusal, '去设置').waitFor()
})
