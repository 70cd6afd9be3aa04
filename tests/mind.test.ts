/*
 * Works on mind maps in the editor and checks the places and texts of their nodes on the screen.
 * `newMap` signs in, opens a new map and hands out the helpers that the tests share. The nodes are
 * text fields taken in page order, so index 0 is the root and a branch comes before its next
 * sibling. `shifts` relies on that order to compare places before and after a gesture.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { topButton } from './reading'
import { fingers, middleOf, swipe } from './touch'

const journey = useJourney()

async function newMap() {
  const { page } = await journey.signedIn()
  const tap = (name: string) => topButton(page, name).tap()
  await tap('思维导图')
  await tap('新建导图')
  const editor = screen(page, 'mind/mindWeb')
  const nodes = editor.getByRole('textbox')
  // This wait fails if several fields match, so a new map must begin with its root alone.
  await nodes.waitFor()
  const texts = () => nodes.evaluateAll((fields) => fields.map((field) => (field as HTMLInputElement).value))
  return { page, tap, editor, nodes, texts }
}

/** How far each of the nodes moves on the screen during `act`. */
async function shifts(nodes: Locator, act: () => Promise<void>) {
  // Plain objects are returned because a `DOMRect` doesn't survive the way out of the page. `act`
  // must not add or remove nodes, since places are paired by index.
  const places = () => nodes.evaluateAll((fields) => fields.map((field) => field.getBoundingClientRect().toJSON() as DOMRect))
  const before = await places()
  await act()
  return (await places()).map(({ x, y }, i) => [x - before[i]!.x, y - before[i]!.y].map((way) => Math.round(way) || 0).join())
}

test('nodes stay under the finger at any depth and zoom, and the map can be moved and zoomed', async () => {
  const { page, tap, editor, nodes } = await newMap()
  await tap('+ 添加节点')
  await nodes.nth(1).tap()
  await tap('+ 添加节点')
  await middleOf(nodes.nth(2))
  expect(await shifts(nodes, () => swipe(nodes.nth(2), { x: -90, y: -120 }))).toEqual(['0,0', '0,0', '-90,-120'])

  await tap('重置视图')
  // A step is ten per cent, so six of them would lead from 100% to 40%. The map stops at 50%.
  for (let i = 0; i < 6; i++) await tap('- 缩小')
  await editor.getByText('50%').waitFor()
  await middleOf(nodes.first())
  expect(await shifts(nodes, () => swipe(editor.locator('.area'), { x: -150, y: 40 }))).toEqual(['-150,40', '-150,40', '-150,40'])
  // A dragged node takes its child along. At 50%, 30px under the finger are 60 in the map's own
  // units.
  expect(await shifts(nodes, () => swipe(nodes.nth(1), { x: 30, y: 80 }))).toEqual(['0,0', '30,80', '30,80'])

  const two = await fingers(page)
  // The distance between the fingers grows from 100 to 300, which triples the zoom from 50% to
  // 150%.
  await two.down({ x: 150, y: 200 }, { x: 250, y: 200 })
  await two.move({ x: 50, y: 200 }, { x: 350, y: 200 })
  await two.up()
  await editor.getByText('150%').waitFor()
  for (let i = 0; i < 6; i++) await tap('+ 放大')
  await editor.getByText('200%').waitFor()
})

test('a branch is named and deleted completely, and only a changed map asks before it is closed', async () => {
  const { page, tap, editor, nodes, texts } = await newMap()
  await tap('+ 添加节点')
  await tap('+ 添加节点')
  await nodes.nth(1).tap()
  await nodes.nth(1).fill('  ')
  await tap('+ 添加节点')
  // A name of blanks is replaced, and numbering starts again below each parent. Deleting the
  // branch then removes its child '新节点1' too.
  expect(await texts()).toEqual(['中心主题', '未命名节点', '新节点1', '新节点2'])
  await tap('- 删除节点')
  expect(await texts()).toEqual(['中心主题', '新节点2'])

  const remove = editor.getByRole('button', { name: '- 删除节点' })
  await tap('重置视图')
  // The branches are half a screen away from the root, which is in the middle as long as it is alone.
  await expect.poll(() => nodes.nth(1).evaluate((field) => field.getBoundingClientRect().left < innerWidth)).toBe(true)
  await nodes.first().tap()
  // The button can be tapped while the root is selected, but the root stays. Tapping the empty
  // area ends the selection, which disables the button.
  await remove.tap()
  await editor.locator('.area').tap({ position: { x: 30, y: 30 } })
  expect([await remove.isDisabled(), await nodes.count()]).toEqual([true, 2])

  await page.goBack()
  await tap('继续编辑')
  // The question must be gone before the next step back, or that would meet the old one.
  await page.getByRole('alertdialog').waitFor({ state: 'detached' })
  await page.goBack()
  await tap('放弃')
  await editor.waitFor({ state: 'detached' })

  await tap('新建导图')
  await expect.poll(texts).toEqual(['中心主题'])
  await page.goBack()
  await editor.waitFor({ state: 'detached' })
  await tap('菜单')
  await tap('回收站')
  // Neither the discarded map nor the untouched one may end up in the recycle bin.
  await page.getByText('空空如也').waitFor()
})

test('a new node never hides another one', async () => {
  const { tap, nodes } = await newMap()
  for (let i = 0; i < 3; i++) await tap('+ 添加节点')
  await nodes.nth(1).tap()
  await tap('- 删除节点')
  await tap('+ 添加节点')
  // The root has two branches below its own height, and the new one is below them.
  const tops = await nodes.evaluateAll((fields) => fields.map((field) => Math.round(field.getBoundingClientRect().top)))
  // A place taken from the number of branches alone, 2 × 70 = 140, would already be occupied.
  expect(tops.map((top) => top - tops[0]!)).toEqual([0, 70, 140, 210])
})

test("a node stays visible as it grows and is zoomed, and a changed map isn't reloaded without a question", async () => {
  const { page, tap, nodes } = await newMap()
  await tap('+ 添加节点')
  await nodes.nth(1).tap()
  await nodes.nth(1).fill('长'.repeat(30))
  const edges = () =>
    nodes.nth(1).evaluate((field) => [field.getBoundingClientRect().left, field.getBoundingClientRect().right].map(Math.round))
  await expect.poll(edges).toEqual([118, 378])
  await tap('- 缩小')
  // The width falls from 260 to 234, which is one step of ten per cent, and both edges move
  // inwards.
  await expect.poll(edges).toEqual([126, 360])

  // This also works while the screen itself is asking something.
  await page.goBack()
  await page.getByRole('alertdialog').waitFor()
  const asked = page.waitForEvent('dialog').then((question) => question.dismiss())
  // The timer lets `evaluate` return before the reload begins. Dismissing the browser's question
  // keeps the page, so the screen's own question is still open afterwards.
  await page.evaluate(() => void setTimeout(() => location.reload()))
  await asked
  await tap('继续编辑')
  expect(await nodes.count()).toBe(2)
})
