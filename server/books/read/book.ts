import { book } from '../../../model/books/read'
import { groupBy } from '../../../model/group'
import { Refusal } from '../../../model/refusal'
import { ownedKind } from '../../ownedKind'
import { sql, wordsIn } from '../../store'
import { countBooks } from './count'
import { getBookByISBN, getBookCover, getBookDetail, searchBooks } from './lookup'
import { books } from './progress'

export default ownedKind(book, {
  filters: {
    name: wordsIn('name', 'author'),
  },
  check({ name, author, totalPage, currentPage }) {
    if (!name) throw new Refusal('请输入书名')
    if (!author) throw new Refusal('请输入作者')
    if (totalPage && (currentPage ?? 0) > totalPage) throw new Refusal('当前页码不能大于总页码')
  },
  handlers: {
    appCount: countBooks,
    appIsbn: getBookByISBN,
    appSearch: searchBooks,
    appWork: getBookDetail,
    appCover: getBookCover,
    appUpdate: books.save,
    async appByCategory(call, kind) {
      const shelved = groupBy(await kind.rows(call, sql`"category" > 0`), ({ category }) => category)
      const shelves = await call.house.kind('type').rows(call, sql`"category" = 'bookshelf'`)
      return shelves.map(({ id, name }) => ({ type: { id, name }, books: shelved.get(id) ?? [] }))
    },
  },
})
