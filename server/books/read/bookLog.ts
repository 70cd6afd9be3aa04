import { FINISHED, READING, WANTED, bookLog } from '../../../model/books/read'
import { sum } from '../../../model/decimal'
import { groupBy } from '../../../model/group'
import { Refusal } from '../../../model/refusal'
import { readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { readPeriod } from '../../period'
import { sql } from '../../store'
import { newPagesOf, withNewPages } from './newPages'

const ofBook = (id: number) => sql`"bookId" = ${id}`
const dayOfLog = ({ startTime }: { startTime: string }) => startTime.slice(0, 10)

/** A sitting moves its book on, and its removal moves it back. */
export default ownedKind(bookLog, {
  order: sql`"startTime" DESC, "id" DESC`,
  indexes: [['bookId'], ['startTime']],
  filters: { bookId: true },
  check({ bookId, startPage, endPage }, call) {
    const { totalPage } = call.house.kind('book').own(call, bookId)
    if (endPage < startPage) throw new Refusal('结束页码需大于开始页码')
    if (totalPage && endPage > totalPage) throw new Refusal('结束页码不能大于总页码')
  },
  ends: {
    appUpdate(call, logs) {
      if (call.id) throw new Refusal('阅读记录不能修改，请删除后重新记录')
      const books = call.house.kind('book')
      const log = logs.own(call, logs.insert(call, call.input))
      const book = books.own(call, log.bookId)
      const isEnd = !!book.totalPage && log.endPage === book.totalPage
      // A forgotten sitting that is entered later doesn't turn the book back.
      const isLatest = logs.rows(call, ofBook(book.id), undefined, sql`LIMIT 1`)[0]!.id === log.id
      books.change(call, book.id, {
        currentPage: isLatest ? log.endPage : Math.max(log.endPage, book.currentPage ?? 0),
        ...(book.status === WANTED && { status: READING }),
        ...(isEnd && book.status !== FINISHED && { status: FINISHED, finishTime: log.startTime }),
      })
      return logs.change(call, log.id, { isEnd: Number(isEnd) })
    },
    appDelete(call, logs) {
      const books = call.house.kind('book')
      const log = logs.own(call, call.id)
      const book = books.own(call, log.bookId)
      logs.remove(call, log.id)
      const rest = logs.rows(call, ofBook(book.id))
      const before = rest[0]?.endPage ?? Math.max(0, log.startPage - 1)
      const wasItsEnd = log.isEnd && book.finishTime === log.startTime
      const otherEnd = rest.findLast(({ isEnd }) => isEnd)
      books.change(call, book.id, {
        // The page count may have been lowered since.
        ...(book.currentPage === log.endPage && { currentPage: Math.min(before, book.totalPage || before) }),
        ...(wasItsEnd && (otherEnd ? { finishTime: otherEnd.startTime } : { status: READING, finishTime: '' })),
      })
      return log.id
    },
    appProgress(call, logs) {
      const book = call.house.kind('book').own(call, call.id)
      const rows = logs.rows(call, ofBook(book.id))
      return {
        book,
        readTime: sum(rows.map(({ time }) => time)),
        readPage: newPagesOf(withNewPages(book, rows)),
        readNum: new Set(rows.map(dayOfLog)).size,
      }
    },
    appCount(call, logs) {
      const { bookId, queryTime } = call.input
      const book = call.house.kind('book').own(call, readId(bookId))
      const { from, to } = readPeriod(2, queryTime || call.today)
      const rows = withNewPages(book, logs.rows(call, ofBook(book.id))).filter((log) => dayOfLog(log) >= from && dayOfLog(log) <= to)
      return [...groupBy(rows, dayOfLog).values()].map((day) => ({ startTime: day[0]!.startTime, page: newPagesOf(day) }))
    },
  },
})
