import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { button } from './reading'
import { UNTIL_TOLD } from './slowNetwork'

const journey = useJourney()

const body = (page: Page) => page.getByRole('textbox', { name: '正文' })
const dialog = (page: Page) => page.locator('#layers')
const entries = async (token: string) => (await journey.call('listDiary', {}, { token })).data

async function write(page: Page, text: string) {
  await body(page).tap()
  await page.keyboard.insertText(text)
}
async function use(page: Page, tool: string, choice?: string) {
  if ((await button(page, '插入').getAttribute('aria-pressed')) !== 'true') await button(page, '插入').tap()
  await button(page.locator('.insert'), tool).tap()
  if (choice) await dialog(page).getByText(choice, { exact: true }).tap()
  if (choice) await dialog(page).getByText(choice, { exact: true }).waitFor({ state: 'detached' })
}

test.each(['addDiary', 'addDiaryNew'])('%s loses no text in a reload, a failed save or a failed load', async (name) => {
  const { page, token } = await journey.signedIn()
  await page.goto(`/pages/diary/${name}?id=0&nowTime=2026-02-03`)
  await write(page, '第一句')
  await page.reload()
  await button(page, '恢复').tap()
  await page.route('**/diary/appUpdate', (route) => route.abort(), UNTIL_TOLD)
  await button(screen(page, `diary/${name}`), '返回').tap()
  await page.getByText('保存失败，草稿已保留').waitFor()
  await expect
    .poll(() => entries(token), { timeout: 20_000 })
    .toMatchObject([{ content: '<p>第一句</p>', time: expect.stringMatching(/^2026-02-03 \d\d:\d\d:\d\d$/) }])

  const [{ id, time }] = await entries(token)
  await journey.call('updateDiary', { id, address: '家里' }, { token })
  await page.route('**/diary/detail/*', (route) => route.abort(), { times: 1 })
  await page.goto(`/pages/diary/${name}?id=${id}`)
  await page.getByText('网络请求失败').waitFor()
  expect(await body(page).count()).toBe(0)
  await page.getByRole('button', { name: /重/ }).tap()
  await write(page, '，第二句')
  await button(page, '完成').tap()
  await expect.poll(() => entries(token)).toMatchObject([{ content: '<p>第一句，第二句</p>', time, address: '家里' }])
})

test('blocks are inserted and loaded again, and the current editor keeps their text', async () => {
  const { page, token } = await journey.signedIn()
  await page.goto('/pages/diary/addDiaryNew')
  await write(page, '开头')
  await use(page, '标题', '中标题')
  await use(page, '引用')
  await use(page, '代码', 'json')
  await use(page, '模板', '卡片')
  await use(page, '表格', '确定')
  await use(page, '图片', '远程链接')
  await dialog(page).getByRole('textbox').fill('javascript:alert(1)')
  await page.keyboard.press('Enter')
  await page.getByText('链接格式不正确').waitFor()
  expect(await dialog(page).getByRole('textbox').inputValue()).toBe('javascript:alert(1)')
  await page.goBack()
  await dialog(page).getByRole('textbox').waitFor({ state: 'detached' })
  await use(page, '清空', '取消')
  await body(page).locator('td').tap()
  await page.keyboard.insertText('格子')
  await body(page).locator('pre').tap()
  await page.keyboard.press('End')
  await page.keyboard.type('\nmore')
  await button(page, '完成').tap()
  const content =
    '<p>开头</p><h3>标题</h3><blockquote><p>引用</p></blockquote><pre class="language-json">json code\nmore</pre>' +
    '<div data-box="card"><p>卡片</p><p style="font-size: 12px;">正文</p></div>' +
    '<table data-box="table"><tbody><tr><td><p>格子</p></td></tr></tbody></table>'
  await expect.poll(() => entries(token)).toMatchObject([{ content }])

  const [{ id }] = await entries(token)
  async function addIn(name: string, word: string): Promise<string> {
    // The text has arrived, although the phone doesn't know it. So the user isn't asked about the draft.
    await page.route('**/diary/appUpdate', (route) => route.fetch().then(() => route.abort()), UNTIL_TOLD)
    await page.goto(`/pages/diary/${name}?id=${id}`)
    await button(page, '继续输入').tap()
    await page.keyboard.insertText(word)
    await button(page, '完成').tap()
    await expect.poll(() => entries(token)).toMatchObject([{ content: expect.stringContaining(word) }])
    return (await entries(token))[0].content
  }
  expect(await addIn('addDiaryNew', '再写')).toBe(`${content}<p>再写</p>`)
  const words = (await addIn('addDiaryFinal', '结尾')).split(/<[^>]*>/).filter(Boolean)
  expect(words).toEqual(['开头', '标题', '引用', 'json code', 'more', '卡片', '正文', '格子', '再写', '结尾'])
})

test('a link gets another address, and a selected picture is replaced by an uploaded one', async () => {
  const { page, token } = await journey.signedIn()
  const id = (await journey.call('updateDiary', { content: '<p><a href="https://example.com/a">一个很长的链接</a></p>' }, { token })).data
  await page.goto(`/pages/diary/addDiaryNew?id=${id}`)
  await body(page).getByText('一个很长的链接').tap()
  await use(page, '链接地址')
  await dialog(page).getByRole('textbox').fill('https://example.com/b')
  await page.keyboard.press('Enter')
  await button(page, '继续输入').tap()

  const buffer = await page.screenshot({ clip: { x: 0, y: 0, width: 200, height: 60 } })
  const sources = () =>
    body(page)
      .locator('img[src]')
      .evaluateAll((all) => all.map((picture) => picture.getAttribute('src')))
  async function upload() {
    const chooser = page.waitForEvent('filechooser')
    await use(page, '图片', '本地选取')
    await (await chooser).setFiles({ name: 'a.png', mimeType: 'image/png', buffer })
  }
  await upload()
  await body(page).locator('img[src]').tap()
  const [first] = await sources()
  await upload()
  await expect.poll(sources, { timeout: 20_000 }).toEqual([expect.not.stringContaining(first!)])
  const [second] = await sources()
  await button(page, '完成').tap()
  await expect.poll(() => entries(token)).toMatchObject([{ content: expect.stringContaining(second!) }])
  expect((await entries(token))[0].content).toContain('<a href="https://example.com/b">一个很长的链接</a>')
})

test('a template only replaces the text after a question, and formats are kept', async () => {
  const { page, token } = await journey.signedIn()
  await page.goto('/pages/diary/addDiary')
  await write(page, '已经写的')
  async function takeTemplate(answer: string) {
    await use(page, '模板')
    await page.getByText('今天的三件好事').tap()
    await button(page, '使用模板').tap()
    await button(dialog(page), answer).tap()
  }
  await takeTemplate('取消')
  expect(await body(page).innerText()).toBe('已经写的')
  await takeTemplate('替换')
  await body(page).getByText('感谢的人').waitFor()
  await button(page, '撤销').tap()
  await body(page).getByText('已经写的').tap()
  await page.keyboard.press('Control+a')
  for (const tool of ['段前距', '从右到左', '字间距', '下标', '上标']) await use(page, tool)
  await page.getByRole('button', { name: '上标', pressed: true }).waitFor()
  await button(page, '完成').tap()
  await expect
    .poll(() => entries(token))
    .toMatchObject([
      { content: '<p dir="rtl" style="margin-top: 20px;"><span style="letter-spacing: 2em;"><sup>已经写的</sup></span></p>' },
    ])
})

test('a video is uploaded and a recording linked, and both stay in the current editor and play in the reader', async () => {
  const { page, token } = await journey.signedIn()
  await page.goto('/pages/diary/addDiaryNew')
  const film = await page.evaluate(async () => {
    const canvas = document.createElement('canvas')
    const drawing = setInterval(() => canvas.getContext('2d')!.fillRect(0, 0, 9, 9), 20)
    const recorder = new MediaRecorder(canvas.captureStream(), { mimeType: 'video/webm' })
    const parts: Blob[] = []
    recorder.start(50)
    await new Promise((done) => (recorder.ondataavailable = ({ data }) => parts.push(data) > 5 && new Blob(parts).size > 500 && done(0)))
    clearInterval(drawing)
    return [...new Uint8Array(await new Blob(parts).arrayBuffer())]
  })
  async function upload(buffer: Buffer) {
    const chooser = page.waitForEvent('filechooser')
    await use(page, '视频', '本地选取')
    await (await chooser).setFiles({ name: 'a.webm', mimeType: 'video/webm', buffer })
  }
  async function link(address: string) {
    await use(page, '音频')
    await dialog(page).getByRole('textbox').fill(address)
    await page.keyboard.press('Enter')
    await dialog(page).getByRole('textbox').waitFor({ state: 'detached' })
  }
  await body(page).tap()
  await upload(Buffer.from('<script>alert(1)</script>'))
  await page.getByText('不支持这种视频格式').waitFor()
  await upload(Buffer.from(film))
  await body(page).locator('video').waitFor()
  await link('http://localhost:1/a.mp3')
  await body(page).locator('.player:has(audio)').tap()
  await link('http://localhost:1/b.mp3')
  await button(page, '完成').tap()
  const players =
    '<video src="[^"]+/profile/upload/[^"]+.webm" controls=""></video><audio src="http://localhost:1/b.mp3" controls=""></audio>'
  await expect.poll(() => entries(token)).toMatchObject([{ content: expect.stringMatching(`^${players}$`) }])

  const [{ id }] = await entries(token)
  await page.goto(`/pages/diary/addDiaryFinal?id=${id}`)
  await button(page, '继续输入').tap()
  await page.keyboard.type('x结尾')
  await button(page, '完成').tap()
  await expect.poll(() => entries(token)).toMatchObject([{ content: expect.stringMatching(`^${players}<p.*x结尾`) }])

  await page.goto('/pages/diary/listDiary')
  await page.getByText('[视频]').tap()
  await expect.poll(() => page.locator('video[controls]').evaluate((video: HTMLVideoElement) => video.videoWidth)).toBe(300)
})

test("a stored player doesn't start by itself or run any code", async () => {
  const { page, token } = await journey.signedIn()
  const content =
    '<p>甲</p><video autoplay onerror="alert(1)" poster="x"><source src="http://localhost:1/a.mp4"></video>' +
    '<audio src="javascript:alert(1)"></audio><video src="data:image/png;base64,AA"></video>'
  const id = (await journey.call('updateDiary', { content }, { token })).data
  await page.goto(`/pages/diary/diaryDetail?id=${id}`)
  expect(await page.locator('.rich-view').innerHTML()).toBe(
    '<p>甲</p><video src="http://localhost:1/a.mp4" controls="" playsinline="" preload="metadata"></video>',
  )
})
