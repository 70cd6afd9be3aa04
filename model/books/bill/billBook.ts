import { type RecordOf, flag, money, recordKind, text, versions } from '../../fields'
import { addUp } from '../../money'
import { versionOn } from '../../versions'

/** Changing these fields doesn't affect earlier months. */
const rule = {
  /** The budget for a month. */
  budget: money('月预算'),
}

/** A bill book that the user has made. The system's book has no record, and its id is 0. */
export const billBook = recordKind('billBook', {
  name: text(20, '账本名称'),
  colour: text(20, '账本颜色'),
  category: text(20, '账本类型', 'billBook'),
  /** 1 marks the current book. At most one book has it. */
  checked: flag('默认账本'),
  ...rule,
  versions: versions(rule),
})
type BillBook = RecordOf<typeof billBook>

/** The current book. Undefined if it is the system's. */
export const currentBook = <B extends { checked: number }>(books: readonly B[]) => books.find(({ checked }) => checked === 1)

/** The budget of a month ("2026-03"), which is the last one that was set before the month's end. */
export const budgetIn = ({ versions }: Pick<BillBook, 'versions'>, month: string) => versionOn(versions, `${month}-31`).budget

/** What is left of a month's budget. `used` is the percentage that a bar shows. */
export function budgetLeft(budget: number, expense: number) {
  const left = addUp([budget, -expense])
  const percent = Math.round((left / budget) * 100)
  return { left, used: Math.min(100, 100 - percent), isOver: left < 0, isLow: percent < 20 }
}

declare module '../../kinds' {
  interface Requests {
    setBillBookDefault: { id: Id; userId?: Id }
  }
}
