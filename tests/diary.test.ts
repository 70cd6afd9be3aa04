/*
 * Plays through the diary in a browser page: writing, reading, searching, exporting and deleting,
 * and what happens when the network, the sign-in or the page itself fails. The tests sign in,
 * prepare entries by direct calls, act on the page, and finally compare the stored entries with
 * what was typed. Some of them hold back or refuse requests to stop the app in a state that would
 * otherwise pass too quickly to be seen. Fixed waits stand before steps that depend on something
 * the page doesn't show, such as a draft being written.
 */
import { readFileSync } from 'node:fs'
import mammoth from 'mammoth'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { addDays, dayOf } from '../model/day'
import { issueToken } from '../server/account/signIn'
import { sql } from '../server/store'
import { slowNetwork } from './slowNetwork'
import { screen, useJourney } from './journey'
import { png } from './picking'
import { doubleTap } from './touch'

const journey = useJourney()

/**
 * Returns the texts in the order of the list, newest first. Tags are replaced by nothing, so the
 * texts of neighbouring paragraphs run together.
 */
const entriesOf = async (token: string) =>
  (await journey.call('listDiary', {}, { token })).data.map(({ content }: { content: string }) => content.replace(/<[^>]*>/g, ''))

/** Opens the editor for a new entry and types. */
async function write(page: Page, text: string) {
  await screen(page, 'diary/listDiary').getByRole('button', { name: '写日记' }).tap()
  const editor = screen(page, 'diary/addDiaryFinal')
  await editor.locator('.ProseMirror').tap()
  await page.keyboard.type(text)
  return editor
}

test('an entry is written, found, read, changed, exported and deleted', async () => {
  const { page, token } = await journey.signedIn()
  // The text is shown, but nothing in it runs.
  const hostile = `<p onclick="hacked=1">旧信<img src="x" onerror="hacked=1"><svg onload="hacked=1"></svg><script>hacked=1</script></p>`
  // The old date puts this entry before the one written below, so the reader's numbering is known:
  // this is 1, the new one 2.
  await journey.call('updateDiary', { content: hostile, time: '2025-02-28 10:00:00' }, { token })

  await page.getByRole('button', { name: '日记' }).tap()
  const list = screen(page, 'diary/listDiary')
  await list.getByText('今天还没有写日记').first().waitFor()
  let editor = await write(page, '河面很安静')
  await editor.getByRole('button', { name: '添加位置' }).tap()
  await page.getByPlaceholder('请输入位置信息').fill('河滨路')
  await page.getByRole('button', { name: '保存', exact: true }).tap()
  await editor.getByRole('button', { name: '完成' }).tap()
  await list.getByText('河面很安静').waitFor()

  await list.getByPlaceholder('搜索日记内容...').fill('安静')
  await list.getByText('河面很安静').tap()
  const reader = screen(page, 'common/recordReader')
  // After a search, the reader only goes through what was found, so it counts one entry although
  // two exist.
  await reader.getByText('第 1 篇 / 共 1 篇').waitFor()
  await reader.getByText('河滨路').waitFor()
  await reader.getByRole('button', { name: '编辑' }).tap()
  editor = screen(page, 'diary/addDiaryFinal')
  await editor.getByText('河面很安静').tap()
  await page.keyboard.press('End')
  await page.keyboard.type('，有风')
  // Going back saves the changes, just as 完成 does.
  await editor.getByRole('button', { name: '返回' }).tap()
  await reader.getByText('河面很安静，有风').waitFor()
  await reader.getByRole('button', { name: '返回' }).tap()

  // Without a search, the reader goes through all entries, starting with the oldest.
  await list.getByRole('button', { name: '清除' }).tap()
  await list.getByText('河面很安静，有风').tap()
  await reader.getByText('第 2 篇 / 共 2 篇').waitFor()
  await reader.getByRole('button', { name: '上一篇' }).tap()
  await reader.getByText('旧信').waitFor()
  // If the phone drops the page, the user continues there.
  await page.reload()
  await reader.getByText('旧信').waitFor()
  await reader.getByRole('button', { name: '返回' }).tap()

  await list.getByRole('button', { name: '菜单' }).tap()
  await page.getByRole('button', { name: '历史日记' }).tap()
  const history = screen(page, 'diary/listDiaryHis')
  await history.getByText('共 2 篇日记').waitFor()
  // Opening a filter and closing it again doesn't change the search.
  await history.getByRole('button', { name: '筛选' }).tap()
  await page.getByRole('radio', { name: '有图片' }).tap()
  await page.getByRole('button', { name: '关闭' }).tap()
  // The space at the end has to be ignored, both for finding the entry and for the part that is
  // marked.
  await history.getByPlaceholder('搜索日记内容...').fill('旧 ')
  await page.keyboard.press('Enter')
  await history.getByText('共 1 篇日记').waitFor()
  expect(await history.locator('mark').allTextContents()).toEqual(['旧'])
  await history.getByRole('button', { name: '返回' }).tap()

  await list.getByRole('button', { name: '菜单' }).tap()
  await page.getByRole('button', { name: '导出日记' }).tap()
  const chooser = screen(page, 'diary/export')
  // The order of these two taps counts: the document is expected to begin with the older entry,
  // while choosing all in a later test gives the newest first.
  await chooser.getByRole('checkbox').last().tap()
  await chooser.getByRole('checkbox').first().tap()
  const download = page.waitForEvent('download')
  await chooser.getByRole('button', { name: '导出选中日记 (2)' }).tap()
  // The export is a Word document, so its plain text has to be extracted before it can be
  // compared.
  const { value: text } = await mammoth.extractRawText({ buffer: readFileSync(await (await download).path()) })
  expect(text).toMatch(/2025年2月28日 周五 10:00\s+旧信[^]*河滨路\s+河面很安静，有风/)

  await chooser.getByText('旧信').tap()
  const detail = screen(page, 'diary/diaryDetail')
  await detail.getByRole('button', { name: '更多' }).tap()
  await page.getByRole('button', { name: '删除日记' }).tap()
  await page.getByRole('button', { name: '确认删除' }).tap()
  // Deleting in the detail screen leads back to the export screen, whose list must have dropped
  // the entry without being reloaded.
  await chooser.getByText('旧信').waitFor({ state: 'detached' })
  expect(await entriesOf(token)).toEqual(['河面很安静，有风'])
  // Each handler in the old entry would have set this property on window. By now the entry has
  // been shown in several screens.
  expect(await page.evaluate(() => 'hacked' in window)).toBe(false)
})

test('all entries count from the start, while the older ones wait for their texts', async () => {
  const { page, token } = await journey.signedIn()
  const list = screen(page, 'diary/listDiary')
  await page.goto('/')
  const tile = page.getByRole('button', { name: '日记', exact: true })
  await tile.tap()
  // This visit leaves the phone with a diary that it knows as empty, before the entries are
  // created behind its back.
  await list.getByText('今天还没有写日记').first().waitFor()
  await page.goBack()
  const today = dayOf(new Date())
  for (let age = 0; age < 45; age++)
    await journey.call('updateDiary', { content: `<p>${age}天前</p>`, time: `${addDays(today, -age)} 08:00:00` }, { token })
  // The phone only knows the empty diary, and these were written on another one.
  await tile.tap()
  // Without exact, 0天前 would also match 10天前, 20天前 and others.
  await list.getByText('0天前', { exact: true }).waitFor()

  let arrive!: () => void
  const arrives = new Promise<void>((done) => (arrive = done))
  // Holds back the requests for the list without a limit, while those with a limit pass. This
  // keeps the app in the state where it knows the newest entries in full and the older ones only
  // by number.
  await page.route(
    ({ pathname, searchParams }) => pathname.endsWith('/diary/appList') && !searchParams.has('limit'),
    (route) => arrives.then(() => route.continue()),
  )
  await page.goto('/pages/diary/listDiary')
  await list.getByText('0天前', { exact: true }).tap()
  await screen(page, 'common/recordReader').getByText('第 45 篇 / 共 45 篇').waitFor()
  await page.goBack()

  await list.getByRole('button', { name: '菜单' }).tap()
  await page.getByRole('button', { name: '历史日记' }).tap()
  const history = screen(page, 'diary/listDiaryHis')
  await history.getByText('共 45 篇日记').waitFor()
  // This is the oldest of the 45 entries, numbered from 0, so its text is still on its way. Until
  // it arrives, the app has to show that it's loading and must not claim that nothing was found.
  await history.getByPlaceholder('搜索日记内容...').fill('44天前')
  await page.keyboard.press('Enter')
  await history.getByRole('status', { name: '加载中' }).waitFor()
  expect(await history.getByText('没有找到相关日记').count()).toBe(0)
  arrive()
  await history.getByText('共 1 篇日记').waitFor()
})

test('choosing all exports all entries, also while they are still loading', async () => {
  const { page, token } = await journey.signedIn()
  const days = Array.from({ length: 60 }, (_, i) => addDays('2026-01-01', i))
  for (const day of days) await journey.call('updateDiary', { content: `<p>写于${day}</p>`, time: `${day} 10:00:00` }, { token })
  const net = await slowNetwork(page)
  // The delay is long enough for 全选 to be tapped before the entries have arrived. The button still
  // has to count all 60.
  net.set('listDiary', { ms: 1500 })
  await page.goto('/pages/diary/export')
  await page.getByRole('button', { name: '全选' }).tap()
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: '导出选中日记 (60)' }).tap()
  const { value: text } = await mammoth.extractRawText({ buffer: readFileSync(await (await download).path()) })
  // The entries were created from January 1 on, and the document starts with the newest. reverse()
  // changes the array in place, which is fine after its last use.
  expect(text.match(/(?<=写于)[\d-]+/g)).toEqual(days.reverse())
})

test('days can be swiped across the end of a month, and found in the drawer and the calendar', async () => {
  const { page, token } = await journey.signedIn()
  for (const time of ['2026-02-28 09:00:00', '2026-03-01 09:00:00', '2026-03-01 21:00:00'])
    await journey.call('updateDiary', { time, content: `<p>写于${time.slice(5, 13)}点</p>` }, { token })
  await page.clock.setFixedTime(new Date('2026-03-01T22:00:00+08:00'))
  await page.goto('/pages/diary/listDiary')
  const list = screen(page, 'diary/listDiary')
  // Neighbouring days are in the document as well, but inert. Leaving them out gives just the
  // entries of the day on screen.
  const inView = () => list.locator('.ring-page:not([inert]) .text').allInnerTexts()
  await expect.poll(inView).toEqual(['写于03-01 21点', '写于03-01 09点'])

  // Playwright's touchscreen can only tap, so the swipe is sent as single touch events through the
  // DevTools protocol.
  const finger = await page.context().newCDPSession(page)
  async function swipe(from: number, to: number) {
    await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: from, y: 600 }] })
    for (const x of [(from + to) / 2, to])
      await finger.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x, y: 600 }] })
    await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  }
  // Moving the finger to the right leads to the day before, and to the left to the day after.
  await swipe(60, 330)
  await list.getByText('2月28日 周六').waitFor()
  expect(await inView()).toEqual(['写于02-28 09点'])

  // The drawer has also moved to February, and doesn't show days of other months.
  await list.getByRole('button', { name: '菜单' }).tap()
  const drawer = page.getByRole('dialog')
  await drawer.getByText('2026年2月').waitFor()
  expect(await drawer.getByRole('button', { name: /^2月/ }).count()).toBe(28)
  await drawer.getByRole('button', { name: '2月27日' }).tap()
  await list.getByText('2月27日 周五').waitFor()
  await drawer.waitFor({ state: 'detached' })
  // February 27 has no entries, so this also shows that an empty day can be swiped away.
  await swipe(330, 60)
  await expect.poll(inView).toEqual(['写于02-28 09点'])

  // From the calendar, the reader only goes through a single day.
  await list.getByRole('button', { name: '菜单' }).tap()
  await page.getByRole('button', { name: '日历视图' }).tap()
  const calendar = screen(page, 'diary/calendarRecord')
  // These are the numbers for March, with two entries on one day, although the list was last on
  // February 28. That entry isn't counted in the reader below, either.
  await calendar.getByText('2本月日记1记录天数').waitFor()
  await calendar.getByText('写于03-01 21点').tap()
  await screen(page, 'common/recordReader').getByText('第 2 篇 / 共 2 篇').waitFor()
})

test('text keeps its size after anything is inserted, and the page follows the cursor', async () => {
  const { page, token } = await journey.signedIn()
  await page.goto('/pages/diary/addDiaryFinal')
  const editor = screen(page, 'diary/addDiaryFinal')
  const tool = (name: string) => editor.getByRole('button', { name, exact: true }).tap()
  const body = editor.getByRole('textbox', { name: '正文' })
  await body.tap()
  await page.keyboard.type('不要')
  // An editor can lose its text style when everything is deleted. What is typed next becomes the
  // first of the paragraphs checked at the end.
  await page.keyboard.press('ControlOrMeta+A')
  await page.keyboard.press('Backspace')
  await page.keyboard.type('开头')
  await tool('插入')
  // Thirty lines are more than fit above the toolbar, so the date is only visible if the page has
  // scrolled along with the cursor.
  for (let i = 0; i < 30; i++) await tool('分割线')
  await tool('日期')
  const [date, tools] = [await body.getByText('年').boundingBox(), await editor.getByRole('toolbar').boundingBox()]
  expect(date!.y + date!.height).toBeLessThan(tools!.y)
  // This also works with real key presses.
  await page.keyboard.type('晴')

  await tool('继续输入')
  // Builds the paste event by hand, which needs no access to the system clipboard. It has to be
  // cancelable so that the editor can replace the browser's own handling.
  await body.evaluate((text) => {
    const clipboardData = new DataTransfer()
    clipboardData.setData('text/html', '<p style="font-size: 30px">别处</p><ul><li>的话</li></ul>')
    text.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
  })
  await tool('完成')
  await expect.poll(() => entriesOf(token)).toEqual([expect.stringMatching(/^开头\d+年\d+月\d+日晴别处的话$/)])
  const [{ content }] = (await journey.call('listDiary', {}, { token })).data
  // The pasted paragraph came with 30px. All four must have the same style, so that size has to be
  // gone.
  expect(content.match(/<p[^>]*>/g)).toEqual(Array(4).fill('<p style="line-height: 1.5; font-size: 14px;">'))
})

test('after a heading or a note, the next line can be plain text', async () => {
  const { page, token } = await journey.signedIn()
  await page.goto('/pages/diary/addDiaryFinal')
  const tool = (name: string) => page.getByRole('button', { name, exact: true }).tap()
  await page.getByRole('textbox', { name: '正文' }).tap()
  await tool('文字')
  for (const preset of ['小标题', '正文', '注释', '正文']) {
    await tool(preset)
    await page.keyboard.type(preset)
    await page.keyboard.press('Enter')
  }
  await tool('完成')
  await expect.poll(() => entriesOf(token)).toEqual(['小标题正文注释正文'])
  const [{ content }] = (await journey.call('listDiary', {}, { token })).data
  // The optional strong tag is matched on purpose: if bold carried over from the heading, the
  // match would contain it and differ from the expected text.
  expect(content.match(/<span[^>]*>(<strong>)?正文/g)).toEqual(Array(2).fill('<span style="font-size: 15px;">正文'))
})

test('the user is asked before leaving an entry while a picture is being uploaded', async () => {
  const { page, token } = await journey.signedIn()
  let arrive!: () => void
  const arrives = new Promise<void>((done) => (arrive = done))
  // The upload stays open until arrive() is called, so that both ways of leaving can be tried in
  // the meantime.
  await page.route('**/common/upload', async (route) => {
    await arrives
    await route.fulfill({ json: { code: 200, fileName: '/profile/upload/a.jpg' } })
  })
  await page.goto('/pages/diary/addDiaryFinal')
  const editor = screen(page, 'diary/addDiaryFinal')
  await editor.getByRole('textbox', { name: '正文' }).tap()
  await editor.getByRole('button', { name: '插入' }).tap()
  const chooser = page.waitForEvent('filechooser')
  await editor.getByRole('button', { name: '相册' }).tap()
  await (await chooser).setFiles(png())
  await editor.getByText('正在上传').waitFor()
  await editor.getByRole('button', { name: '完成' }).tap()
  await page.getByText('图片上传中，请稍候').waitFor()
  // While uploading, 完成 only shows a message and stays, whereas going back has to ask, because it
  // would lose the picture.
  await page.goBack()
  await page.getByText('离开后，还没有传完的图片会丢失').waitFor()
  await page.getByRole('button', { name: '继续编辑' }).tap()
  arrive()
  await editor.locator('.rich img').waitFor()
  await editor.getByRole('button', { name: '完成' }).tap()
  await expect
    .poll(async () => (await journey.call('listDiary', {}, { token })).data.map(({ content }: { content: string }) => content))
    .toEqual([expect.stringContaining('/profile/upload/a.jpg')])
})

test('only a photo that was tapped can be removed, and a double tap removes no other', async () => {
  const { page, token } = await journey.signedIn()
  const src = `data:image/png;base64,${png().buffer.toString('base64')}`
  const content = ['甲', '乙', '丙'].map((alt) => `<img src="${src}" alt="${alt}" width="100%" style="aspect-ratio: 2 / 1">`).join('')
  const { data: id } = await journey.call('updateDiary', { content }, { token })
  await page.goto(`/pages/diary/addDiaryFinal?id=${id}`)
  await page.getByAltText('丙').waitFor()
  // count() doesn't wait. Without this pause, a button that appears a little later would go
  // unnoticed.
  await page.waitForTimeout(400)
  const bin = page.getByRole('button', { name: '删除图片' })
  expect(await bin.count()).toBe(0)
  await page.getByAltText('甲').tap()
  // The first tap removes 甲. The second comes 100 ms later and must not hit the photo that has
  // moved up into its place.
  await doubleTap(bin, 100)
  expect(await page.locator('.rich img').evaluateAll((photos) => photos.map((photo) => photo.getAttribute('alt')))).toEqual(['乙', '丙'])
})

test('if two phones change the same entry, both texts are kept as separate entries', async () => {
  const first = await journey.signedIn()
  const { token } = first
  const { data: id } = await journey.call('updateDiary', { content: '<p>共同</p>' }, { token })
  // The time is kept in whole seconds. Setting it back makes it differ from the time of the saves
  // below, even if they follow within the same second.
  journey.house.store.run(sql`UPDATE "diary" SET "updateTime" = '2026-01-01 08:00:00' WHERE "id" = ${id}`)
  const phones = [first.page, await journey.secondPhone(first)]
  for (const [i, page] of phones.entries()) {
    await page.goto(`/pages/diary/addDiaryFinal?id=${id}`)
    await page.getByText('共同').tap()
    await page.keyboard.type('甲乙'[i]!)
  }
  await Promise.all(phones.map((page) => page.getByRole('button', { name: '完成' }).tap()))
  // Either phone may be first, so the order in the list is open. After sorting, 乙 comes before 甲
  // because of its character code.
  await expect.poll(async () => (await entriesOf(token)).sort()).toEqual(['共同乙', '共同甲'])
})

test('typed text survives a killed page, a lost connection and an expired sign-in, and is saved exactly once', async () => {
  const { page, token, id } = await journey.signedIn()
  await page.goto('/pages/diary/listDiary')
  await write(page, '没写完的')
  // The draft is stored shortly after typing. Closing the page earlier would leave nothing to
  // restore.
  await page.waitForTimeout(400)
  await page.close()

  // A new page in the same context shares the browser's storage, and so finds the draft.
  const next = await page.context().newPage()
  await next.goto('/pages/diary/listDiary')
  await screen(next, 'diary/listDiary').getByRole('button', { name: '写日记' }).tap()
  await next.getByRole('button', { name: '恢复' }).tap()
  let editor = screen(next, 'diary/addDiaryFinal')
  await editor.getByText('没写完的').tap()
  await next.keyboard.press('End')
  await next.keyboard.type('写完了')
  await next.context().setOffline(true)
  await editor.getByRole('button', { name: '返回' }).tap()
  await next.getByText('保存失败，草稿已保留').waitFor()
  expect(await entriesOf(token)).toEqual([])
  await next.context().setOffline(false)
  // No button is tapped here: once there is a connection, the kept text is saved by itself.
  await screen(next, 'diary/listDiary').getByText('没写完的写完了').waitFor()

  // When the text is saved next, the sign-in has expired. The text waits for its user.
  editor = await write(next, '第二篇')
  journey.house.store.run(sql`DELETE FROM "token" WHERE "userId" = ${id}`)
  await editor.getByRole('button', { name: '返回' }).tap()
  await next.getByRole('button', { name: '登 录' }).waitFor()
  const fresh = issueToken(journey.house.store, id, new Date())
  // Signs in again by writing the user into the browser's storage. It must be the same id, since
  // the waiting text belongs to that user.
  await next.evaluate((user) => localStorage.setItem('tessaly:user', user), JSON.stringify({ id, accessToken: fresh, name: '小明' }))
  await next.goto('/pages/diary/listDiary')
  await screen(next, 'diary/listDiary').getByText('第二篇').waitFor()
  expect(await entriesOf(fresh)).toEqual(['第二篇', '没写完的写完了'])
})

test("if an entry was deleted or can't be loaded, the user is told, and it opens once there is a connection", async () => {
  const { page, token } = await journey.signedIn()
  const { data: id } = await journey.call('updateDiary', { content: '<p>湖边散步</p>' }, { token })
  const reader = screen(page, 'common/recordReader')
  // An aborted request stands for a lost connection. It has to give another message than the
  // deleted entry at the end, as only a failed load is worth repeating.
  await page.route(`**/diary/detail/${id}`, (route) => route.abort())
  await page.goto(`/pages/common/recordReader?type=diary&id=${id}`)
  await reader.getByText('记录加载失败').waitFor()
  await page.unroute(`**/diary/detail/${id}`)
  await reader.getByRole('button', { name: '重新加载' }).tap()
  await reader.getByText('湖边散步').waitFor()
  await journey.call('deleteDiary', {}, { token, id })
  await page.reload()
  await reader.getByText('记录不存在').waitFor()
})
