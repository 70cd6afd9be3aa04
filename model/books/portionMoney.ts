import { type RecordOf, belongsTo, code, day, money, ranged, recordKind, required, text } from '../fields'
import { addUp } from '../money'

export const GIVEN = 0
export const RECEIVED = 1

/** The name identifies a person. Phones often add a blank after it, which is removed. */
const person = text(50, '姓名')

/** Money that was given to somebody, or received at an occasion. */
export const gift = recordKind('gift', {
  /** 0 if the money was given. */
  bookId: belongsTo('giftBook', '礼簿'),
  name: { ...person, read: (value) => String(person.read(value)).trim() },
  amount: required(ranged(money(), 0), '请输入金额'),
  time: required(day(), '请选择日期'),
  remark: text(200, '附加信息'),
  type: code([GIVEN, RECEIVED], '类型'),
})
export type Gift = RecordOf<typeof gift>

/** An occasion at which money was received. */
export const giftBook = recordKind('giftBook', {
  name: required(text(50, '礼簿名称'), '请输入礼簿名称'),
  time: required(day(), '请选择日期'),
  remark: text(200, '附加信息'),
})
export type GiftBook = RecordOf<typeof giftBook> & { num: number; amount: number }

interface GiftPersonTotals {
  name: string
  expend: number
  income: number
  expendCount: number
  incomeCount: number
}

export const totalOf = (gifts: readonly Gift[]) => addUp(gifts.map(({ amount }) => amount))

export function bothWays(gifts: readonly Gift[]): Omit<GiftPersonTotals, 'name'> {
  const given = gifts.filter(({ type }) => type === GIVEN)
  const received = gifts.filter(({ type }) => type === RECEIVED)
  return { expend: totalOf(given), income: totalOf(received), expendCount: given.length, incomeCount: received.length }
}

export function balanceOf(gifts: readonly Gift[]) {
  const totals = bothWays(gifts)
  return { ...totals, net: addUp([totals.income, -totals.expend]) }
}

declare module '../kinds' {
  interface Views {
    giftBook: GiftBook
  }
  interface Answers {
    appCountByNameGift: GiftPersonTotals[]
  }
}
