import { RECEIVED, giftBook, totalOf } from '../../../model/books/portionMoney'
import { groupBy } from '../../../model/group'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

export default ownedKind(giftBook, {
  order: sql`"time" DESC, "id" DESC`,
  async view(books, call) {
    const byBook = groupBy(await call.house.kind('gift').rows(call, sql`"type" = ${RECEIVED}`), ({ bookId }) => bookId)
    return books.map((book) => {
      const gifts = byBook.get(book.id) ?? []
      return { ...book, num: gifts.length, amount: totalOf(gifts) }
    })
  },
})
