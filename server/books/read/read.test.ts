import { afterAll, expect, test } from 'vitest'
import { readingFigures } from '../../../model/books/read'
import { monthRecords, readSnapshot, readingStatistics, totalsOf } from '../../../model/books/read/count'
import type { OperationName } from '../../../model/operations'
import { sql } from '../../store'
import { openTestHouse } from '../../testHouse'
import book from '.'

const t = await openTestHouse()
afterAll(() => t.close())

function reader() {
  t.at('2026-03-14 09:30:00')
  const { token } = t.account()
  const ask = async (name: OperationName, data: object = {}, id?: number) => {
    const reply = await t.call(name, data, { token, id })
    return reply.code === 200 ? reply.data : reply.msg
  }
  return {
    ask,
    /** The pages of a month, which are those of its days. */
    async pagesIn(month: string): Promise<number> {
      const count = await ask('listBookCount', { queryMonth: `2026-${month}` })
      expect(totalsOf(monthRecords(count, `2026-${month}`)).pages).toBe(count.pageAll)
      return count.pageAll
    },
    add: (values: object) => ask('updateBook', { name: '边城', author: '沈从文', totalPage: 300, ...values }),
    read: (bookId: number, day: string, startPage: number, endPage: number) =>
      ask('updateBookLog', { bookId, time: 30, startTime: `2026-${day} 23:59:59`, startPage, endPage }),
  }
}

test('sessions move a book forward, and deleting them moves it back', async () => {
  const { ask, add, read } = reader()
  const id = await add({ status: 1, currentPage: 10 })
  const place = async () => {
    const { status, currentPage, finishTime } = await ask('detailBook', { id })
    return [status, currentPage, finishTime.slice(5, 10)]
  }
  const second = await read(id, '03-02', 51, 100)
  const forgotten = await read(id, '03-01', 11, 50)
  expect(await place()).toEqual([0, 100, ''])
  const last = await read(id, '03-03', 101, 300)
  await ask('updateBook', { id, press: '开明书店', finishTime: '2020-01-01 00:00:00' })
  expect(await place()).toEqual([2, 300, '03-03'])
  // Without any session, it is a book that the user wants to read again.
  for (const [log, status, page] of [
    [last, 0, 100],
    [second, 0, 50],
    [forgotten, 1, 10],
  ]) {
    await ask('deleteBookLog', {}, log)
    expect(await place()).toEqual([status, page, ''])
  }
  expect([await read(id, '03-04', 5, 4), await read(id, '03-04', 5, 301)]).toEqual(['结束页码需大于开始页码', '结束页码不能大于总页码'])
})

test('a session before the book was added never moves it back before its first place', async () => {
  const { ask, add, read } = reader()
  const id = await add({ currentPage: 120 })
  const places = []
  for (const [day, page] of [
    ['03-05', 40],
    ['03-13', 130],
    ['03-15', 20],
  ] as const) {
    await read(id, day, 1, page)
    places.push((await ask('detailBook', { id })).currentPage)
  }
  expect(places).toEqual([120, 130, 20])
})

test('each page is counted once, in one month and in the year', async () => {
  const { ask, add, read } = reader()
  const [across, ticked] = [await add({ wordCount: '123456', price: '0.1' }), await add({ totalPage: 200, price: '免费' })]
  await add({ currentPage: 0, status: 1, price: '0.2' })
  await read(across, '03-31', 1, 60)
  await read(across, '03-31', 61, 100)
  t.at('2026-04-02 08:00:00')
  await read(across, '04-01', 101, 300)
  await ask('updateBook', { id: ticked, status: 2 })

  const [march, april] = [await ask('listBookCount', { queryMonth: '2026-03' }), await ask('listBookCount', { queryMonth: '2026-04' })]
  const year = readingStatistics(await ask('listBookCount', { queryYear: '2026' }), '2026')
  expect([march, april].map((count) => readingStatistics(count, '2026').pages)).toEqual([100, 400])
  expect(year).toMatchObject({ pages: 500, progress: 67, words: '12.3', price: '0.30', added: [0, 0, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0] })
  expect(year.distribution.map(({ name, count }) => name + count)).toEqual(['已读完2', '想去读1'])
  expect(readSnapshot(march, '2026-03')).toMatchObject({
    readBooks: 1,
    readPages: 100,
    days: [{ date: '2026-03-31', books: 1, pages: 100 }],
  })
  expect(readSnapshot(april, '2026-04')).toMatchObject({ readPages: 400, days: [{ pages: 200 }, { date: '2026-04-02', pages: 200 }] })
  expect(monthRecords(april, '2026-04').map(({ pages }) => pages)).toEqual([200, 200])
  expect(await ask('AppCountBook', { bookId: across, queryTime: '2026-03' })).toMatchObject([{ page: 100 }])
  expect(readingFigures(await ask('appProgressBook', { id: across }))).toMatchObject({ percent: 100, pages: 300, days: 2 })
  expect(readingFigures(await ask('appProgressBook', { id: ticked }))).toMatchObject({ percent: 100, pages: 200, days: 1 })
})

test('a page that was read in several sessions belongs to the earliest one, in all screens', async () => {
  const { ask, add, read } = reader()
  const id = await add({})
  const figures = async () => {
    const count = await ask('listBookCount', { queryMonth: '2026-03' })
    const chart: { page: number }[] = await ask('AppCountBook', { bookId: id, queryTime: '2026-03' })
    const calendar = monthRecords(count, '2026-03').map(({ pages }) => pages)
    expect(chart.map(({ page }) => page).reverse()).toEqual(calendar)
    const detail = readingFigures(await ask('appProgressBook', { id })).pages
    return { detail, year: (await ask('listBookCount', { queryYear: '2026' })).pageAll, march: count.pageAll, calendar }
  }
  await read(id, '03-01', 41, 100)
  const february = await read(id, '02-28', 0, 50)
  await read(id, '03-02', 121, 140)
  await read(id, '03-03', 60, 70)
  await read(id, '03-04', 91, 150)
  expect(await figures()).toEqual({ detail: 150, year: 150, march: 100, calendar: [30, 0, 20, 50] })
  await ask('deleteBookLog', {}, february)
  await read(id, '03-05', 1, 300)
  expect(await figures()).toEqual({ detail: 300, year: 300, march: 300, calendar: [190, 30, 0, 20, 60] })
  await ask('updateBook', { id, totalPage: 200, currentPage: 200 })
  expect(await figures()).toEqual({ detail: 200, year: 200, march: 200, calendar: [90, 30, 0, 20, 60] })
})

test('books that are being read appear in the current period, even if nothing was read in it', async () => {
  const { ask, add, read } = reader()
  const id = await add({})
  await add({ status: 1 })
  await read(id, '03-20', 1, 126)
  t.at('2026-05-01 08:00:00')
  const months = ['03', '04', '05'].map((month) => ask('listBookCount', { queryMonth: `2026-${month}` }))
  const counts = (await Promise.all(months)).map(({ statusBookMap, pageAll }) => [statusBookMap[0].length, pageAll])
  expect(counts).toEqual([
    [1, 126],
    [0, 0],
    [1, 0],
  ])
})

test('a past month shows its books as they stood at its end, whatever happened to them later', async () => {
  const { ask, add, read } = reader()
  const id = await add({ price: '39.80' })
  await read(id, '03-14', 1, 200)
  const [wish, mistaken] = [await add({ status: 1, totalPage: 0 }), await add({ status: 2, totalPage: 0 })]
  async function march() {
    const count = await ask('listBookCount', { queryMonth: '2026-03' })
    const { progress, price, distribution } = readingStatistics(count, '2026')
    return [progress, price, ...distribution.map(({ name, count }) => name + count)]
  }
  expect(await march()).toEqual([56, '39.80', '正在读1', '已读完1', '想去读1'])
  t.at('2026-04-03 08:00:00')
  expect(await march()).toEqual([56, '39.80', '正在读1', '已读完1', '想去读1'])
  await read(id, '04-03', 201, 300)
  await ask('updateBook', { id: wish, status: 3 })
  expect(await march()).toEqual([56, '39.80', '正在读1', '已读完1', '想去读1'])
  await ask('updateBook', { id: mistaken, status: 1 })
  expect(await march()).toEqual([22, '39.80', '想去读2', '正在读1'])
})

test('a second reading is counted again, and the first one stays finished', async () => {
  const { ask, add, read, pagesIn } = reader()
  const [id, owned] = [await add({}), await add({ status: 2 })]
  const months = () =>
    Promise.all(
      ['02', '03', '04'].map(async (month) => {
        const { pageAll, statusBookMap } = await ask('listBookCount', { queryMonth: `2026-${month}` })
        return [pageAll, statusBookMap[0].length, statusBookMap[2].length]
      }),
    )
  await read(id, '02-20', 1, 300)
  // This was entered after the end, but on the same day.
  await read(id, '02-20', 250, 290)
  await read(id, '03-20', 1, 40)
  await read(id, '03-21', 31, 60)
  await read(owned, '04-01', 1, 10)
  expect(await months()).toEqual([
    [300, 0, 1],
    [360, 0, 1],
    [10, 0, 0],
  ])
  await ask('updateBook', { id, status: 0 })
  expect(await months()).toEqual([
    [300, 0, 1],
    [360, 1, 1],
    [10, 0, 0],
  ])
  // The first 50 pages of this one were read without a session, and stay when it is started again without a page.
  const begun = await add({ currentPage: 50 })
  await read(begun, '03-14', 51, 300)
  t.at('2026-04-02 08:00:00')
  await ask('updateBook', { id: begun, status: 0, currentPage: 0 })
  expect(await pagesIn('03')).toBe(660)
})

test('a book that was added as finished gets the day of its last session, once that is entered', async () => {
  const { ask, add, read } = reader()
  const id = await add({ status: 2, currentPage: 300 })
  const finished = async () => {
    const months = ['02', '03'].map((month) => ask('listBookCount', { queryMonth: `2026-${month}` }))
    const { finishTime } = await ask('detailBook', { id })
    return [finishTime.slice(0, 10), ...(await Promise.all(months)).map(({ statusBookMap }) => statusBookMap[2].length)]
  }
  expect(await finished()).toEqual(['2026-03-14', 0, 1])
  await read(id, '02-20', 250, 300)
  expect(await finished()).toEqual(['2026-02-20', 1, 0])
  // An earlier version used the time when it was entered.
  t.house.store.run(sql`UPDATE "book" SET "finishTime" = "createTime" WHERE "id" = ${id}`)
  book.migrations['book.finishTime'](t.house.store)
  expect(await finished()).toEqual(['2026-02-20', 1, 0])
})

test('a book that was marked as finished by mistake leaves the month when it is wanted again', async () => {
  const { ask, add } = reader()
  const id = await add({ status: 1, currentPage: 0 })
  await ask('updateBook', { id, status: 2, currentPage: 300 })
  t.at('2026-03-20 08:00:00')
  await ask('updateBook', { id, status: 1, currentPage: 0 })
  const { pageAll, statusBookMap } = await ask('listBookCount', { queryMonth: '2026-03' })
  expect([pageAll, statusBookMap[2]]).toEqual([0, []])
})

test("a month's pages are those of its days, and never fall when somebody reads on", async () => {
  const { ask, add, read, pagesIn } = reader()
  t.at('2026-03-03 08:00:00')
  const id = await add({ currentPage: 50 })
  const pages = async () => [await pagesIn('03'), await pagesIn('04'), readingFigures(await ask('appProgressBook', { id })).pages]
  expect(await pages()).toEqual([50, 0, 50])
  const session = await read(id, '03-10', 51, 80)
  expect(await pages()).toEqual([80, 0, 80])
  // Nobody has entered how the 20 pages before this session were read.
  await read(id, '03-12', 101, 110)
  expect(await pages()).toEqual([90, 0, 110])
  t.at('2026-04-02 08:00:00')
  await read(id, '04-01', 111, 120)
  expect(await pages()).toEqual([90, 10, 120])
  await ask('updateBook', { id, status: 2 })
  expect(await pages()).toEqual([90, 210, 300])
  await ask('deleteBookLog', {}, session)
  expect(await pages()).toEqual([60, 240, 300])
  // Only these ten pages belong to February.
  await read(id, '02-27', 51, 60)
  expect(await pages()).toEqual([60, 230, 300])

  const chart: { startTime: string; page: number }[] = await ask('AppCountBook', { bookId: id, queryTime: '2026-03' })
  expect(chart.map(({ startTime, page }) => [startTime.slice(5, 10), page])).toEqual([
    ['03-03', 50],
    ['03-12', 10],
  ])
})

test('pages outside any session count once the user says that they were read, and at that time', async () => {
  const { ask, add, read, pagesIn } = reader()
  const id = await add({ totalPage: 600 })
  const pages = async () => [await pagesIn('03'), await pagesIn('04')]
  const march = []
  for (const [day, from, to] of [
    ['03-10', 201, 230],
    ['03-11', 41, 60],
    ['03-12', 501, 600],
  ] as const) {
    await read(id, day, from, to)
    march.push(await pagesIn('03'))
  }
  expect(march).toEqual([30, 50, 150])
  t.at('2026-04-02 08:00:00')
  await ask('updateBook', { id, status: 0, currentPage: 0 })
  expect(await pages()).toEqual([150, 0])
  t.at('2026-04-20 08:00:00')
  await ask('updateBook', { id, status: 2 })
  expect(await pages()).toEqual([150, 450])
  // A forgotten session only counts its own pages, even if it reaches the end of a book that was marked later.
  const marked = await add({ status: 2 })
  expect(await pages()).toEqual([150, 750])
  await read(marked, '03-20', 251, 300)
  expect(await pages()).toEqual([200, 700])
})

test('without a number of pages, a month keeps its pages, too, and gets none from an earlier one', async () => {
  const { ask, add, read, pagesIn } = reader()
  const id = await add({ totalPage: 0, currentPage: 50 })
  const pages = async () => [await pagesIn('02'), await pagesIn('03'), await pagesIn('04')]
  expect(await pages()).toEqual([0, 50, 0])
  await read(id, '03-20', 51, 55)
  expect(await pages()).toEqual([0, 55, 0])
  await read(await add({ totalPage: 0 }), '02-20', 101, 200)
  expect(await pages()).toEqual([100, 55, 0])
  // It was finished before any page was entered. Sessions after that aren't a second reading of the same pages.
  const finished = await add({ totalPage: 0, status: 2 })
  t.at('2026-04-02 08:00:00')
  await read(finished, '04-01', 1, 100)
  expect([await pages(), readingFigures(await ask('appProgressBook', { id: finished })).pages]).toEqual([[100, 55, 100], 100])
  await ask('updateBook', { id, currentPage: 70 })
  expect([await pages(), readingFigures(await ask('appProgressBook', { id })).pages]).toEqual([[100, 55, 115], 70])
})

test('whether a book is finished depends on its number of pages, even if that is corrected later', async () => {
  const { ask, add, read } = reader()
  const id = await add({ totalPage: 200, currentPage: 20 })
  const stands = async () => {
    const [{ status, currentPage }, progress] = [await ask('detailBook', { id }), await ask('appProgressBook', { id })]
    const { percent, pages } = readingFigures(progress)
    return [status, currentPage, percent, pages, (await ask('listBookCount', { queryMonth: '2026-03' })).pageAll]
  }
  await read(id, '03-10', 21, 200)
  expect(await stands()).toEqual([2, 200, 100, 200, 200])
  await ask('updateBook', { id, totalPage: 240 })
  expect(await stands()).toEqual([0, 200, 83.33, 200, 200])
  // A book that the user marks as finished is finished, whatever the number of pages is.
  await ask('updateBook', { id, status: 2 })
  expect(await stands()).toEqual([2, 240, 100, 240, 240])
  await ask('updateBook', { id, totalPage: 250 })
  expect(await stands()).toEqual([2, 250, 100, 250, 250])
  await ask('updateBook', { id, status: 0 })
  await ask('updateBook', { id, totalPage: 200 })
  expect(await stands()).toEqual([2, 200, 100, 200, 200])
})

test('a book from an earlier version keeps its state', async () => {
  const { ask, add, read } = reader()
  const id = await add({ status: 1, currentPage: 10 })
  const log = await read(id, '03-02', 11, 50)
  const stand = async (currentPage: number, status: number, finishTime = '') => {
    t.house.store.run(
      sql`UPDATE "book" SET "facts" = '[]', "currentPage" = ${currentPage}, "status" = ${status}, "finishTime" = ${finishTime}`,
    )
    book.migrations['book.facts'](t.house.store)
    await ask('updateBook', { id, press: '开明书店' })
    await ask('deleteBookLog', {}, await read(id, '03-01', 1, 2))
    return ask('detailBook', { id })
  }
  expect(await stand(80, 3)).toMatchObject({ currentPage: 80, status: 3 })
  const finishTime = '2026-03-05 08:00:00'
  expect(await stand(50, 2, finishTime)).toMatchObject({ currentPage: 50, status: 2, finishTime })
  await ask('deleteBookLog', {}, log)
  expect(await ask('detailBook', { id })).toMatchObject({ status: 2, finishTime })
  // It has been read to its end again, but the first time still counts.
  await read(id, '03-06', 1, 300)
  expect(await stand(300, 2, finishTime)).toMatchObject({ currentPage: 300, status: 2, finishTime })

  // It was marked as finished, unmarked and marked again, which counts once.
  t.house.store.run(sql`ALTER TABLE "book" ADD COLUMN "marks"`)
  const again = await add({})
  const marks = ['02', '03', '04'].map((month, i) => ({ at: `2026-${month}-05 08:00:00`, status: i === 1 ? 0 : 2 }))
  t.house.store.run(
    sql`UPDATE "book" SET "marks" = ${JSON.stringify(marks)}, "status" = 2, "finishTime" = ${marks[2]!.at} WHERE "id" = ${again}`,
  )
  book.migrations['book.facts'](t.house.store)
  const february = await ask('listBookCount', { queryMonth: '2026-02' })
  expect(february.statusBookMap[2]).toEqual([])

  // If it was on its last page when it was entered as finished or as being read, it stays that way. Some already had this stored
  // without the day.
  const at = '2026-03-14 09:30:00'
  for (const [marks, status, told] of [
    [
      [
        { at: '', currentPage: 300 },
        { at, status: 2 },
      ],
      2,
    ],
    [
      [
        { at: '', currentPage: 120 },
        { at, currentPage: 300 },
      ],
      0,
    ],
    [[], 2, [{ at: '', place: 300 }]],
  ] as const) {
    const finishTime = status ? at : ''
    const id = await add({ currentPage: 300, status })
    const earlier = sql`"marks" = ${JSON.stringify(marks)}, "status" = ${status}, "finishTime" = ${finishTime}`
    t.house.store.run(sql`UPDATE "book" SET ${earlier} WHERE "id" = ${id}`)
    if (told) t.house.store.run(sql`UPDATE "book" SET "facts" = ${JSON.stringify(told)} WHERE "id" = ${id}`)
    else book.migrations['book.facts'](t.house.store)
    book.migrations['book.finishTime'](t.house.store)
    await ask('updateBook', { id, press: '开明书店' })
    const march = await ask('listBookCount', { queryMonth: '2026-03' })
    const isCounted = march.statusBookMap[2].some((other: { id: number }) => other.id === id)
    expect([await ask('detailBook', { id }), isCounted]).toMatchObject([{ currentPage: 300, status, finishTime }, !!status])
  }
})

test('books are found by status, shelf, title and author, and are deleted with their sessions and excerpts', async () => {
  const { ask, add, read } = reader()
  const category = await ask('updateTypeCommon', { name: '小说', category: 'bookshelf' })
  await ask('updateTypeCommon', { name: '空的', category: 'bookshelf' })
  const id = await add({ category })
  await add({ name: '100%', author: 'Lu', status: 2 })
  const found = async (filter: object) => (await ask('listBook', filter)).map(({ name }: { name: string }) => name).join()
  const filters = [{ status: '' }, { status: 0 }, { category }, { name: '%' }, { name: 'lu' }]
  expect(await Promise.all(filters.map(found))).toEqual(['100%,边城', '边城', '边城', '100%', '100%'])
  expect(await ask('appByCategoryBook')).toMatchObject([{ books: [{ id }] }, { type: { name: '空的' }, books: [] }])

  await read(id, '03-01', 1, 2)
  await ask('updateBookRecords', { bookId: id, page: '1', excerpt: '渡船', remark: ' ' })
  await ask('deleteBook', {}, id)
  expect([await ask('listBookLog'), await ask('listBookRecords')]).toEqual([[], []])
})

test('a negative price or word count is refused', async () => {
  const { token } = t.account()
  const refusal = async (sent: object) => (await t.call('updateBook', { name: '论语', author: '孔子', ...sent }, { token })).msg
  expect([await refusal({ price: '-5' }), await refusal({ wordCount: '-1' })]).toEqual(['价格不能小于0', '字数不能小于0'])
})
