import { commaList } from '../commaList'
import { addDays, isDay, monthOf, monthsOn } from '../day'
import { round } from '../decimal'
import {
  type RecordOf,
  belongsTo,
  choice,
  code,
  day,
  fitting,
  flag,
  listed,
  moment,
  money,
  ranged,
  recordKind,
  required,
  sealed,
  sign,
  text,
  whole,
  worded,
  wordless,
} from '../fields'
import { addUp } from '../money'

export const CARD_CLASSES = 'cardType'
export const TYPE_CLASSES = 'membertype'

export const [COUNT, STORED, TERM] = [0, 1, 2] as const
export const CARD_KINDS = ['次数卡', '储值卡', '期限卡'] as const
export const [CONSUMPTION, RECHARGE] = [1, 2] as const
export const [MONTH, QUARTER, YEAR, PERMANENT] = [0, 1, 2, 3] as const
export const PAYMENT_CYCLES = ['月', '季度', '年', '永久'] as const

const vouchers = listed(wordless(fitting(text(1000, '凭证图片'), (paths) => commaList(paths).length <= 3, '最多3张图片')))

/**
 * Only the server writes this. It is the id of the latest record when the user entered an end date. Records after it renew that
 * end date.
 */
const renewedAfter = whole('续期', 0)

/** A shop's card. `category` says what sort of card it is, and `type` is the user's own category. */
export const memberCard = recordKind('memberCard', {
  name: text(50, '卡名称'),
  cardNum: sealed(text(50, '卡号')),
  type: choice('type', '分类'),
  category: worded(code([COUNT, STORED, TERM], '卡类型'), CARD_KINDS),
  amount: required(ranged(money('充值金额'), 0), '请输入金额'),
  totalTimes: whole('总次数'),
  residueTimes: whole('剩余次数'),
  residueAmount: money('剩余金额'),
  startDate: day('开始时间'),
  endDate: day('结束时间'),
  remark: text(200, '备注'),
  renewedAfter,
})

/** A payment with the card, or a recharge. */
export const memberCardLog = recordKind('memberCardLog', {
  cardId: required(belongsTo('memberCard', '会员卡')),
  type: worded(code([CONSUMPTION, RECHARGE], '记录类型'), (type) => (type === RECHARGE ? '充值' : '消费')),
  time: required(moment(), '请选择时间'),
  num: ranged(whole('次数', 1), 0, 999_999),
  price: ranged(money('金额'), 0),
  remark: text(200, '描述'),
  images: vouchers,
  expireDate: day('到期时间'),
  /**
   * Only the server writes this. It says how the record changed its card, so that it can be undone exactly, even if the card is
   * of another sort by then.
   */
  timesChange: whole('次数', 0),
  amountChange: money(),
})

/** A service to subscribe to. Those of account 0 come from the system. */
export const memberType = recordKind('memberType', {
  name: text(20, '类型名称'),
  /** A category of the user's own, or one of `SYSTEM_CLASSES` if it is below 0. */
  classify: required(sign('所属分类'), '请选择所属分类'),
  icon: wordless(text(300, '图标')),
  color: text(20, '颜色'),
})

/** Everybody has these. The user's own categories follow them. */
export const SYSTEM_CLASSES = ['影音', '阅读', '工具', '生活'].map((name, i) => ({ id: -1 - i, name }))

export const memberAccount = recordKind('memberAccount', {
  type: required(choice('memberType', '分类')),
  paymentCycle: worded(code([MONTH, QUARTER, YEAR, PERMANENT], '付费周期'), PAYMENT_CYCLES),
  amount: required(ranged(money('费用金额'), 0), '请输入金额'),
  startDate: required(day('开始时间'), '请输入开始时间'),
  endDate: required(day('结束时间'), '请输入结束时间'),
  autoRenew: flag('自动续费'),
  accountName: text(100, '账户名称'),
  accountPassword: wordless(sealed(text(100, '账户密码'))),
  remark: text(200, '备注'),
  renewedAfter,
})

/** A payment for the subscription, either the first one or a renewal. */
export const memberAccountLog = recordKind('memberAccountLog', {
  accountId: required(belongsTo('memberAccount', '订阅')),
  time: required(moment(), '请选择消费时间'),
  startDate: required(day('开始时间'), '请选择开始时间'),
  endDate: required(day('结束时间'), '请选择结束时间'),
  price: required(ranged(money(), 0.01), '请输入消费金额'),
  remark: text(200, '备注'),
  images: vouchers,
})

/**
 * A record with its current end date. `isRenewed` says whether a later record has renewed it since the user entered an end date.
 */
export type Ending<R> = R & { isRenewed: boolean }
export type MemberCard = RecordOf<typeof memberCard>
export type CardLog = RecordOf<typeof memberCardLog>
export type MemberType = RecordOf<typeof memberType>
export type Account = RecordOf<typeof memberAccount>
export type Renewal = RecordOf<typeof memberAccountLog>
export type Subscription = Ending<Account> & { typeName: string; typeIcon: string; typeColor: string; classify: number }
type ListedSubscription = Omit<Subscription, 'accountPassword'> & { totalAmount: number }

/** The last day of a term of months. "" if that is beyond the year 9999. */
export function endOfMonths(start: string, months: number): string {
  const end = addDays(monthsOn(start, months), -1)
  return isDay(end) ? end : ''
}
/** The first month of a subscription is a calendar month … */
export const subscriptionEnd = (start: string, cycle: number) => endOfMonths(start, [1, 3, 12, 1200][cycle] ?? 12)
/** … but a renewal for a month lasts 30 days. */
export const renewalEnd = (start: string, cycle: number) =>
  cycle === QUARTER || cycle === YEAR ? subscriptionEnd(start, cycle) : addDays(start, 29)

/** The end date after the start date has changed. It is the end of the first term, unless the record has been renewed since. */
export const endWith = (start: string, first: string, stored?: Ending<{ endDate: string }>) =>
  stored?.isRenewed && stored.endDate > start ? stored.endDate : first

/** The period that the next payment of a subscription is for. */
export function nextPeriod({ paymentCycle, startDate, endDate }: Pick<Account, 'paymentCycle' | 'startDate' | 'endDate'>) {
  if (paymentCycle === PERMANENT) return { startDate, endDate }
  const start = addDays(endDate, 1)
  return isDay(start) ? { startDate: start, endDate: renewalEnd(start, paymentCycle) } : { startDate: '', endDate: '' }
}

export type Payment = Pick<CardLog, 'time' | 'price'>

export const totalOf = (payments: readonly Payment[]) => addUp(payments.map(({ price }) => price ?? 0))

/** What was spent this month, per day of this month so far, and in total. */
export function spending(payments: readonly Payment[], today: string) {
  const month = totalOf(payments.filter(({ time }) => monthOf(time) === monthOf(today)))
  return { month, daily: round(month / +today.slice(8, 10), 2), all: totalOf(payments) }
}

declare module '../kinds' {
  interface Requests {
    listMemberAccount: ListRequest<'memberAccount'> & { typeName?: string; classify?: Id }
    appRechargeMemberCardLog: Save<'memberCardLog'>
  }
  interface Answers {
    appRechargeMemberCardLog: number
    appShowCountMemberCard: { totalPrice: number; dayPrice: number; allNum: number; allPrice: number }
    appShowCountMemberAccount: { monthTotalAmount: number; dayAmount: number; allNum: number; allTotalAmount: number }
    detailsMemberCard: { memberCard: Ending<MemberCard> }
    detailsMemberAccount: { memberAccount: Subscription }
    listMemberAccount: ListedSubscription[]
  }
}
