import { type RecordOf, flag, money, record, text } from '../../fields'
import { addUp } from '../../money'

/** A bill book of the user's own. The system's book has no record: its id is 0. */
export const billBook = record('billBook', {
  name: text(20, '账本名称'),
  colour: text(20, '账本颜色'),
  category: text(20, '账本类型', 'billBook'),
  /** 1 on the current book, which is one at most. */
  checked: flag(),
  /** A month's budget. */
  budget: money('月预算'),
})

/** The book in use; undefined while it is the system's. */
export const currentBook = <B extends { checked: number }>(books: readonly B[]) => books.find(({ checked }) => checked === 1)

/** What is left of a month's budget. `used` is the share that a bar shows, in percent. */
export function budgetLeft(budget: number, expense: number) {
  const left = addUp([budget, -expense])
  const percent = Math.round((left / budget) * 100)
  return { left, used: Math.min(100, 100 - percent), isOver: left < 0, isLow: percent < 20 }
}

declare module '../../kinds' {
  interface Kinds {
    billBook: RecordOf<typeof billBook>
  }
  interface Requests {
    setBillBookDefault: { id: Id; userId?: Id }
  }
}
