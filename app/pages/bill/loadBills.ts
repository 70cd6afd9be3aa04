import { budgetIn, currentBook } from '@model/books/bill/billBook'
import type { Kinds } from '@model/kinds'
import { $api } from '@/utils/api'
import { type Envelope, isDone, together } from '@/utils/requset'

/**
 * Loads the current book together with its bills. The system's own book isn't a record, so `book` is then missing. The budget is
 * that of the month ("2026-03"). All requests are sent at the same time, because one that names no book gets the current one.
 */
export async function withCurrentBook<T>(
  userId: number | string,
  month: string,
  asked: Promise<Envelope<T>>,
): Promise<Envelope<T & { book?: Kinds['billBook'] }>> {
  const reply = await together({ books: $api.listBillBook({ userId }), asked })
  if (!isDone(reply)) return reply as Envelope<never>
  const book = currentBook(reply.data.books)
  return { ...reply, data: { ...reply.data.asked, book: book && { ...book, budget: budgetIn(book, month) } } }
}

/** A month ("2026-03") of the current book, with its bills by day and its totals. */
export const monthOfBills = ({ id: userId }: { id: number | string }, asked: string) => {
  const [year, month] = asked.split('-')
  const bills = together({
    days: $api.listBill({ userId, year, month }),
    totals: $api.countByTimeBill({ userId, year, month }),
  })
  return withCurrentBook(userId, asked, bills)
}
