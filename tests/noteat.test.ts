import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'

const journey = useJourney()

test('the fast is right after a long sleep, a pause and a reload, and the checklist changes with the week', async () => {
  const { page } = await journey.signedIn()
  const at = (moment: string) => page.clock.setFixedTime(`2026-03-${moment.replace(' ', 'T')}+08:00`)
  const fast = screen(page, 'noteat/noteat')
  const button = (name: string) => fast.getByRole('button', { name })
  const shows = (...times: string[]) => expect.poll(() => fast.locator('dd').allTextContents()).toEqual(times)

  await at('10 10:30:45')
  await page.getByRole('button', { name: '轻断食' }).tap()
  await shows('01:30:00', '06:30:00')
  await fast.getByText('当前模式: 16:8 | 进食比例:19%').waitFor()
  await at('10 19:30:45')
  await page.getByText('进入禁食时间').waitFor()
  await shows('02:30:00', '13:30:00')

  await button('暂停').tap()
  await at('10 19:40:45')
  await fast.getByText('当前时间: 19:40').waitFor()
  await button('继续').tap()
  await at('10 19:41:45')
  await shows('02:31:00', '13:29:00')
  await button('重置').tap()
  await shows('02:41:00', '13:19:00')

  await button('16:8').tap()
  await page.getByRole('button', { name: 'OMAD' }).tap()
  await fast.getByRole('radio', { name: '晚睡型 12:00 – 13:00' }).tap()
  await shows('06:41:00', '16:19:00')
  await button('周二 ● 待进行').tap()
  await button('周一 ● 待进行').tap()
  await button('周一 ● 已完成').tap()
  await button('周一 ● 未完成').waitFor()
  expect(await button('周三').isDisabled()).toBe(true)

  await at('15 23:59:00')
  await page.reload()
  await shows('10:59:00', '12:01:00')
  await button('周二 ● 已完成').waitFor()
  await at('16 08:00:00')
  await page.reload()
  await button('周一 ● 待进行').tap()
  await button('周一 ● 已完成').waitFor()
  expect(await button('待进行').count()).toBe(6)
})
