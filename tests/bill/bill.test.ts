import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { Kinds } from '../../model/kinds'
import { screen, useJourney } from '../journey'

const journey = useJourney()

/** Presses keys of the calculator. */
async function type(editor: Locator, keys: string) {
  for (const key of keys) await editor.getByRole('button', { name: key.replace('-', '−'), exact: true }).tap()
}
const pressBack = async (page: Page, path: string) => screen(page, path).getByRole('button', { name: '返回' }).tap()

test('a new user creates categories, adds ten bills, corrects one and deletes one, and every total is right', async () => {
  const { page } = await journey.signedIn()
  await page.clock.install({ time: '2026-03-14T10:00:00+08:00' })
  await page.getByRole('button', { name: '记账' }).tap()
  const list = screen(page, 'bill/listBill')
  await list.getByText('暂无账单记录').waitFor()
  await list.getByRole('button', { name: '记一笔' }).tap()
  const entry = screen(page, 'bill/addBill')

  // The user creates categories before the first bill, and what was typed stays.
  await type(entry, '12')
  await entry.getByRole('button', { name: '添加' }).first().tap()
  const types = screen(page, 'bill/listBillClass')
  const editor = screen(page, 'bill/addBillClass')
  const addType = async (name: string) => {
    await editor.getByLabel('分类名称').fill(name)
    await editor.getByRole('button', { name: '保存' }).tap()
    await editor.waitFor({ state: 'detached' })
  }
  await types.getByRole('tab', { name: '收入' }).tap()
  await types.getByRole('button', { name: '添加分类' }).tap()
  await addType('工资')
  await types.getByRole('button', { name: '工资 0 个子类' }).waitFor()
  await types.getByRole('tab', { name: '支出' }).tap()
  for (const name of ['餐饮', '交通']) {
    await types.getByRole('button', { name: '添加分类' }).tap()
    await addType(name)
  }
  await types.getByRole('button', { name: '餐饮 0 个子类' }).tap()
  for (const name of ['午餐', '晚餐']) {
    await types.getByRole('button', { name: '添加', exact: true }).tap()
    await editor.getByText('上级：餐饮').waitFor()
    await addType(name)
  }
  await types.getByText('共 4 个分类').waitFor()
  await pressBack(page, 'bill/listBillClass')

  await entry.getByRole('button', { name: '餐饮-晚餐', pressed: true }).tap()
  await page.getByRole('button', { name: '午餐' }).tap()
  await entry.getByRole('button', { name: '餐饮-午餐' }).waitFor()
  await type(entry, '+0.5=')
  await entry.getByLabel('备注').fill('面 & 汤 100%')
  await entry.getByRole('button', { name: '完成' }).tap()
  await list.getByText('-12.50').first().waitFor()

  const add = async (category: string, keys: string, more = async () => {}) => {
    await list.getByRole('button', { name: '记一笔' }).tap()
    await more()
    if (category) await entry.getByRole('button', { name: category }).tap()
    await type(entry, keys)
    await entry.getByRole('button', { name: '完成' }).tap()
    await entry.waitFor({ state: 'detached' })
  }
  for (let i = 0; i < 5; i++) await add('交通', '6')
  await add('交通', '19.99')
  await add('交通', '0.1+0.2=')
  await add('工资', '3000', () => entry.getByRole('tab', { name: '收入' }).tap())
  await add('', '2.5', async () => {
    // Looking at the categories doesn't change the chosen one.
    await entry.getByRole('button', { name: '交通' }).tap()
    await entry.getByRole('button', { name: '添加' }).first().tap()
    await types.getByText('共 4 个分类').waitFor()
    await Promise.all([page.waitForResponse(/billType\/appList/), pressBack(page, 'bill/listBillClass')])
    await entry.getByRole('button', { name: '日期' }).tap()
    await page.getByText('13日').tap()
    await page.getByRole('button', { name: '确定' }).tap()
    await entry.getByText('2026/03/13').waitFor()
  })
  const sums = () => list.locator('.summary').innerText()
  await expect.poll(sums).toMatch(/65\.29[^]*3,000\.00[^]*2,934\.71/)
  const days = () => list.locator('.day header').allInnerTexts()
  expect((await days()).map((text) => text.replace(/\s+/g, ' '))).toEqual(['03月14日 周六 +3,000.00 -62.79', '03月13日 周五 -2.50'])
  expect(await list.locator('.bill').last().innerText()).toMatch(/交通\s+-2\.50/)

  // The editor has all values of the bill that is corrected.
  const detail = screen(page, 'bill/billDetail')
  await list.getByText('餐饮-午餐').tap()
  await detail.getByRole('button', { name: '编辑' }).tap()
  await entry.getByRole('button', { name: '餐饮-午餐' }).waitFor()
  expect(await entry.getByLabel('备注').inputValue()).toBe('面 & 汤 100%')
  // The other tab has its own categories, and this one shows the bill's category again.
  await entry.getByRole('tab', { name: '收入' }).tap()
  await entry.getByRole('button', { name: '工资', pressed: true }).waitFor()
  await entry.getByRole('tab', { name: '支出' }).tap()
  await entry.getByRole('button', { name: '餐饮-午餐', pressed: true }).waitFor()
  await type(entry, '+1=')
  await entry.getByRole('button', { name: '完成' }).tap()
  await detail.getByText('-13.50').waitFor()
  await detail.getByText('面 & 汤 100%').waitFor()
  await pressBack(page, 'bill/billDetail')

  // Now a bill is deleted.
  await list.getByText('-19.99').tap()
  await detail.getByRole('button', { name: '删除' }).tap()
  await page.getByRole('alertdialog').getByRole('button', { name: '删除' }).tap()
  await detail.waitFor({ state: 'detached' })
  await expect.poll(sums).toMatch(/46\.30[^]*2,953\.70/)
  await list.getByRole('button', { name: '上个月' }).tap()
  await list.getByText('暂无账单记录').waitFor()
  await expect.poll(sums).toMatch(/2026年02月[^]*0\.00/)
}, 120_000)

test('an invalid amount or a failed save keeps what was typed', async () => {
  const { page } = await journey.signedIn()
  await page.goto('/pages/bill/addBill')
  const entry = screen(page, 'bill/addBill')
  await entry.getByRole('button', { name: '完成' }).tap()
  await page.getByText('请输入大于0的数值').waitFor()
  await type(entry, '7')
  await entry.getByLabel('备注').fill('早饭')
  await page.context().setOffline(true)
  await entry.getByRole('button', { name: '完成' }).tap()
  await page.locator('.toast', { hasText: '网络请求失败' }).waitFor()
  await page.context().setOffline(false)
  expect(await entry.getByLabel('金额').innerText()).toContain('7')
  await entry.getByRole('button', { name: '完成' }).tap()
  await page.getByText('记账成功').waitFor()
})

test('after a save, the list below is loaded once, and changes from another device appear at the next visit', async () => {
  const { page, token } = await journey.signedIn()
  await page.goto('/pages/bill/listBill')
  const [list, entry] = [screen(page, 'bill/listBill'), screen(page, 'bill/addBill')]
  const add = list.getByRole('button', { name: '记一笔' })
  await add.tap()
  await type(entry, '7')
  await page.waitForLoadState('networkidle')
  const asked: string[] = []
  page.on('request', (request) => void asked.push(/modules\/(bill[\w/]+)/.exec(request.url())?.[1] ?? ''))
  await entry.getByRole('button', { name: '完成' }).tap()
  await entry.waitFor({ state: 'detached' })
  await list.getByText('-7.00').first().waitFor()
  await page.waitForLoadState('networkidle')
  expect(asked.filter(Boolean).sort()).toEqual(['bill/appCountByTime', 'bill/appList', 'bill/appUpdate', 'billBook/appList'])

  await add.tap()
  await journey.call('updateBill', { type: 0, amount: 8, time: new Date().toLocaleDateString('sv') }, { token })
  await pressBack(page, 'bill/addBill')
  await list.getByText('-8.00').first().waitFor()
})

test('a bill is added to the book that its list shows, or to the current one if that was deleted', async () => {
  const { page, token } = await journey.signedIn()
  const ask = journey.asking(token)
  const [old, now] = [await ask('updateBillBook', { name: '旧账本' }), await ask('updateBillBook', { name: '新账本' })]
  const [list, entry] = [screen(page, 'bill/listBill'), screen(page, 'bill/addBill')]
  for (const isGone of [false, true]) {
    await ask('setBillBookDefault', { id: old })
    await page.goto('/pages/bill/listBill')
    await list.getByText('旧账本').waitFor()
    await ask('setBillBookDefault', { id: now })
    if (isGone) await journey.call('deleteBillBook', {}, { token, id: old })
    await list.getByRole('button', { name: '记一笔' }).tap()
    await type(entry, '7.5')
    await entry.getByRole('button', { name: '完成' }).tap()
    await list.getByText('新账本').waitFor()
    expect(await ask('listBill', { bookId: isGone ? now : old })).toMatchObject([{ sendAmount: 7.5 }])
  }
  await list.getByText('-7.50').first().waitFor()
})

test('after a reload, a half-finished income still has its type, its category and its amount', async () => {
  const { page, token } = await journey.signedIn()
  for (const name of ['工资', '红包']) await journey.call('updateBillType', { name, type: 0 }, { token })
  await journey.call('updateBillType', { name: '餐饮', type: 1 }, { token })
  await page.goto('/pages/bill/addBill')
  const entry = screen(page, 'bill/addBill')
  await entry.getByRole('tab', { name: '收入' }).tap()
  await entry.getByRole('button', { name: '红包' }).tap()
  await type(entry, '50+8')
  await page.reload()
  await entry.getByRole('button', { name: '红包', pressed: true }).waitFor()
  await type(entry, '=')
  await entry.getByRole('button', { name: '完成' }).tap()
  await page.getByText('记账成功').waitFor()
  const asked = journey.asking(token)
  const [day] = await asked('listBill', { bookId: 0 })
  expect(day).toMatchObject({ receivedAmount: 58, billList: [{ type: 1, itemName: '红包' }] })
})

test('a sum that was being typed when the phone dropped the app is offered the next day, with the day on which it was typed', async () => {
  const { page: yesterday, token } = await journey.signedIn()
  await yesterday.clock.setFixedTime('2026-03-14T20:00:00+08:00')
  await yesterday.goto('/pages/bill/addBill')
  await type(screen(yesterday, 'bill/addBill'), '25+13')
  await yesterday.waitForTimeout(500)
  const page = await yesterday.context().newPage()
  await yesterday.close()
  await page.clock.setFixedTime('2026-03-15T08:00:00+08:00')
  await page.goto('/pages/bill/addBill')
  await page.getByRole('button', { name: '恢复' }).tap()
  const entry = screen(page, 'bill/addBill')
  await entry.getByRole('button', { name: '日期 2026/03/14' }).waitFor()
  await type(entry, '=')
  await entry.getByRole('button', { name: '完成' }).tap()
  await page.getByText('记账成功').waitFor()
  const [day] = await journey.asking(token)('listBill', { bookId: 0, year: 2026 })
  expect(day).toMatchObject({ billList: [{ amount: 38, time: '2026-03-14' }] })
})

test('a book whose choice got no reply can be chosen again after another one', async () => {
  const { page, token } = await journey.signedIn()
  const ask = journey.asking(token)
  for (const name of ['家庭', '生意']) await ask('updateBillBook', { name, category: 'billBook' })
  await page.goto('/pages/bill/accountManager')
  const use = (name: string) => page.getByRole('radio', { name: `使用${name}` }).tap()
  await page.getByText('家庭').waitFor()
  let isCutOff = true
  await page.route('**/billBook/*', (route) => (isCutOff ? route.fetch().then(() => route.abort()) : route.continue()))
  await use('家庭')
  await page.getByText('切换失败').waitFor()
  isCutOff = false
  for (const name of ['生意', '家庭']) {
    await use(name)
    await expect.poll(async () => (await ask('listBillBook', {})).find((book: Kinds['billBook']) => book.checked)?.name).toBe(name)
    await page.waitForTimeout(300)
  }
})
