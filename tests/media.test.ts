import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { pickFiles, png } from './picking'
import { button, shows } from './reading'

const journey = useJourney()

test('a series over several days and a film in one: list, detail, calendar and statistics agree', async () => {
  const { page, token } = await journey.signedIn()
  await page.clock.setSystemTime('2024-02-28T21:00:00+08:00')
  await button(page, '影音剧').tap()
  const list = screen(page, 'media/listMedia')
  const editor = screen(page, 'media/addMedia')
  const detail = screen(page, 'media/mediaDetail')
  const sheet = page.getByRole('dialog')

  await button(list, '添加记录').tap()
  await button(editor, '保存记录').tap()
  await page.getByText('请输入影视名称').waitFor()
  await editor.getByRole('radio', { name: '电视剧' }).tap()
  await editor.getByLabel('名称').fill('小镇食堂')
  await editor.getByLabel('时长').fill('45')
  await editor.getByLabel('总集数').fill('2')
  await editor.getByRole('radio', { name: '想看' }).tap()
  await button(editor, '保存记录').tap()
  await list.getByText('小镇食堂').tap()
  await button(detail, '更新').tap()
  await button(sheet, '保存记录').tap()
  await shows(detail, '1/2集50%')
  await shows(detail, '在看')

  await page.clock.setSystemTime('2024-02-29T21:00:00+08:00')
  await button(detail, '记录').tap()
  await sheet.getByRole('switch').tap()
  await page.route('**/videoLog/appUpdate', (route) => route.fulfill({ json: { code: 500, msg: '稍后再试' } }), { times: 1 })
  await button(sheet, '保存记录').tap()
  await page.getByText('稍后再试').waitFor()
  await button(sheet, '保存记录').tap()
  await shows(detail, '已完结啦')
  expect((await journey.call('listVideoLog', {}, { token })).data).toHaveLength(2)
  await button(detail, '返回').tap()
  await shows(list, '2/2集')

  await button(list, '观影日历').tap()
  const calendar = screen(page, 'media/mediaCalendar')
  await calendar.locator('[data-day="2024-02-28"]:enabled').tap()
  await button(calendar, '添加影视').tap()
  await editor.getByLabel('名称').fill('长街灯火')
  await editor.getByLabel('时长').fill('90')
  await editor.getByRole('radio', { name: '已看' }).tap()
  await editor.getByRole('radio', { name: '5星' }).tap()
  await button(editor, '保存记录').tap()
  await editor.waitFor({ state: 'detached' })
  await shows(calendar, '2条记录·共2小时15分钟')
  await shows(calendar, '本月观影时长约3小时')
  await button(calendar, '返回').tap()
  await shows(list, '已看2')

  await button(list, '观影统计').tap()
  const stats = screen(page, 'media/mediaStats')
  await shows(stats, '观看总数2部')
  await shows(stats, '3.0小时约0.1天')
  await stats.getByText('长街灯火').tap()
  await button(detail, '删除影视').tap()
  await button(page, '删除').tap()
  await shows(stats, '1.5小时')
})

test('a poster that fails to upload leaves the old one', async () => {
  const { page, token } = await journey.signedIn()
  const { data: id } = await journey.call('updateVideo', { name: '长街灯火' }, { token })
  const editor = screen(page, 'media/addMedia')
  const picture = await page.screenshot()
  await page.clock.install()
  async function changePoster(told: string, meanwhile?: () => Promise<unknown>) {
    await page.goto(`/pages/media/addMedia?id=${id}`)
    await pickFiles(button(editor, '选择图片'), png(picture))
    await page.locator('.cropper-crop-box').waitFor()
    await button(page, '完成').tap()
    await meanwhile?.()
    await page.getByText(told).waitFor()
    await button(editor, '保存记录').tap()
    await page.getByText('保存成功').waitFor()
    return (await journey.call('detailsVideo', { id }, { token })).data.images
  }
  const poster = await changePoster('图片上传成功')
  expect(poster).not.toBe('')
  await page.route('**/common/upload', (route) => route.fulfill({ json: { code: 500, msg: '空间已满' } }))
  expect(await changePoster('空间已满')).toBe(poster)
  await page.route('**/common/upload', (route) => route.fulfill({ body: '<html>' }))
  expect(await changePoster('服务器返回异常，请重试')).toBe(poster)

  // An upload that is never answered doesn't hold up the save for ever.
  await page.route('**/common/upload', () => {})
  const standStill = async () => {
    await editor.getByText('上传中', { exact: true }).waitFor()
    await page.clock.fastForward(32_000)
  }
  expect(await changePoster('上传超时，请检查网络后重试', standStill)).toBe(poster)
})

test('a show that another device has deleted is gone here too, with a word', async () => {
  const { page, token } = await journey.signedIn()
  const call = journey.asking(token)
  const id = await call('updateVideo', { name: '小镇食堂' })
  await page.goto('/pages/media/listMedia')
  const [list, detail] = [screen(page, 'media/listMedia'), screen(page, 'media/mediaDetail')]
  await list.getByText('小镇食堂').tap()
  await button(detail, '编辑影视').tap()
  await button(screen(page, 'media/addMedia'), '保存记录').waitFor()
  await call('deleteVideo', { id })
  await page.goBack()
  await detail.getByText('它可能已在别处删除').waitFor()
  expect(await button(detail, '编辑影视').count()).toBe(0)
  await page.goBack()
  await list.getByText('小镇食堂').waitFor({ state: 'detached' })
})

test('a wish that was ticked off by a slip keeps its day', async () => {
  const { page, token } = await journey.signedIn()
  const id = await journey.asking(token)('updateVideo', { name: '小镇食堂', status: 2, watchDate: '2023-10-01' })
  await page.goto(`/pages/media/addMedia?id=${id}`)
  const editor = screen(page, 'media/addMedia')
  await shows(editor, '观看日期2023-10-01')
  await editor.getByRole('radio', { name: '已看' }).tap()
  await editor.getByText('2023-10-01').waitFor({ state: 'detached' })
  await editor.getByRole('radio', { name: '想看' }).tap()
  await shows(editor, '观看日期2023-10-01')
})
