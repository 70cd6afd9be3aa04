import { readFileSync } from 'node:fs'
import type { Locator } from 'playwright-core'
import { readSheet } from 'read-excel-file/node'
import { expect, test } from 'vitest'
import { screen, useJourney } from '../journey'

const TODAY = '2024-02-29T20:00:00+08:00'
const journey = useJourney({ clock: () => new Date(TODAY) })

interface Bill {
  time: string
  type: 0 | 1
  cents: number
  category: string
}
const sum = (bills: Bill[], type: number, where: (bill: Bill) => boolean = () => true) =>
  bills.filter((bill) => bill.type === type && where(bill)).reduce((cents, bill) => cents + bill.cents, 0)
const cents = (text: string) => Math.round(Number(text.replace(/[^\d.-]/g, '')) * 100)
const centsOf = async (places: Locator) => (await places.allTextContents()).map(cents)

test('the list, the calendar, the statistics, a category and the workbook show the same sums for February of a leap year and for the whole year', async () => {
  const { page, token } = await journey.signedIn()
  await page.clock.setFixedTime(TODAY)
  const call = journey.asking(token)
  const bookId = await call('updateBillBook', { name: '家', budget: 200 })
  await call('setBillBookDefault', { id: bookId })
  const categories = { 餐饮: 0, 交通: 0, 工资: 0 } as Record<string, number>
  for (const name in categories) categories[name] = await call('updateBillType', { name, type: name === '工资' ? 0 : 1 })

  // Every fifth day of the year and each day in February has bills whose sums have binary rounding errors.
  const bills: Bill[] = []
  for (let day = new Date('2024-01-01'); day < new Date('2025-01-01'); day.setUTCDate(day.getUTCDate() + 1)) {
    const time = day.toISOString().slice(0, 10)
    const n = bills.length
    if (time.startsWith('2024-02') || day.getUTCDate() % 5 === 0)
      bills.push({ time, type: 0, cents: 110 + ((n * 37) % 9000), category: n % 3 ? '餐饮' : '交通' })
    if (time.endsWith('-10')) bills.push({ time, type: 1, cents: 500_010, category: '工资' })
  }
  for (const { time, type, cents, category } of bills)
    await call('updateBill', { bookId, time, type, amount: cents / 100, itemId: categories[category] })
  await call('updateBill', { bookId: 0, time: '2024-02-10', amount: 777 })
  const february = bills.filter(({ time }) => time.startsWith('2024-02'))
  const [out, income] = [sum(february, 0), sum(february, 1)]

  await page.goto('/pages/bill/listBill')
  const list = screen(page, 'bill/listBill')
  await expect.poll(async () => cents(await list.locator('strong').innerText())).toBe(out)
  await expect.poll(async () => (await centsOf(list.locator('.bill .amount'))).reduce((a, b) => a + b)).toBe(income - out)

  await list.getByRole('button', { name: '日历' }).tap()
  const calendar = screen(page, 'bill/billCanlendar')
  await expect.poll(() => centsOf(calendar.locator('dd'))).toEqual([out, income, income - out])
  const inView = calendar.locator('.ring-page:not([inert])')
  const days = await centsOf(inView.locator('.amount'))
  expect([days.length, days.reduce((a, b) => a + b)]).toEqual([29, -out])
  await calendar.getByRole('tab', { name: '结余' }).tap()
  const balance = await inView.locator('[data-day="2024-02-10"] .amount').innerText()
  expect(cents(balance)).toBe(500_010 - sum(february, 0, ({ time }) => time === '2024-02-10'))
  // Today's bills are below the calendar. A tap shows those of another day, and an arrow those of another month.
  await calendar.getByText('2024年02月29日').waitFor()
  await calendar.getByRole('button', { name: '今' }).waitFor()
  await inView.locator('[data-day="2024-02-10"]').tap()
  await calendar.getByText('工资').waitFor()
  await calendar.getByRole('button', { name: '下个月' }).tap()
  await calendar.getByText('2024年03月01日').waitFor()
  await calendar.getByText('该日期没有收支记录').waitFor()
  const march = bills.filter(({ time }) => time.startsWith('2024-03'))
  await expect.poll(() => centsOf(calendar.locator('dd'))).toEqual([sum(march, 0), sum(march, 1), sum(march, 1) - sum(march, 0)])
  await page.goBack()

  await list.getByRole('button', { name: '统计' }).tap()
  const statistics = screen(page, 'bill/count')
  await expect.poll(() => centsOf(statistics.locator('dd'))).toEqual([out, income, income - out])
  await statistics.getByText(`超支 ¥${(out - 20_000) / 100}`).waitFor()
  const shares = await centsOf(statistics.locator('.share b'))
  expect(shares).toEqual([...[sum(february, 0, (b) => b.category === '餐饮'), sum(february, 0, (b) => b.category === '交通')], income])
  await statistics.getByRole('img', { name: '支出的分类' }).getByText('支出').waitFor()
  await statistics.getByRole('tab', { name: '年度' }).tap()
  const [allOut, allIn] = [sum(bills, 0), sum(bills, 1)]
  expect(await centsOf(statistics.locator('dd'))).toEqual([allOut, allIn, allIn - allOut])
  const months = await centsOf(statistics.locator('td:nth-child(3)'))
  expect(months).toEqual(
    Array.from({ length: 12 }, (_, i) => sum(bills, 0, ({ time }) => time.slice(5, 7) === String(i + 1).padStart(2, '0'))),
  )
  await statistics.getByText('预算线').waitFor()

  await statistics.getByRole('tab', { name: '月度' }).tap()
  await statistics.getByRole('button', { name: '交通' }).tap()
  const category = screen(page, 'bill/listBillItems')
  const traffic = february.filter((bill) => bill.category === '交通')
  await expect.poll(() => category.locator('dd').allInnerTexts()).toHaveLength(2)
  await expect.poll(async () => Number(await category.locator('dd').first().innerText())).toBe(traffic.length)
  expect(cents(await category.locator('dd').last().innerText())).toBe(sum(traffic, 0))

  await page.goto('/pages/bill/accountManager')
  const books = screen(page, 'bill/accountManager')
  await books.getByRole('button', { name: '导出', exact: true }).last().tap()
  const sheet = page.getByRole('dialog')
  await sheet.getByRole('button', { name: '点击选择年份' }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await sheet.getByText('将导出「家」2024年的账单数据为 Excel 文件').waitFor()
  await sheet.getByRole('button', { name: '2月', exact: true }).tap()

  // If the export is refused, nothing is saved, and the choice stays.
  let downloads = 0
  page.on('download', () => downloads++)
  await page.route('**/appExport', (route) => route.fulfill({ json: { code: 500, msg: '记录不存在', data: null } }), { times: 1 })
  await sheet.getByRole('button', { name: '导出 Excel' }).tap()
  await page.getByText('导出失败: 500').waitFor()
  expect(downloads).toBe(0)
  const [file] = await Promise.all([page.waitForEvent('download'), sheet.getByRole('button', { name: '导出 Excel' }).tap()])
  expect(file.suggestedFilename()).toMatch(/^Bill_\d+\.xlsx$/)
  const lines = (await readSheet(readFileSync(await file.path()))).slice(1)
  const written = lines.reduce((total, [, type, , , amount]) => total + (type === '收入' ? 1 : -1) * Math.round(Number(amount) * 100), 0)
  expect([lines.length, written]).toEqual([february.length, income - out])
})

test('only an iPhone gets the month of bills for its home-screen widget', async () => {
  for (const [platform, calls] of [
    ['ios', 1],
    ['android', 0],
  ] as const) {
    const { page, token } = await journey.signedIn()
    await journey.call('updateBill', { time: '2024-02-29', amount: 6 }, { token })
    await page.addInitScript(() => {
      const synced: unknown[] = []
      Object.assign(window, { synced, tessalyPlugins: { TimelineWidget: { syncBillData: (data: unknown) => synced.push(data) } } })
    })
    await page.clock.setFixedTime(TODAY)
    await page.goto(`/pages/bill/listBill?platform=${platform}`)
    await screen(page, 'bill/listBill').locator('.bill').waitFor()
    const synced = (await page.evaluate('synced')) as { data: string; token: string }[]
    expect(synced).toHaveLength(calls)
    if (calls) {
      expect(synced[0]!.token).toBe(token)
      expect(JSON.parse(synced[0]!.data)).toMatchObject({ year: 2024, month: 2, todayExpense: 6, records: [{ name: '未分类', amount: 6 }] })
    }
  }
})

test("the statistics of expenses without a category don't include incomes without one", async () => {
  const { page, token } = await journey.signedIn()
  await page.clock.setFixedTime(TODAY)
  for (const [type, amount] of [25, 8000].entries()) await journey.call('updateBill', { time: '2024-02-10', type, amount }, { token })
  await page.goto('/pages/bill/count')
  await screen(page, 'bill/count').getByRole('button', { name: '未分类' }).first().tap()
  await expect.poll(() => screen(page, 'bill/listBillItems').locator('dd').allInnerTexts()).toEqual(['1', '¥25.00'])
})
