import { currentBook } from '@model/billBook'
import type { Kinds } from '@model/kinds'
import { $api } from '@/utils/api'
import { type Envelope, isDone } from '@/utils/requset'

type Book = Kinds['billBook']

/** Finds the current book, then asks for its records: `bookId` is 0 for the system's, which has no `book`. */
export async function ofCurrentBook<T>(
  userId: number | string,
  ask: (bookId: number, book?: Book) => Promise<Envelope<T>>,
): Promise<Envelope<T & { book?: Book }>> {
  const books = await $api.listBillBook({ userId })
  if (!isDone(books)) return books as Envelope<never>
  const book = currentBook(books.data)
  const reply = await ask(book?.id ?? 0, book)
  return { ...reply, data: { ...reply.data, book } }
}
