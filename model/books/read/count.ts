import { type BookCountReply, type BookGlance, DROPPED, FINISHED, READING, WANTED, percentRead } from '.'
import { average, fixed, sum, twoDigits } from '../../decimal'
import { moneyText } from '../../money'
import { groupBy } from '../../group'

/* The figures that the statistics, the calendar and the widget show for a period. */

const typedSum = (texts: string[]) => sum(texts.map((text) => Number.parseFloat(text)).filter(Number.isFinite))

const BUCKETS = [
  [READING, '正在读'],
  [FINISHED, '已读完'],
  [WANTED, '想去读'],
  [DROPPED, '已弃读'],
] as const

export function readingStatistics({ statusBookMap, timeBookMap, pageAll }: BookCountReply, year: string) {
  const books = Object.values(statusBookMap).flat()
  const words = typedSum(books.map(({ wordCount }) => wordCount))
  const price = typedSum(books.map(({ price }) => price))
  const buckets = BUCKETS.map(([status, name]) => {
    const count = statusBookMap[status].length
    return { status, name, count, percent: (100 * count) / books.length }
  })
  return {
    pages: pageAll,
    progress: average(books.map((book) => (book.status === FINISHED ? 100 : percentRead(book, 6)))),
    /** In units of ten thousand. */
    words: words ? fixed(words / 10_000, 1) : '0',
    price: price ? moneyText(price) : '0',
    distribution: buckets.filter(({ count }) => count).sort((a, b) => b.count - a.count),
    added: Array.from({ length: 12 }, (_, i) => timeBookMap[`${year}-${twoDigits(i + 1)}`]?.length ?? 0),
  }
}

/** A reading session, or what was read without one. */
export interface ReadRecord {
  key: string
  book: BookGlance
  time: string
  pages: number
  minutes: number
  isSitting: boolean
}

/** The newest comes first. */
export function monthRecords({ timeBookLogMap, others, statusBookMap }: BookCountReply, month: string): ReadRecord[] {
  const records: ReadRecord[] = (timeBookLogMap[month] ?? []).map((log) => ({
    key: `log-${log.id}`,
    book: JSON.parse(log.remark),
    time: log.startTime,
    pages: log.newPages,
    minutes: log.time ?? 0,
    isSitting: true,
  }))
  for (const [i, { remark, ...other }] of others.entries())
    records.push({ key: `other-${i}`, book: JSON.parse(remark), ...other, minutes: 0, isSitting: false })
  // A book whose pages were all read in earlier months has been finished in this one.
  const read = new Set(records.map(({ book }) => book.id))
  for (const book of statusBookMap[FINISHED]) {
    const { id, finishTime: time } = book
    if (time.startsWith(month) && !read.has(id)) records.push({ key: `book-${id}`, book, time, pages: 0, minutes: 0, isSitting: false })
  }
  return records.sort((a, b) => b.time.localeCompare(a.time))
}

const dayOfRecord = ({ time }: ReadRecord) => time.slice(0, 10)

export const totalsOf = (records: readonly ReadRecord[]) => ({
  books: new Set(records.map(({ book }) => book.id)).size,
  pages: sum(records.map(({ pages }) => pages)),
  days: new Set(records.map(dayOfRecord)).size,
  hours: fixed(sum(records.map(({ minutes }) => minutes)) / 60, 1),
})

/** What the home-screen widget shows for a month. */
export function readSnapshot(count: BookCountReply, month: string) {
  const records = monthRecords(count, month).filter(({ isSitting, pages }) => isSitting || pages)
  const { books, pages, days } = totalsOf(records)
  return {
    year: +month.slice(0, 4),
    month: +month.slice(5),
    readBooks: books,
    readPages: pages,
    readDays: days,
    records: records.map(({ book, time, pages, minutes }) => ({
      id: book.id,
      title: book.name,
      author: book.author,
      date: time.slice(0, 10),
      pages,
      duration: minutes,
      cover: book.images,
    })),
    days: [...groupBy(records, dayOfRecord)].reverse().map(([date, ofDay]) => {
      const { books, pages } = totalsOf(ofDay)
      return { date, books, pages }
    }),
  }
}
