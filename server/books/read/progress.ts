import { reading } from '../../../model/books/read/pages'
import { following } from '../../progress'
import { sql } from '../../store'

export const books = following(
  reading,
  ({ house }) => house.kind('book'),
  (call, bookId) => call.house.kind('bookLog').rows(call, sql`"bookId" = ${bookId}`),
)
