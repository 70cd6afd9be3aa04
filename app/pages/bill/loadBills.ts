import { budgetIn, currentBook } from '@model/books/bill/billBook'
import type { Kinds } from '@model/kinds'
import { $api } from '@/utils/api'
import { type Envelope, isDone, together } from '@/utils/requset'

/**
 * Finds the current book, then asks for its records: `bookId` is 0 for the system's, which has no `book`. Its budget is
 * that of the month ("2026-03").
 */
export async function ofCurrentBook<T>(
  userId: number | string,
  month: string,
  ask: (bookId: number) => Promise<Envelope<T>>,
): Promise<Envelope<T & { book?: Kinds['billBook'] }>> {
  const books = await $api.listBillBook({ userId })
  if (!isDone(books)) return books as Envelope<never>
  const book = currentBook(books.data)
  const reply = await ask(book?.id ?? 0)
  return { ...reply, data: { ...reply.data, book: book && { ...book, budget: budgetIn(book, month) } } }
}

/** A month ("2026-03") of the current book: its bills by day, and its sums. */
export const monthOfBills = ({ id: userId }: { id: number | string }, asked: string) => {
  const [year, month] = asked.split('-')
  return ofCurrentBook(userId, asked, (bookId) =>
    together({
      days: $api.listBill({ userId, year, month, bookId }),
      totals: $api.countByTimeBill({ userId, year, month, bookId }),
    }),
  )
}
