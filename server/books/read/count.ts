import { type Book, type BookCountReply, type BookGlance, DROPPED, FINISHED, LAST_PAGE, READING, WANTED } from '../../../model/books/read'
import { monthOf } from '../../../model/day'
import { sum } from '../../../model/decimal'
import { groupBy } from '../../../model/group'
import { type Call, isGiven } from '../../call'
import { during, readPeriod } from '../../period'
import { sql, within } from '../../store'
import { newPagesOf, withNewPages } from './newPages'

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
  const read = new Set(sittings.rows(call, during('startTime', period)).map(({ bookId }) => bookId))
  const rows = call.house
    .kind('book')
    .rows(call, sql`${during('createTime', period)} OR ${during('finishTime', period)} OR ${within(sql`"id"`, [...read])}`)

  const ids = rows.map(({ id }) => id)
  const byBook = groupBy(sittings.rows(call, within(sql`"bookId"`, ids)), ({ bookId }) => bookId)
  const counted = rows.flatMap((book) => withNewPages(book, byBook.get(book.id) ?? []))
  const logs = counted
    .filter(({ startTime }) => isInPeriod(startTime))
    .sort((a, b) => b.startTime.localeCompare(a.startTime) || b.id - a.id)
  const elsewhere = groupBy(
    counted.filter(({ startTime }) => !isInPeriod(startTime)),
    ({ bookId }) => bookId,
  )
  const books = rows.map((book) => ({
    ...book,
    // The period in which a book was finished gets all its pages that no sitting has.
    pagesElsewhere: book.finishTime && !isInPeriod(book.finishTime) ? LAST_PAGE : newPagesOf(elsewhere.get(book.id) ?? []),
  }))
  const added = books.filter(({ createTime }) => isInPeriod(createTime))
  const finished = books.filter(({ finishTime }) => isInPeriod(finishTime))
  const finishedIds = new Set(finished.map(({ id }) => id))
  // A book that was begun before its first sitting brings those pages into the period in which it was added.
  const here = groupBy(logs, ({ bookId }) => bookId)
  const headStarts = added
    .filter(({ id, totalPage, finishTime }) => here.has(id) && totalPage && !finishTime)
    .map(({ id, currentPage, pagesElsewhere }) => Math.max(0, (currentPage ?? 0) - pagesElsewhere - newPagesOf(here.get(id)!)))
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
    pageAll: newPagesOf(logs.filter(({ bookId }) => !finishedIds.has(bookId))) + sum(headStarts),
    readBookNum: read.size,
    readDays: new Set(logs.map(({ startTime }) => startTime.slice(0, 10))).size,
  }
}
