import type { BookMark } from '../../../model/books/read'
import { progressOf } from '../../../model/books/read/progress'
import type { Call } from '../../call'
import { sql } from '../../store'

export const sittingsOf = (call: Call, bookId: number) => call.house.kind('bookLog').rows(call, sql`"bookId" = ${bookId}`)

/** Puts a book where its sittings and the user's own marks say. */
export function follow(call: Call, bookId: number, marks: readonly BookMark[]) {
  const books = call.house.kind('book')
  return books.change(call, bookId, { marks, ...progressOf({ ...books.own(call, bookId), marks }, sittingsOf(call, bookId)) })
}
