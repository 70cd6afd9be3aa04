import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { killablePhone } from './killablePhone'
import { pickDay } from './picking'
import { button, formRow, shows } from './reading'
import { fingers, middleOf, swipe } from './touch'

const journey = useJourney()

async function points(page: Page) {
  const counts = []
  for (const colour of ['#ff0000', '#007aff', '#00cc66']) {
    const chart = page.locator('.chart').nth(counts.length)
    await chart.scrollIntoViewIfNeeded()
    await chart.locator('svg').waitFor()
    counts.push(await chart.locator(`path[fill="${colour}"]`).count())
  }
  return counts
}

test('measurements are drawn at the age of the child, and survive a killed browser', async () => {
  const phone = killablePhone(journey, journey.account())
  let page = await phone.start('2025-03-12T07:00:00+08:00')
  await page.goto('/')
  await button(page, '生长曲线').tap()
  await button(page, '添加记录').tap()
  await page.getByText('请至少填写一项测量数据').waitFor()
  await page.getByLabel('身高 (cm)').fill('九十')
  await button(page, '添加记录').tap()
  await page.getByText('请输入有效数字').waitFor()
  await page.getByLabel('身高 (cm)').fill('96')
  await pickDay(formRow(page, '测量日期'), 11)
  await page.reload()
  await button(page, '添加记录').tap()
  await page.getByText('记录添加成功').waitFor()
  await expect.poll(() => points(page)).toEqual([1, 0, 0])
  // What was saved isn't a draft, so the next visit doesn't ask about it.
  for (const path of ['/', '/pages/growth/indexGrowth']) await page.goto(path)
  await button(page, '添加记录').tap()
  await page.getByText('请至少填写一项测量数据').waitFor()
  await phone.kill()

  page = await phone.start('2026-03-10T07:00:00+08:00')
  await page.goto('/pages/growth/addGrowth')
  for (const [label, value] of Object.entries({ 身高: '104', 体重: '16.5', 头围: '50' })) await page.getByLabel(label).fill(value)
  await button(page, '保存').tap()
  await page.getByText('已保存').waitFor()
  await page.goto('/pages/growth/indexGrowth')
  const growth = screen(page, 'growth/indexGrowth')
  await shows(growth, '4岁2月2026-03-10')
  await expect.poll(() => points(page)).toEqual([2, 1, 1])

  // If the child was born a year later, it was too young for the charts when it was first measured.
  await growth.getByText('出生日期').tap()
  await page.getByRole('dialog').getByText('2023').tap()
  await page.locator('.van-picker-column__item--selected', { hasText: '2023' }).waitFor()
  await button(page, '确定').tap()
  await shows(growth, '3岁2月2026-03-10')
  await expect.poll(() => points(page)).toEqual([1, 1, 1])

  const chart = growth.locator('.chart-stage').first()
  await chart.scrollIntoViewIfNeeded()
  const figures = chart.getByText('cm')
  await chart.tap()
  await figures.first().waitFor()
  await swipe(chart, { y: 60, rest: 100 })
  await expect.poll(() => figures.filter({ visible: true }).count()).toBe(0)
  const [{ x, y }, hand] = [await middleOf(chart), await fingers(page)]
  await hand.down({ x: x - 30, y }, { x: x + 30, y })
  for (const reach of [50, 80, 120]) await hand.move({ x: x - reach, y }, { x: x + reach, y })
  await hand.up()
  await expect.poll(() => chart.evaluate((stage) => stage.scrollWidth / stage.clientWidth)).toBeGreaterThan(2)
  expect(await chart.evaluate((stage) => (stage.scrollLeft + stage.clientWidth / 2) / stage.scrollWidth)).toBeCloseTo(0.5, 1)
})
