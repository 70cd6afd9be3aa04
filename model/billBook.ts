import { flag, money, record, text } from './fields'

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
