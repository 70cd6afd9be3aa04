import { expect, test } from 'vitest'
import { useJourney } from './journey'

/* What browsers do differently on an iPhone than on Android. */

const journey = useJourney()

test('a picture is saved to the album through the share menu, which only opens right after a tap', async () => {
  const { page } = await journey.signedIn()
  await page.addInitScript(() => {
    const tries: string[] = []
    Object.assign(navigator, {
      tries,
      canShare: () => true,
      async share({ files }: { files: File[] }) {
        if (tries.push(files[0]!.type) === 1) throw new DOMException('The tap was long ago', 'NotAllowedError')
      },
    })
  })
  await page.goto('/pages/mood/listMood?platform=ios')
  await page.getByRole('button', { name: '分享' }).tap()
  await page.getByRole('button', { name: '保存到相册' }).tap()
  await page.getByRole('alertdialog', { name: '图片已生成' }).getByRole('button', { name: '保存' }).tap()
  await expect.poll(() => page.evaluate(() => Reflect.get(navigator, 'tries'))).toEqual(['image/png', 'image/png'])
  expect(await page.getByText('已保存到相册').count()).toBe(0)
})

test('a book that is stored on the phone first recommends the home screen, but only once', async () => {
  const { page } = await journey.signedIn()
  const advice = page.getByRole('alertdialog', { name: '先添加到主屏幕' })
  await page.goto('/pages/growth/indexGrowth?platform=ios')
  await advice.getByRole('button', { name: '知道了' }).tap()
  await page.goto('/pages/tenday/tendayList')
  await page.getByRole('button', { name: '新建目标' }).tap()
  expect(await advice.count()).toBe(0)
})
