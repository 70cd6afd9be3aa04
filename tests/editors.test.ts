import { expect, test } from 'vitest'
import { useJourney } from './journey'

const journey = useJourney()

test('the save button of a long form is in sight on the smallest phone', async () => {
  const { page } = await journey.signedIn()
  await page.setViewportSize({ width: 320, height: 568 })
  for (const editor of ['tarbar/addTimeLine', 'asset/addAsset', 'website/addWebsite']) {
    await page.goto(`/pages/${editor}`)
    const { y, height } = (await page.locator('.save').boundingBox())!
    expect(y + height, editor).toBeLessThanOrEqual(568)
  }
})
