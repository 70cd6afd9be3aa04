import { type Book, book } from '../../../model/books/read'
import { firstMarks, marksOf, progressOf } from '../../../model/books/read/progress'
import { groupBy } from '../../../model/group'
import { changedIn, markedBy } from '../../../model/marks'
import { Refusal } from '../../../model/refusal'
import { readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { contains, sql } from '../../store'
import { countBooks } from './count'
import { follow, sittingsOf } from './follow'
import { getBookByISBN, getBookCover, getBookDetail, searchBooks } from './lookup'

const standing = ({ currentPage, status }: Book) => ({ currentPage: currentPage ?? 0, status })

export default ownedKind(book, {
  children: { bookLog: 'bookId', bookRecords: 'bookId' },
  filters: {
    status: true,
    category: true,
    name: (text) => sql`("name" LIKE ${contains(text)} ESCAPE '\\' OR "author" LIKE ${contains(text)} ESCAPE '\\')`,
  },
  check({ name, author, totalPage, currentPage }) {
    if (!name) throw new Refusal('请输入书名')
    if (!author) throw new Refusal('请输入作者')
    if (totalPage && (currentPage ?? 0) > totalPage) throw new Refusal('当前页码不能大于总页码')
  },
  ends: {
    appCount: countBooks,
    appIsbn: getBookByISBN,
    appSearch: searchBooks,
    appWork: getBookDetail,
    appCover: getBookCover,
    appUpdate(call, books) {
      const { finishTime: _, marks: __, ...values } = call.input
      const known = readId(values.id)
      if (!known) {
        const book = books.own(call, books.insert(call, values))
        return follow(call, book.id, firstMarks(book, call.moment))
      }
      const before = books.own(call, known)
      const sittings = sittingsOf(call, known)
      const marks = marksOf(before, sittings)
      const now = books.own(call, books.change(call, known, values))
      // By hand is last, also where a sitting is dated later.
      const at = sittings.reduce((last, { startTime }) => (startTime > last ? startTime : last), call.moment)
      const change = changedIn(standing(before), standing(now))
      return follow(
        call,
        known,
        markedBy(marks, change, at, (marks) => progressOf({ ...now, marks }, sittings)),
      )
    },
    async appByCategory(call, books) {
      const shelved = groupBy(await books.rows(call, sql`"category" > 0`), ({ category }) => category)
      const shelves = await call.house.kind('type').rows(call, sql`"category" = 'bookshelf'`)
      return shelves.map(({ id, name }) => ({ type: { id, name }, books: shelved.get(id) ?? [] }))
    },
  },
})
