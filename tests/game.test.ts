import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { killablePhone } from './killablePhone'
import { pickFiles } from './picking'
import { button, shows } from './reading'
import { longPress } from './touch'

const journey = useJourney()

async function choosePicture(within: Locator) {
  await pickFiles(button(within, '选择图片'))
  await within.locator('img[src^="blob:"]').waitFor()
}
const choose = (within: Locator, group: string, name: string) =>
  within.getByRole('radiogroup', { name: group }).getByRole('radio', { name, exact: true }).tap()
const keptPictures = (page: Page) =>
  page.evaluate(
    () =>
      new Promise((done) => {
        const opening = indexedDB.open('tessaly-books')
        opening.onsuccess = () => {
          const count = opening.result.transaction('kept').objectStore('kept').count(IDBKeyRange.bound('_doc/', '_doc/~'))
          count.onsuccess = () => done(count.result)
        }
      }),
  )

test('a game, its character and its journal survive a reload and a killed browser, and are deleted together', async () => {
  const phone = killablePhone(journey, journey.account())
  let page = await phone.start()
  await page.goto('/')
  await button(page, '记游戏').tap()
  await button(page, '添加游戏').tap()
  const editor = screen(page, 'game/otomeEdit')
  await editor.getByLabel('购买金额').fill('19.9元')
  await button(editor, '保存').tap()
  await page.getByText('请输入游戏名称').waitFor()
  await editor.getByLabel('游戏名称').fill('月下长安')
  await choosePicture(editor)
  await choose(editor, '游戏总时长', '10h')
  await choose(editor, '共通线耗时', '2h')
  await shows(editor, '手动填写总时长(10小时)')
  await page.reload()
  await shows(editor, '共10小时')
  await button(editor, '保存').tap()
  await editor.waitFor({ state: 'detached' })
  await shows(screen(page, 'game/gameIndex'), '收录1在玩0通关0花费¥19.9')

  await page.getByText('月下长安').tap()
  await button(page, '添加可攻略角色').tap()
  const character = screen(page, 'game/otomeCharEdit')
  await character.getByLabel('角色名').fill('沈砚')
  await choose(character, '攻略状态', '✅ 已通')
  await choose(character, '线路耗时', '3h')
  await character.getByRole('textbox', { name: '线路耗时分钟' }).fill('75')
  for (const order of ['2', '3', '3']) await choose(character, '攻略顺序', order)
  await expect.poll(() => character.getByRole('radiogroup', { name: '攻略顺序' }).getByRole('radio', { checked: true }).count()).toBe(0)
  await button(character, '保存').tap()
  await character.waitFor({ state: 'detached' })

  await button(page, '记录新的时刻').tap()
  const sheet = page.getByRole('dialog')
  await choose(sheet, '关联角色', '沈砚')
  await sheet.getByLabel('记录内容').fill('灯会')
  await choosePicture(sheet)
  await button(sheet, '保存').tap()
  await sheet.waitFor({ state: 'detached' })
  await phone.kill()

  page = await phone.start()
  await page.goto('/pages/game/gameIndex')
  await page.getByText('月下长安').tap()
  const detail = screen(page, 'game/otomeDetail')
  await shows(detail, '合计10h共通线2h角色线3h59m其他4h1m')
  await shows(detail, '随记沈砚今天灯会')
  await expect
    .poll(() => detail.locator('img').evaluateAll((all: HTMLImageElement[]) => all.map((one) => one.src.startsWith('blob:'))))
    .toEqual([true, true])

  await button(detail, '管理').tap()
  await longPress(screen(page, 'game/otomeCharList').getByText('沈砚'))
  await button(page.getByRole('dialog'), '删除').tap()
  await page.getByRole('button', { name: /^确[定认]$/ }).tap()
  await page.getByText('暂无角色').waitFor()
  await page.goBack()
  await shows(detail, '随记沈砚')
  await page.goBack()
  await detail.waitFor({ state: 'detached' })
  expect(await keptPictures(page)).toBe(2)
  await longPress(page.getByText('月下长安'))
  await button(page.getByRole('dialog'), '删除').tap()
  await page.getByRole('button', { name: /^确[定认]$/ }).tap()
  await page.getByText('还没有记录哦~').waitFor()
  await expect.poll(() => keptPictures(page)).toBe(0)
})

test("a reload right after saving doesn't offer anything again, and the search, the filter and the order can be combined", async () => {
  const { page } = await journey.signedIn()
  const [home, editor] = [screen(page, 'game/gameIndex'), screen(page, 'game/otomeEdit')]
  for (const [name, status, price] of [
    ['月下长安', '在玩', '300'],
    ['星轨', '在玩', '50'],
    ['月影', '搁置', '120'],
  ] as const) {
    await page.goto('/pages/game/otomeEdit')
    await editor.getByLabel('游戏名称').fill(name)
    await editor.getByLabel('购买金额').fill(price)
    await choose(editor, '游戏状态', status)
    // The app never goes back, so the reload happens in the editor.
    await page.evaluate(() => {
      const { setTimeout } = window
      Object.assign(window, { setTimeout: (run: () => void, ms: number) => ms !== 800 && setTimeout(run, ms) })
    })
    await button(editor, '保存').tap()
    await page.getByText('保存成功').waitFor()
    await page.reload()
    expect(await editor.getByLabel('游戏名称').inputValue()).toBe('')
  }
  await page.goto('/pages/game/gameIndex')
  const names = () => expect.poll(() => home.locator('article h2').allInnerTexts())
  await names().toEqual(['月影', '星轨', '月下长安'])
  for (const order of ['最新', '评分']) await button(home, order).tap()
  await names().toEqual(['月下长安', '月影', '星轨'])
  await button(home, '搜索').tap()
  await home.locator('input:focus').fill('月')
  await names().toEqual(['月下长安', '月影'])
  await choose(home, '状态', '在玩')
  await names().toEqual(['月下长安'])
})

test('if the storage is full, the user is told and nothing is lost, and a picture that was never saved is deleted', async () => {
  const { page } = await journey.signedIn()
  await page.goto('/pages/game/gameIndex')
  await page.getByRole('tab', { name: '剧情手游' }).tap()
  await button(page, '添加游戏').tap()
  const [home, editor] = [screen(page, 'game/gameIndex'), screen(page, 'game/mobileEdit')]
  await editor.getByLabel('游戏名称').fill('星海旅人')
  await button(editor.getByRole('group', { name: '章' }), '增加').tap()
  await choose(editor, '评分 (1-10)', '8星')
  await page.evaluate(() => {
    const { put } = IDBObjectStore.prototype
    IDBObjectStore.prototype.put = function (value, key) {
      if (this.name !== 'kept') return put.call(this, value, key)
      IDBObjectStore.prototype.put = put
      throw new DOMException('No room', 'QuotaExceededError')
    }
  })
  await button(editor, '保存').tap()
  await page.getByText('保存失败').waitFor()
  await button(editor, '保存').tap()
  await editor.waitFor({ state: 'detached' })
  await shows(home, '记录1在玩0均分8.0')
  await shows(home, '星海旅人第2章第1节')

  await longPress(home.getByText('星海旅人'))
  await button(page.getByRole('dialog'), '编辑').tap()
  await shows(editor, '第2章第1节')
  await choosePicture(editor)
  expect(await keptPictures(page)).toBe(1)
  await page.goBack()
  await button(page, '离开').tap()
  await expect.poll(() => keptPictures(page)).toBe(0)
})

test('a journal entry that is also saved in another tab keeps its new picture', async () => {
  const { page } = await journey.signedIn()
  const other = await page.context().newPage()
  const sheet = (tab: Page) => tab.getByRole('dialog')
  for (const tab of [page, other]) await tab.goto('/pages/game/otomeDetail?id=any')
  await button(page, '记录新的时刻').tap()
  await sheet(page).getByLabel('记录内容').fill('初见')
  await button(sheet(page), '保存').tap()
  for (const tab of [page, other]) await tab.getByRole('article').getByText('初见').tap()
  await choosePicture(sheet(page))
  await sheet(other).getByLabel('记录内容').fill('又见')
  await button(sheet(page), '保存').tap()
  await other.getByRole('article').locator('img[src^="blob:"]').waitFor()
  await button(sheet(other), '保存').tap()
  await page.getByRole('article').filter({ hasText: '又见' }).locator('img[src^="blob:"]').waitFor()
  expect(await keptPictures(page)).toBe(1)
})
