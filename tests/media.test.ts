import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { pickFiles, png } from './picking'
import { button, shows } from './reading'

const journey = useJourney()

test('for a series over several days and a film, the list, the detail, the calendar and the statistics match', async () => {
  const { page, token } = await journey.signedIn()
  await page.clock.setSystemTime('2024-02-28T21:00:00+08:00')
  await button(page, '影音剧').tap()
  const list = screen(page, 'media/listMedia')
  const editor = screen(page, 'media/addMedia')
  const detail = screen(page, 'media/mediaDetail')
  const sheet = page.getByRole('dialog')

  await list.getByRole('tab', { name: '想看' }).tap()
  await button(list, '添加记录').tap()
  await button(editor, '保存记录').tap()
  await page.getByText('请输入影视名称').waitFor()
  await editor.getByRole('radio', { name: '电视剧' }).tap()
  await editor.getByLabel('名称').fill('小镇食堂')
  await editor.getByLabel('时长').fill('45')
  await editor.getByLabel('总集数').fill('2')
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
  await list.getByRole('tab', { name: '全部' }).tap()
  await shows(list, '2/2集')

  await list.getByRole('searchbox').fill('长街')
  await list.getByText('未找到相关影视').waitFor()
  await list.getByRole('searchbox').fill('')

  await button(list, '观影日历').tap()
  const calendar = screen(page, 'media/mediaCalendar')
  await calendar.locator('[data-day="2024-02-28"]:enabled').tap()
  await button(calendar, '添加影视').tap()
  await editor.getByLabel('名称').fill('长街灯火')
  await editor.getByLabel('时长').fill('90')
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
  await button(detail, '记录').tap()
  // Its minutes already count on the day before.
  expect(await sheet.getByRole('textbox', { name: '观看时长' }).inputValue()).toBe('0')
  await button(sheet, '取消').tap()
  await button(detail, '删除影视').tap()
  await button(page, '删除').tap()
  await shows(stats, '1.5小时')
})

test("if a poster can't be uploaded, the old one stays", async () => {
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
    // The picture could still be sent again.
    if (meanwhile) await button(page, '确定').tap()
    await page.getByText('保存成功').waitFor()
    return (await journey.call('detailsVideo', { id }, { token })).data.images
  }
  const poster = await changePoster('图片上传成功')
  expect(poster).not.toBe('')
  await page.route('**/common/upload', (route) => route.fulfill({ json: { code: 500, msg: '空间已满' } }))
  expect(await changePoster('空间已满')).toBe(poster)
  await page.route('**/common/upload', (route) => route.fulfill({ body: '<html>' }))
  expect(await changePoster('服务器返回异常，请重试')).toBe(poster)

  // If the server never answers an upload, the record can still be saved.
  await page.route('**/common/upload', () => {})
  const standStill = async () => {
    await editor.getByText('上传中', { exact: true }).waitFor()
    await page.clock.runFor(60_000)
  }
  expect(await changePoster('上传超时，请检查网络后重试', standStill)).toBe(poster)
})

test('a show that another device has deleted disappears here, too, with a message', async () => {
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

test.each([
  ['想看', '已看', { status: 2 }],
  ['想看', '在看', { status: 2 }],
  ['在看', '已看', { status: 0, type: 1 }],
  ['在看', '已看', { status: 0, type: 4 }],
  ['弃剧', '已看', { status: 3 }],
])(
  'a show from %s is %s from the day when it is marked so, and one that was marked by mistake keeps its day',
  async (status, marked, values) => {
    const { page, token } = await journey.signedIn()
    const id = await journey.asking(token)('updateVideo', { name: '小镇食堂', ...values, watchDate: '2023-10-01' })
    await page.goto(`/pages/media/addMedia?id=${id}`)
    const editor = screen(page, 'media/addMedia')
    await shows(editor, '观看日期2023-10-01')
    await editor.getByRole('radio', { name: marked }).tap()
    await editor.getByText('2023-10-01').waitFor({ state: 'detached' })
    await editor.getByRole('radio', { name: status }).tap()
    await shows(editor, '观看日期2023-10-01')
  },
)

test('a watched show that was given up by mistake on the same day keeps the day on which it was watched', async () => {
  const { page, token } = await journey.signedIn()
  const call = journey.asking(token)
  const id = await call('updateVideo', { name: '小镇食堂', status: 1, watchDate: '2023-10-01' })
  // Changes in the same second would be a single one.
  await page.waitForTimeout(1000)
  await call('updateVideo', { id, status: 3 })
  await page.goto(`/pages/media/addMedia?id=${id}`)
  const editor = screen(page, 'media/addMedia')
  await editor.getByRole('radio', { name: '已看' }).tap()
  await button(editor, '保存记录').tap()
  await page.getByText('保存成功').waitFor()
  expect(await call('detailsVideo', { id })).toMatchObject({ status: 1, watchDate: '2023-10-01' })
})

test("an outdated screen continues from the progress on the other phone, and doesn't undo it", async () => {
  const { page, token } = await journey.signedIn()
  const call = journey.asking(token)
  const id = await call('updateVideo', { name: '小镇食堂', type: 1, status: 2, totalEpisodes: 12, watchDate: '2023-10-01' })
  const watch = (episode: number) => call('updateVideoLog', { videoId: id, time: '2024-02-28', episode })
  await page.goto(`/pages/media/mediaDetail?id=${id}`)
  const [detail, editor] = [screen(page, 'media/mediaDetail'), screen(page, 'media/addMedia')]
  const sheet = page.getByRole('dialog')
  const episode = sheet.getByRole('textbox', { name: '观看集数' })
  await button(detail, '更新').waitFor()

  await watch(8)
  await button(detail, '更新').tap()
  await expect.poll(() => episode.inputValue()).toBe('9')
  await watch(9)
  await button(sheet, '保存记录').tap()
  await page.getByText('已经看到第9集了，请确认集数').waitFor()
  await button(sheet, '保存记录').tap()
  await shows(detail, '10/12集')

  await call('updateVideo', { id, comment: '好看' })
  await detail.getByText('暂无观后感，点击添加').tap()
  await sheet.getByRole('textbox').fill('想吃面')
  await button(sheet, '保存观后感').tap()
  await button(page.getByRole('alertdialog'), '保存这里的').tap()
  await shows(detail, '我的观后感修改想吃面')

  const wish = await call('updateVideo', { name: '长街灯火', status: 2, watchDate: '2023-10-01' })
  await page.goto(`/pages/media/addMedia?id=${wish}`)
  await editor.getByRole('radio', { name: '已看' }).tap()
  await call('updateVideo', { id: wish, status: 1, watchDate: '2024-02-10' })
  await button(editor, '保存记录').tap()
  await page.getByText('保存成功').waitFor()
  expect(await call('detailsVideo', { id: wish })).toMatchObject({ status: 1, watchDate: '2024-02-10' })
})
