import { type RecordOf, choice, day, flag, money, ranged, recordKind, required, sign, text, wordless } from '../fields'

export const DEFAULT_EMOJI = 8

export const expenseType = recordKind('expenseType', {
  name: required(text(20, '分类名称'), '请输入分类名称'),
  /** An index into the shared table of emojis. */
  remark: ranged(sign('图标', DEFAULT_EMOJI), 0),
  /** The picture of a category that came from the server. */
  icon: wordless(text(200, '图标')),
})

export const expense = recordKind('expense', {
  typeId: required(choice('expenseType', '分类')),
  amount: required(ranged(money('金额'), 0.01, 9_999_999.99), '请输入金额'),
  time: required(day('日期')),
  remark: text(200, '备注'),
  /** 1 means that it was reimbursed. */
  isApply: flag('报销状态'),
})

export type ExpenseType = RecordOf<typeof expenseType>
export type Expense = RecordOf<typeof expense> & { typeName: string }
export interface ExpenseDayGroup {
  time: string
  amount: number
  list: Expense[]
}

/** The part of a typed amount that is kept: up to seven digits and two decimals, starting at the first digit. */
export const filterAmount = (typed: string) => /\d{1,7}(\.\d{0,2})?/.exec(typed)?.[0] ?? ''

declare module '../kinds' {
  interface Views {
    expense: Expense
  }
  interface Requests {
    listExpense: { userId?: Id; queryYear?: string; isApply?: 0 | 1 }
  }
  interface Answers {
    listExpense: ExpenseDayGroup[]
  }
}
