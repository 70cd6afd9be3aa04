import {
  type Book,
  type BookCountReply,
  type BookGlance,
  DROPPED,
  FINISHED,
  LAST_PAGE,
  READING,
  WANTED,
  pagesOf,
} from '../../../model/books/read'
import { monthOf } from '../../../model/day'
import { sum } from '../../../model/decimal'
import { groupBy } from '../../../model/group'
import { type Call, isGiven } from '../../call'
import { during, readPeriod } from '../../period'
import { sql, within } from '../../store'

const glanceAt = ({ id, name, author, images, status, totalPage, currentPage }: Book): BookGlance => ({
  id,
  name,
  author,
  images,
  status,
  totalPage,
  currentPage,
})

/** A month or a year: its sittings, and the books that were added, read or finished in it. */
export function countBooks(call: Call): BookCountReply {
  const { queryYear, queryMonth } = call.input
  const period = isGiven(queryYear) ? readPeriod(3, queryYear) : readPeriod(2, queryMonth || call.today)
  const isInPeriod = (time: string) => time >= period.from && time.slice(0, 10) <= period.to
  const sittings = call.house.kind('bookLog')
  const logs = sittings.rows(call, during('startTime', period))
  const read = new Set(logs.map(({ bookId }) => bookId))
  const rows = call.house
    .kind('book')
    .rows(call, sql`${during('createTime', period)} OR ${during('finishTime', period)} OR ${within(sql`"id"`, [...read])}`)

  const ids = rows.map(({ id }) => id)
  const elsewhere = groupBy(
    sittings.rows(call, sql`${within(sql`"bookId"`, ids)} AND NOT ${during('startTime', period)}`),
    ({ bookId }) => bookId,
  )
  const books = rows.map((book) => ({
    ...book,
    // The period in which a book was finished gets all its pages that no sitting has.
    pagesElsewhere: book.finishTime && !isInPeriod(book.finishTime) ? LAST_PAGE : sum(elsewhere.get(book.id)?.map(pagesOf) ?? []),
  }))
  const added = books.filter(({ createTime }) => isInPeriod(createTime))
  const finished = books.filter(({ finishTime }) => isInPeriod(finishTime))
  const finishedIds = new Set(finished.map(({ id }) => id))
  const glances = new Map(books.map((book) => [book.id, JSON.stringify(glanceAt(book))]))
  const having = (wanted: Book['status'], among = books) => among.filter(({ status }) => status === wanted)

  return {
    statusBookMap: { [READING]: having(READING), [WANTED]: having(WANTED, added), [FINISHED]: finished, [DROPPED]: having(DROPPED) },
    timeBookMap: Object.fromEntries(groupBy(added, ({ createTime }) => monthOf(createTime))),
    timeBookLogMap: Object.fromEntries(
      groupBy(
        logs.map((log) => ({ ...log, remark: glances.get(log.bookId)! })),
        ({ startTime }) => monthOf(startTime),
      ),
    ),
    addTotal: added.length,
    pageAll: sum(logs.filter(({ bookId }) => !finishedIds.has(bookId)).map(pagesOf)),
    readBookNum: read.size,
    readDays: new Set(logs.map(({ startTime }) => startTime.slice(0, 10))).size,
  }
}
