import type { Locator } from 'playwright-core'
import { expect, onTestFinished, test } from 'vitest'
import { KNOWN_ISBN, openTestLibrary } from '../server/books/read/testLibrary'
import { screen, useJourney } from './journey'
import { scrollTo } from './reading'
import { longPress } from './touch'

const journey = useJourney({ clock: () => new Date('2026-03-14T09:30:00+08:00') })
const button = (within: Pick<Locator, 'getByRole'>, name: string) => within.getByRole('button', { name, exact: true }).first()
const shows = (within: Locator, text: RegExp) => expect.poll(async () => (await within.textContent())!.replace(/\s/g, '')).toMatch(text)

test('a book is added, put on a shelf, read, corrected, quoted and finished', async () => {
  const { page, token } = await journey.signedIn()
  await page.clock.setFixedTime(journey.house.clock())
  await journey.call('updateTypeCommon', { name: '小说 & 100%', category: 'bookshelf' }, { token })
  await page.goto('/')
  await page.getByRole('button', { name: '记阅读' }).tap()
  const [shelf, editor, detail, sitting, sittings, note] = [
    'bookShelf',
    'addBook',
    'bookDetail',
    'addReadProcess',
    'readProcess',
    'addReadNote',
  ].map((name) => screen(page, `read/${name}`)) as [Locator, Locator, Locator, Locator, Locator, Locator]
  await shelf.getByRole('radio', { name: '想读' }).tap()
  await button(shelf, '添加书籍').tap()
  await editor.getByLabel('书名').fill('边城')
  await button(editor, '保存书籍').tap()
  await page.getByText('请输入作者').waitFor()
  await editor.getByLabel('作者').fill('沈从文')
  await editor.getByLabel('总页码').fill('300页')
  await editor.getByRole('button', { name: /^书架/ }).tap()
  await page.getByText('小说 & 100%').tap()
  await button(page, '确定').tap()
  await button(editor, '保存书籍').tap()
  await editor.waitFor({ state: 'detached' })
  await shelf.getByText('边城').waitFor()

  await shelf.getByRole('tab', { name: '书架' }).tap()
  await shelf.getByText('1本').tap()
  await screen(page, 'read/bookShelfMin').getByText('边城').tap()
  async function read(from: string, to: string, pages: number) {
    await button(detail, '记录进度').tap()
    await sitting.getByText('300页').waitFor()
    await expect.poll(() => sitting.getByLabel('开始页码').inputValue()).toBe(from)
    await sitting.getByLabel('结束页码').fill(to)
    await shows(sitting, new RegExp(`本次阅读${pages}页`))
    await button(sitting, '保存进度').tap()
    await sitting.waitFor({ state: 'detached' })
  }
  await read('1', '100', 100)
  await read('101', '350', 200)
  await shows(detail, /已读记录进度.*100%/)
  await button(detail, '查看记录').tap()
  await button(sittings, '删除').tap()
  await button(page, '确定').tap()
  await shows(sittings, /总记录1次/)
  await page.goBack()
  await shows(detail, /正在读.*33\.33%.*阅读页数100页/)

  await button(detail, '记录书摘').tap()
  await note.getByLabel('页码位置').fill('12，15')
  await note.getByLabel('书摘内容').fill('也许明天回来 & #')
  await note.getByLabel('心得体会').fill('等待')
  await button(note, '保存书摘').tap()
  await note.waitFor({ state: 'detached' })
  await button(detail, '更多书摘').tap()
  await button(screen(page, 'read/readNote'), '编辑').tap()
  await note.getByLabel('心得体会').fill('还在等待')
  await button(note, '保存书摘').tap()
  await note.waitFor({ state: 'detached' })
  await shows(screen(page, 'read/readNote'), /共收集书摘1条第12，15页.*也许明天回来&#.*还在等待/)
  await page.goBack()
  // The form is open while the user goes on reading with the other phone.
  const { data: books } = await journey.call('listBook', { status: '' }, { token })
  await button(detail, '记录进度').tap()
  await expect.poll(() => sitting.getByLabel('开始页码').inputValue()).toBe('101')
  const log = { bookId: books[0].id, time: 10, startTime: '2026-03-14 09:40:00', startPage: 101, endPage: 150 }
  const { data: id } = await journey.call('updateBookLog', log, { token })
  await sitting.getByLabel('结束页码').fill('120')
  await button(sitting, '保存进度').tap()
  await page.getByText('已经读到第150页了，请确认页码').waitFor()
  expect(await sitting.getByLabel('开始页码').inputValue()).toBe('151')
  await journey.call('deleteBookLog', {}, { token, id })
  await sitting.getByLabel('结束页码').fill('')
  await page.goBack()
  await read('101', '300', 200)
  await shows(detail, /100%阅读时间1时20分已阅读1天阅读页数300页/)

  await page.goto('/pages/read/bookCount')
  await shows(screen(page, 'read/bookCount'), /新增书籍1阅读页数300正在读0已读完1/)
  await page.goto('/pages/read/bookCalendar')
  await shows(screen(page, 'read/bookCalendar'), /阅读书籍\(本\)1阅读页数300打卡天数1本月累计专注阅读1\.3小时.*2本次记录·共读300页/)

  await page.goto('/pages/read/bookShelf')
  await shelf.getByRole('radio', { name: '已读' }).tap()
  await button(shelf, '网格').tap()
  await longPress(shelf.getByText('边城'))
  await page.getByText('删除书籍').tap()
  await button(page.getByRole('alertdialog'), '删除').tap()
  await shelf.getByText('暂无书籍').waitFor()
  await page.reload()
  await button(shelf, '列表').waitFor()
})

test("a forgotten session of yesterday is saved as its form foretells, and doesn't move the book back", async () => {
  const { page, token } = await journey.signedIn()
  const ask = journey.asking(token)
  const bookId = await ask('updateBook', { name: '边城', author: '沈从文', totalPage: 320 })
  await ask('updateBookLog', { bookId, time: 30, startTime: '2026-03-14 08:00:00', startPage: 1, endPage: 160 })
  await page.goto(`/pages/read/addReadProcess?id=0&bookId=${bookId}&startTime=2026-03-13 21:00:00`)
  const sitting = screen(page, 'read/addReadProcess')
  await expect.poll(() => sitting.getByLabel('开始页码').inputValue()).toBe('161')
  await sitting.getByLabel('结束页码').fill('200')
  await shows(sitting, /总进度将达到50\.0%/)
  await sitting.getByLabel('开始页码').fill('101')
  await sitting.getByLabel('结束页码').fill('130')
  await shows(sitting, /总进度将达到50\.0%/)
  await button(sitting, '保存进度').tap()
  await page.getByText('保存成功').waitFor()
  expect(await ask('detailBook', { id: bookId })).toMatchObject({ currentPage: 160 })
})

test('books are found by keyword and bar code, and the phone only connects to its own server', async () => {
  const library = await openTestLibrary(journey.house.settings)
  onTestFinished(library.close)
  const { page, token } = await journey.signedIn()
  const direct: string[] = []
  page.on('request', (request) => request.url().startsWith(library.url) && direct.push(request.url()))
  await page.addInitScript(
    (codes) => (window.tessalyPlugins = { Scanner: { scan: (_options, done) => done(codes.shift()!) } }),
    [KNOWN_ISBN, '123'],
  )
  await page.goto('/pages/read/bookShelf')
  const [online, hit, editor] = [screen(page, 'read/bookOnline'), screen(page, 'read/bookOnlineDetail'), screen(page, 'read/addBook')]
  async function addBy(way: string) {
    await button(page, '扫码或搜书').tap()
    await page.getByRole('button', { name: way }).tap()
  }
  async function saveAndReturn(screens: number) {
    await button(editor, '保存书籍').tap()
    await page.getByText('已保存到“想读”').waitFor()
    await editor.waitFor({ state: 'detached' })
    for (const left of [hit, online].slice(0, screens)) {
      await button(left, '返回').tap()
      await left.waitFor({ state: 'detached' })
    }
  }

  await addBy('搜索书籍')
  const search = (keyword: string) => online.getByRole('searchbox').fill(keyword)
  await search('broken')
  await online.getByText('图书服务返回的内容无法识别').waitFor()
  await search('没有这本书')
  await online.getByText('未找到相关书籍').waitFor()
  await search('slow')
  await expect.poll(() => library.asked.at(-1)).toContain('slow')
  await search('呐喊')
  await online.getByText('Google Books 找到 2 本').waitFor()
  await search('边城')
  await online.getByText('Open Library 找到 23 本').waitFor()
  await scrollTo(online, online.getByText('边城 20'))
  await scrollTo(online, online.getByText('没有更多了'))
  await online.getByText('边城 1', { exact: true }).tap()
  await hit.getByText('湘西小城的故事。').waitFor()
  await button(hit, '导入书架并编辑').tap()
  await editor.getByText('点击更换封面').waitFor()
  await saveAndReturn(2)

  await addBy('搜索书籍')
  await search('边城')
  await online.getByText('边城 2', { exact: true }).tap()
  await hit.getByText('边城 2').waitFor()
  // This cover only arrives after the book was saved.
  let goOn = () => {}
  const isSaved = new Promise<void>((done) => (goOn = done))
  await page.route(/appCover/, (route) => isSaved.then(() => route.continue()))
  await button(hit, '导入书架并编辑').tap()
  await saveAndReturn(2)
  goOn()

  await addBy('扫码藏书')
  await button(hit, '导入书架并编辑').tap()
  await saveAndReturn(1)
  await addBy('扫码藏书')
  await button(page, '确定').tap()
  expect(await editor.getByLabel('ISBN').inputValue()).toBe('123')
  await editor.getByLabel('书名').fill('无名')
  await page.reload()
  await expect.poll(() => editor.getByLabel('书名').inputValue()).toBe('无名')
  await editor.getByText('添加书籍').waitFor()
  expect(await editor.getByLabel('ISBN').inputValue()).toBe('123')

  const isCopied = { images: expect.stringMatching(/^\/profile\/upload\//) }
  await expect
    .poll(async () => (await journey.call('listBook', {}, { token })).data)
    .toMatchObject([
      { name: '围城', isbn: KNOWN_ISBN, pressDate: '1991-01-01', totalPage: 359, status: 1, type: 1 },
      { name: '边城 2', ...isCopied },
      { name: '边城 1', pressDate: '1934', ...isCopied },
    ])
  expect(direct).toEqual([])
})

test("the bookshelf passes the month to an iPhone's widget", async () => {
  const { page, token } = await journey.signedIn()
  await page.clock.setFixedTime(journey.house.clock())
  await journey.call('updateBook', { name: '边城', author: '沈从文', totalPage: 320, status: 2 }, { token })
  await page.addInitScript(() => {
    window.tessalyPlugins = { TimelineWidget: { syncReadData: (sent) => sessionStorage.setItem('sent', JSON.stringify(sent)) } }
  })
  await page.goto('/pages/read/bookShelf?platform=ios')
  const sent = JSON.parse((await (await page.waitForFunction(() => sessionStorage.getItem('sent'))).jsonValue())!)
  expect(sent.token).toBe(token)
  expect(JSON.parse(sent.data)).toMatchObject({ year: 2026, month: 3, readPages: 320, records: [{ title: '边城', date: '2026-03-14' }] })
})
