import { type CountedLog, bookLog } from '../../../model/books/read'
import { endsBook, pagesRead } from '../../../model/books/read/pages'
import { sum } from '../../../model/decimal'
import { groupBy } from '../../../model/group'
import { Refusal } from '../../../model/refusal'
import { readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { readPeriod } from '../../period'
import { sql, within } from '../../store'
import { books } from './progress'

const dayOfLog = ({ startTime }: { startTime: string }) => startTime.slice(0, 10)

const newPagesOf = (logs: readonly Pick<CountedLog, 'newPages'>[]) => sum(logs.map(({ newPages }) => newPages))

/** Saving a session moves its book forward, and deleting it moves the book back. */
export default ownedKind(bookLog, {
  order: sql`"startTime" DESC, "id" DESC`,
  indexes: [['startTime']],
  alwaysNew: true,
  check({ bookId, startPage, endPage }, call) {
    const { totalPage } = call.house.kind('book').own(call, bookId)
    if (endPage < startPage) throw new Refusal('结束页码需大于开始页码')
    if (totalPage && endPage > totalPage) throw new Refusal('结束页码不能大于总页码')
  },
  async view(logs, call) {
    const ids = logs.map(({ bookId }) => bookId)
    const books = new Map((await call.house.kind('book').rows(call, within(sql`"id"`, ids))).map((book) => [book.id, book]))
    return logs.map((log) => ({ ...log, isEnd: Number(endsBook(log, books.get(log.bookId)!)) }))
  },
  handlers: {
    appUpdate(call, logs) {
      if (call.id) throw new Refusal('阅读记录不能修改，请删除后重新记录')
      const id = logs.insert(call, call.input)
      books.follow(call, logs.own(call, id).bookId)
      return id
    },
    appDelete(call, logs) {
      const { id, bookId } = logs.own(call, call.id)
      logs.remove(call, id)
      books.follow(call, bookId)
      return id
    },
    async appProgress(call, logs) {
      const book = call.house.kind('book').own(call, call.id)
      const rows = await logs.rows(call, sql`"bookId" = ${book.id}`)
      const read = pagesRead(book, rows)
      return {
        book,
        readTime: sum(rows.map(({ time }) => time)),
        readPage: newPagesOf(read.logs) + sum(read.others.map(({ pages }) => pages)),
        readNum: new Set(rows.map(dayOfLog)).size,
      }
    },
    async appCount(call, logs) {
      const { bookId, queryTime } = call.input
      const book = call.house.kind('book').own(call, readId(bookId))
      const { from, to } = readPeriod(2, queryTime || call.today)
      const read = pagesRead(book, await logs.rows(call, sql`"bookId" = ${book.id}`))
      const rows = [...read.logs, ...read.others.map(({ time, pages }) => ({ startTime: time, newPages: pages }))]
        .filter((log) => dayOfLog(log) >= from && dayOfLog(log) <= to)
        .sort((a, b) => a.startTime.localeCompare(b.startTime))
      return [...groupBy(rows, dayOfLog).values()].map((day) => ({ startTime: day[0]!.startTime, page: newPagesOf(day) }))
    },
  },
})
