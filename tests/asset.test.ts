import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { doubleTap } from './touch'

const journey = useJourney()

test('goods are added with what they cost besides, edited twice, and deleted', async () => {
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
  await sheet.getByLabel('金额（¥）').fill('1200.5')
  await sheet.getByRole('tab', { name: '支出' }).tap()
  await sheet.getByRole('button', { name: '保存' }).tap()
  await editor.getByText('+¥1200.5').first().waitFor()
  await doubleTap(editor.getByRole('button', { name: '保存' }))
  await list.getByText('¥4,200.5').first().waitFor()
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
  await detail.getByText('¥4,200.50').waitFor()
  await detail.getByRole('button', { name: '操作' }).tap()
  await page.getByRole('button', { name: '删除资产' }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await list.getByText('暂无资产').waitFor()
})

test('a deposit works out its income and comes back to the account when it matures', async () => {
  const { page, token } = await journey.signedIn()
  const { data: id } = await journey.call('updateBankAssets', { name: '工资卡', type: 1, price: 100 }, { token })
  await page.goto('/pages/asset/listAssetPageSize?isTopActive=1')
  const list = screen(page, 'asset/listAssetPageSize')
  await list.getByRole('button', { name: '理财', exact: true }).tap()
  const products = screen(page, 'asset/listBankAssetsDetail')
  await products.getByRole('button', { name: '新增理财' }).last().tap()
  const editor = screen(page, 'asset/addBankAssetsDetail')
  await editor.getByLabel('名称').fill('定期')
  await editor.getByLabel('金额（¥）').fill('10000')
  await editor.getByLabel('利率（%）').fill('3')
  await editor.getByRole('button', { name: '存款年限' }).tap()
  // The wheel turns to what is tapped.
  for (const term of ['3年', '1年']) await page.getByRole('dialog').getByText(term, { exact: true }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await expect.poll(() => editor.getByLabel('预期收益（¥）').inputValue()).toBe('300.00')
  await editor.getByRole('button', { name: '保存' }).tap()
  await products.getByText('预期 +¥300.00').waitFor()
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
