import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'

const journey = useJourney()

test('the calendar is shown once there is a diary entry, and the drawer leads to its reminder', async () => {
  const { page, token } = await journey.signedIn()
  await page.clock.setFixedTime('2025-09-30T09:00:00+08:00')
  await page.goto('/pages/fixClass/listFixClass')
  await page.getByText('空空如也').waitFor()

  await journey.call('updateDiary', { content: '<p>夜班</p>', time: '2025-09-29 08:00:00' }, { token })
  await page.getByRole('button', { name: '菜单' }).tap()
  await page.getByRole('button', { name: '替班管理' }).tap()
  await screen(page, 'common/remind').waitFor()
  expect(page.url()).toContain('type=1')
  await page.goBack()

  const asked = page.waitForRequest((request) => request.url().includes('appCountByTime') && !!request.postData()?.includes('2025-10'))
  await page.getByRole('button', { name: '下个月' }).tap()
  await asked
  await page.getByRole('button', { name: /10月6日.*中秋节/ }).waitFor()
})
