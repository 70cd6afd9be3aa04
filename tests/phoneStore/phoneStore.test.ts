import { buildSync } from 'esbuild'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { useJourney } from '../journey'
import { killablePhone } from '../killablePhone'
import type { Book } from './book'

declare const book: Book
const journey = useJourney()
const code = buildSync({
  entryPoints: ['tests/phoneStore/book.ts'],
  bundle: true,
  write: false,
  loader: { '.vue': 'empty' },
  // It never opens another screen.
  alias: { 'virtual:screens': 'data:text/javascript,export default {}' },
}).outputFiles[0]!.text

async function open(page: Page) {
  await page.route('**/book', (route) => route.fulfill({ contentType: 'text/html', body: '' }))
  await page.goto(`${journey.url}/book`)
  await page.addScriptTag({ content: code })
  await page.evaluate(() => Promise.all([book.goals.reload(), book.timer.reload()]))
  return page
}
const goals = (page: Page) => page.evaluate(() => book.goals.data.value)
const add = (page: Page, goal: string) => page.evaluate((goal) => book.goals.change((list) => [...list, goal]), goal)
const seconds = (page: Page) => page.evaluate(() => book.timer.seconds.value)

test('values, pictures and a running timer survive a killed browser', async () => {
  const phone = killablePhone(journey)
  const page = await open(await phone.start('2026-03-14T23:00:00Z'))
  const path = (await page.evaluate(() => book.keepPicture(new Blob(['picture']))))!
  await page.evaluate(() => book.timer.start())
  await add(page, '早起')
  await phone.kill()

  const next = await open(await phone.start('2026-03-15T07:00:05Z'))
  expect([await goals(next), await seconds(next)]).toEqual([['早起'], 8 * 3600 + 5])
  const picture = () => next.evaluate(async (path) => (await fetch(book.keptPictureUrl(path))).text(), path)
  await expect.poll(picture).toBe('picture')
  await next.evaluate((path) => book.dropPictures([path]), path)
  expect(await next.evaluate((path) => book.phoneStore.read(path), path)).toBeUndefined()
})

test('if two tabs write at the same time, nothing is lost, and both show the same value', async () => {
  const one = await open(await journey.phone())
  const two = await open(await one.context().newPage())
  await Promise.all([...'abcdef'].map((goal, i) => add(i % 2 ? one : two, goal)))
  for (const tab of [one, two]) await expect.poll(async () => (await goals(tab)).toSorted().join('')).toBe('abcdef')
})

test('a screen that shows one of several lists follows its changes in every tab, and changing it keeps the others', async () => {
  const one = await open(await journey.phone())
  const two = await open(await one.context().newPage())
  const add = (page: Page, game: string) =>
    page.evaluate(
      (game) => book.shelf.change(({ games = [], journal = [] }) => ({ games: [...games, game], journal: [...journal, game] })),
      game,
    )
  await add(one, '甲')
  await add(two, '乙')
  for (const tab of [one, two]) await expect.poll(() => tab.evaluate(() => book.shelf.data.value.games)).toEqual(['甲', '乙'])
  expect(await one.evaluate(() => book.phoneStore.read('shelf_journal'))).toBe('["甲","乙"]')
})

test.each(['["早', '{"a":1}'])('unreadable %s is moved away, and a refused write changes nothing', async (text) => {
  const page = await open(await journey.phone())
  await page.evaluate((text) => book.phoneStore.write('goals', (_, table) => void table.put(text, 'goals')), text)
  expect(await goals(await open(page))).toEqual([])
  expect(await add(page, '早起')).toBe(true)
  const stored = await page.evaluate(async () => (await book.phoneStore.write('goals', (_, table) => table.getAll())).result)
  expect(stored).toEqual(['["早起"]', text])

  // The browser only reports a full disk when the write is almost finished.
  await page.evaluate(() => {
    const { put } = IDBObjectStore.prototype
    IDBObjectStore.prototype.put = function (...values) {
      const request = put.apply(this, values)
      request.onsuccess = () => this.transaction.abort()
      return request
    }
  })
  expect(await add(page, '跑步')).toBe(false)
  expect([await goals(page), await page.evaluate(() => book.currentToast.value?.text)]).toEqual([['早起'], '保存失败'])
})

test('a timer runs past midnight, stays paused after a reload, and belongs to one account', async () => {
  const page = await journey.phone()
  await page.clock.install({ time: '2026-03-14T23:00:00+08:00' })
  await page.clock.pauseAt('2026-03-14T23:59:58+08:00')
  await open(page)
  await page.evaluate(() => book.timer.start())
  await page.clock.runFor(3000)
  await page.evaluate(() => book.timer.start())
  expect([await seconds(page), await page.evaluate(() => book.today.value)]).toEqual([3, '2026-03-15'])

  await page.evaluate(() => book.timer.pause())
  await page.clock.runFor(60_000)
  expect(await seconds(await open(page))).toBe(3)
  await page.evaluate(() => book.timer.resume())
  await page.clock.runFor(2000)
  expect(await seconds(page)).toBe(5)

  await page.evaluate(() => {
    localStorage.setItem('tessaly:user', '{"id":7}')
    book.screen.shows.forEach((hook) => hook())
  })
  await expect.poll(() => page.evaluate(() => [book.timer.state.value, book.timer.run.value])).toEqual(['ready', null])
})
