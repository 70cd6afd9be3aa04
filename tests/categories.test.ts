import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { button, formRow, shows } from './reading'
import { middleOf, swipe } from './touch'

const journey = useJourney()

test('categories are added, sorted by touch, renamed and deleted', async () => {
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

  // The finger drags the first row by its handle and drops it after the third.
  const handle = (place: number) => list.locator('.drag-handle').nth(place)
  await swipe(handle(0), { y: (await middleOf(handle(2))).y - (await middleOf(handle(0))).y + 12, hold: 350, rest: 250 })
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

test('a form shows the deleted category of its record, drops one that was deleted after it was chosen, and chooses one that was just created', async () => {
  const { page, token } = await journey.signedIn()
  const call = journey.asking(token)
  const [kitchen, attic] = [
    await call('updateTypeTime', { name: '厨房', category: 'space' }),
    await call('updateTypeTime', { name: '阁楼', category: 'space' }),
  ]
  const id = await call('updateGoods', { name: '锅', num: 1, spaceId: kitchen })
  await journey.call('deleteTypeTime', {}, { token, id: kitchen })
  await page.goto(`/pages/space/addSpaceGoods?id=${id}`)
  const row = formRow(page, '存放空间')
  await shows(row, '存放空间厨房')
  for (const space of ['阁楼', '厨房', '阁楼']) {
    await row.tap()
    await page.getByRole('dialog').getByText(space).tap()
    await button(page, '确定').tap()
    await shows(row, `存放空间${space}`)
  }
  await journey.call('deleteTypeTime', {}, { token, id: attic })
  await button(page, '管理存放空间').tap()
  await page.getByText('暂无分类').waitFor()
  await page.goBack()
  await shows(row, '存放空间厨房')

  await button(page, '管理存放空间').tap()
  await button(page, '添加分类').first().tap()
  await page.getByLabel('分类名称').fill('地下室')
  await button(page, '保存分类').tap()
  await page.getByText('地下室').waitFor()
  await page.goBack()
  await shows(row, '存放空间地下室')
})
