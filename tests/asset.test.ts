import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { pickDay } from './picking'
import { button, formRow, shows } from './reading'
import { doubleTap } from './touch'

const journey = useJourney()

test('goods are added with additional costs, edited twice and deleted', async () => {
  const { page } = await journey.signedIn()
  await page.getByRole('button', { name: '资产管理' }).tap()
  const list = screen(page, 'asset/listAssetPageSize')
  await list.getByText('暂无资产').waitFor()
  await list.getByRole('button', { name: '添加资产' }).tap()
  const editor = screen(page, 'asset/addAsset')
  await editor.getByLabel('名称').fill('相机')
  await editor.getByRole('button', { name: '保存' }).tap()
  await page.getByText('请输入价格').waitFor()
  await editor.getByLabel('购买价格（¥）').fill('3000')
  await editor.getByRole('button', { name: '新增附加项' }).tap()
  const sheet = page.getByRole('dialog', { name: '新增附加项' })
  await sheet.getByLabel('名称').fill('镜头 50%')
  await page.reload()
  await editor.getByRole('button', { name: '新增附加项' }).tap()
  await sheet.getByLabel('金额（¥）').fill('1200.5')
  await sheet.getByRole('tab', { name: '支出' }).tap()
  await sheet.getByRole('button', { name: '保存' }).tap()
  await editor.getByText('+¥1,200.50').first().waitFor()
  await doubleTap(editor.getByRole('button', { name: '保存' }))
  await list.getByText('¥4,200.50').first().waitFor()
  await list.getByText('1个', { exact: true }).first().waitFor()

  await list.getByText('相机').tap()
  const detail = screen(page, 'asset/detailAsset')
  for (const name of ['旧相机', '更旧的相机']) {
    await detail.getByRole('button', { name: '操作' }).tap()
    await page.getByRole('button', { name: '编辑资产' }).tap()
    await editor.getByLabel('名称').fill(name)
    await editor.getByRole('button', { name: '保存' }).tap()
    await detail.getByText(name, { exact: true }).waitFor()
  }
  await detail.getByText('¥4,200.50', { exact: true }).waitFor()
  await detail.getByRole('button', { name: '操作' }).tap()
  await page.getByRole('button', { name: '删除资产' }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await list.getByText('暂无资产').waitFor()
})

test('a filter reduces the list of goods, and can be cleared while its sheet is open', async () => {
  const { page, token } = await journey.signedIn()
  for (const [status, name] of ['相机', '旧伞'].entries()) await journey.call('updateAssets', { name, price: 10, status }, { token })
  await page.goto('/pages/asset/listAssetPageSize')
  const list = screen(page, 'asset/listAssetPageSize')
  const sheet = page.getByRole('dialog', { name: '筛选条件' })
  await list.getByText('相机').waitFor()
  await button(list, '筛选').tap()
  await sheet.getByRole('radio', { name: '已损坏' }).tap()
  await button(sheet, '搜索').tap()
  await list.getByText('相机').waitFor({ state: 'detached' })
  await button(list, '筛选').tap()
  await button(sheet, '清空').tap()
  await list.getByText('相机').waitFor()
  expect(await sheet.getByRole('radio', { name: '已损坏' }).isChecked()).toBe(false)
})

test('a category belongs to its kind of asset, a chosen day can be undone, and a deleted category no longer filters the list', async () => {
  const { page, token } = await journey.signedIn()
  const category = await journey.asking(token)('updateTypeTime', { name: '家电', category: 'goodsType' })
  await page.goto('/pages/asset/listAssetPageSize')
  const [list, editor] = [screen(page, 'asset/listAssetPageSize'), screen(page, 'asset/addAsset')]
  await button(list, '添加资产').tap()
  await editor.getByLabel('名称').fill('冰箱')
  await editor.getByLabel('购买价格（¥）').fill('3000')
  await formRow(page, '分类').tap()
  await page.getByRole('dialog').getByText('家电').tap()
  await button(page, '确定').tap()
  await shows(formRow(page, '分类'), '家电')
  await editor.getByRole('tab', { name: '虚拟' }).tap()
  await shows(formRow(page, '分类'), '分类全部')
  await editor.getByRole('tab', { name: '实物' }).tap()
  await pickDay(formRow(page, '过保日期'))
  await formRow(page, '过保日期').tap()
  await button(page, '不设置').tap()
  await shows(formRow(page, '过保日期'), '过保日期未设置')
  await button(editor, '保存').tap()

  await list.getByText('无保').waitFor()
  await list.getByRole('radio', { name: '家电' }).tap()
  await button(list, '添加资产').tap()
  await shows(formRow(page, '分类'), '分类家电')
  await button(editor, '返回').tap()
  await journey.call('deleteTypeTime', {}, { token, id: category })
  await journey.call('updateAssets', { name: '旧伞', price: 10 }, { token })
  await list.getByText('冰箱').tap()
  await button(screen(page, 'asset/detailAsset'), '返回').tap()
  await list.getByText('旧伞').waitFor()

  // The list goes to what was just saved.
  await button(list, '添加资产').tap()
  await editor.getByRole('tab', { name: '虚拟' }).tap()
  await editor.getByLabel('名称').fill('工资卡')
  await editor.getByLabel('金额（¥）').fill('100')
  await button(editor, '保存').tap()
  await list.getByText('工资卡').waitFor()
})

test('the list shows what was just added, whatever it was filtered by', async () => {
  const { page, token } = await journey.signedIn()
  for (const name of ['电子', '厨具']) await journey.call('updateTypeTime', { name, category: 'goodsType' }, { token })
  await page.goto('/pages/asset/listAssetPageSize')
  const [list, editor] = [screen(page, 'asset/listAssetPageSize'), screen(page, 'asset/addAsset')]
  const pill = (name: string, checked = false) => list.getByRole('radio', { name, checked })
  async function add(name: string, category?: string) {
    await list.getByText('没有符合条件的资产').waitFor()
    await button(list, '添加资产').tap()
    await editor.getByLabel('名称').fill(name)
    await editor.getByLabel('购买价格（¥）').fill('200')
    if (category) {
      await formRow(page, '分类').tap()
      await page.getByRole('dialog').getByText(category).tap()
      await button(page, '确定').tap()
    }
    await button(editor, '保存').tap()
    await list.getByText(name).waitFor()
  }
  await doubleTap(pill('电子'))
  await add('炒锅', '厨具')
  await pill('厨具', true).tap()
  await pill('全部', true).waitFor()

  await button(list, '筛选').tap()
  await page.getByRole('dialog').getByRole('radio', { name: '已卖出' }).tap()
  await button(page, '搜索').tap()
  await add('台灯')
})

test('the income of a deposit is calculated, and the money returns to the account at its end', async () => {
  const { page, token } = await journey.signedIn()
  const { data: id } = await journey.call('updateBankAssets', { name: '工资卡', type: 1, price: 100 }, { token })
  await page.goto('/pages/asset/listAssetPageSize?isTopActive=1')
  const list = screen(page, 'asset/listAssetPageSize')
  await list.getByRole('button', { name: '理财', exact: true }).tap()
  const products = screen(page, 'asset/listBankAssetsDetail')
  await products.getByRole('button', { name: '新增理财' }).last().tap()
  const editor = screen(page, 'asset/addBankAssetsDetail')
  await editor.getByLabel('名称').fill('定期')
  await editor.getByLabel('金额（¥）').fill('-500')
  await editor.getByRole('button', { name: '保存' }).tap()
  await page.getByRole('status').getByText('金额').waitFor()
  await editor.getByLabel('金额（¥）').fill('10000')
  await editor.getByLabel('利率（%）').fill('3')
  await editor.getByRole('button', { name: '存款年限' }).tap()
  // The wheel turns to the value that is tapped.
  for (const term of ['3年', '1年']) await page.getByRole('dialog').getByText(term, { exact: true }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  const income = editor.getByLabel('预期收益（¥）')
  await expect.poll(() => income.inputValue()).toBe('300.00')
  // The figure from the bank stays until the amount, the rate or the term is changed.
  await income.fill('500')
  await editor.getByLabel('利率（%）').fill('2')
  expect(await income.inputValue()).toBe('200.00')
  await income.fill('300')
  await editor.getByRole('button', { name: '保存' }).tap()
  await products.getByText('预期 +¥300.00').waitFor()

  // The income of a stored product follows its corrections, too.
  await products.getByText('定期').first().tap()
  for (const [label, text, follows] of [
    ['金额（¥）', '1000', '20.00'],
    ['利率（%）', '', ''],
    ['利率（%）', '3', '30.00'],
    ['金额（¥）', '10000', '300.00'],
  ] as const) {
    await editor.getByLabel(label).fill(text)
    expect(await income.inputValue()).toBe(follows)
  }
  await editor.getByRole('button', { name: '保存' }).tap()
  await editor.waitFor({ state: 'detached' })
  expect(await products.getByRole('button', { name: '转入余额', exact: true }).count()).toBe(0)

  const [product] = (await journey.call('listBankAssetsDetail', { bankAssetsId: id }, { token })).data
  await journey.call('updateBankAssetsDetail', { id: product.id, endTime: '2026-01-01' }, { token })
  await page.reload()
  await doubleTap(products.getByRole('button', { name: '转入余额', exact: true }))
  await page.getByText('已转入余额').waitFor()
  await products.getByText('暂无理财记录').waitFor()
  await page.goBack()
  await list.getByText('¥10,400.00').first().waitFor()
})
