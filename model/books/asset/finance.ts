import { addMonthsToDay, daysBetween } from '../../day'
import { type RecordOf, belongsTo, code, day, decimal, money, ranged, recordKind, sign, text, worded } from '../../fields'
import { toCents } from '../../money'

export const FINANCE_STATES = ['正常', '已到期', '提前支取']

/** Money of an account that is invested for a time, such as a deposit or a fund. */
export const bankAssetsDetail = recordKind(
  'bankAssetsDetail',
  {
    bankAssetsId: belongsTo('bankAssets', '账户'),
    name: text(50, '名称'),
    amount: ranged(money('金额'), 0),
    /** In percent per year. */
    rate: ranged(decimal('利率'), -100, 10_000),
    expectAmount: money('预期收益'),
    startTime: day('购买日期'),
    endTime: day('到期日期'),
    status: worded(code([0, 1, 2], '状态'), FINANCE_STATES),
    type: sign('类型', 0),
    remark: text(500, '备注'),
  },
  { together: [['amount', 'rate', 'startTime', 'endTime', 'expectAmount']] },
)
export type FinanceProduct = RecordOf<typeof bankAssetsDetail>

/** With the last term, the user enters the dates and the income. */
export const TERMS = [
  { text: '活期', months: 0 },
  { text: '1个月', months: 1 },
  { text: '3个月', months: 3 },
  { text: '6个月', months: 6 },
  { text: '1年', months: 12 },
  { text: '2年', months: 24 },
  { text: '3年', months: 36 },
  { text: '5年', months: 60 },
  { text: '自定义', months: 0 },
]
export const CUSTOM_TERM = TERMS.length - 1

/** Whether the money of a product can go back to the account's cash. */
export const canTransfer = ({ status, endTime }: Pick<FinanceProduct, 'status' | 'endTime'>, today: string) =>
  !status && !!endTime && endTime <= today

/** The income over a number of months, in whole cents. Undefined if the amount or the rate is missing. */
export const incomeOf = (amount: number | null, rate: number | null, months: number) =>
  amount && rate && amount > 0 && rate > 0 && months > 0 ? toCents((amount * rate * months) / 1200) / 100 : undefined

/** The number of months between two days. The last month may be a fraction. */
export function monthsBetween(start: string, end: string): number {
  const whole = (+end.slice(0, 4) - +start.slice(0, 4)) * 12 + (+end.slice(5, 7) - +start.slice(5, 7))
  if (end.slice(8) >= start.slice(8)) {
    const [here, before] = [addMonthsToDay(end, -whole), addMonthsToDay(end, -whole - 1)]
    return whole + daysBetween(start, here) / daysBetween(before, here)
  }
  const [there, before] = [addMonthsToDay(start, whole), addMonthsToDay(start, whole - 1)]
  return whole - daysBetween(end, there) / daysBetween(before, there)
}

/** What the user has typed into a product's form. */
interface Typed {
  amount: string
  rate: string
  startTime: string
  endTime: string
}
function incomeText({ amount, rate }: Typed, months: number) {
  const income = incomeOf(Number(amount) || 0, Number(rate) || 0, months)
  return income === undefined ? {} : { expectAmount: income.toFixed(2) }
}
/**
 * The income and the end date that follow from a term. They replace what the user has entered. If the term has no months, nothing
 * is replaced.
 */
export function calcFields(typed: Typed, months: number) {
  if (!months) return {}
  const endTime = typed.startTime && addMonthsToDay(typed.startTime, months)
  return { ...incomeText(typed, months), ...(endTime && { endTime }) }
}
/** The income that follows from an end date that the user has entered. */
export const onEndTimeManual = (typed: Typed) =>
  typed.startTime && typed.endTime > typed.startTime ? incomeText(typed, monthsBetween(typed.startTime, typed.endTime)) : {}

declare module '../../kinds' {
  interface Requests {
    transferBankAssetsDetail: { id: Id }
  }
}
