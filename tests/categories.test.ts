import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'

const journey = useJourney()

test('categories are added, put in order by touch, renamed and deleted', async () => {
  const { page, token } = await journey.signedIn()
  for (const name of ['一', '二', '三']) await journey.call('updateTypeCommon', { name, category: '803' }, { token })
  await page.goto('/pages/common/listClass?type=803')
  const list = screen(page, 'common/listClass')
  const names = () => list.locator('.category .name').allTextContents()
  await expect.poll(names).toEqual(['一', '二', '三'])

  await list.getByRole('button', { name: '添加分类' }).first().tap()
  const editor = screen(page, 'common/addClass')
  await editor.getByLabel('分类名称').fill('  ')
  await editor.getByRole('button', { name: '保存分类' }).tap()
  await page.getByText('请输入分类名称', { exact: true }).waitFor()
  await editor.getByLabel('分类名称').fill('四 & 五%')
  await editor.getByRole('button', { name: '保存分类' }).tap()
  await expect.poll(names).toEqual(['一', '二', '三', '四 & 五%'])

  // The finger takes the first row by its handle and drops it behind the third.
  const boxes = await list
    .locator('.drag-handle')
    .evaluateAll((handles) => handles.map((handle) => handle.getBoundingClientRect().toJSON()))
  const [from, to] = [boxes[0], boxes[2]]
  const touch = await page.context().newCDPSession(page)
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', y = 0) =>
    touch.send('Input.dispatchTouchEvent', { type, touchPoints: type === 'touchEnd' ? [] : [{ x: from.x + 20, y }] })
  await send('touchStart', from.y + 20)
  await page.waitForTimeout(350)
  for (let step = 1; step <= 12; step++) await send('touchMove', from.y + 20 + ((to.y - from.y + 12) * step) / 12)
  await page.waitForTimeout(250)
  await send('touchEnd')
  await page.getByText('排序已保存').waitFor()
  await expect.poll(names).toEqual(['二', '三', '一', '四 & 五%'])

  await list.getByRole('button', { name: '更多' }).nth(3).tap()
  await page.getByRole('button', { name: '编辑' }).tap()
  expect(await editor.getByLabel('分类名称').inputValue()).toBe('四 & 五%')
  await page.goBack()
  await list.getByRole('button', { name: '更多' }).nth(0).tap()
  await page.getByRole('button', { name: '删除' }).tap()
  await page.getByRole('button', { name: '确定删除' }).tap()
  await expect.poll(names).toEqual(['三', '一', '四 & 五%'])
})
