import type { Bill } from '../bill/bill'
import type { FinanceProduct } from './finance'
import { daysBetween } from '../../day'
import {
  type RecordOf,
  GREATEST,
  choice,
  code,
  day,
  flag,
  jsonText,
  money,
  ranged,
  recordKind,
  rowWords,
  sealed,
  text,
  whole,
  worded,
  wordless,
} from '../../fields'
import { addUp, toCents } from '../../money'
import { type Shaped, is, readJson } from '../../shape'

/** An extra income (0) or expense (1) of the goods. */
const extraLine = is.object({ name: is.text(), price: is.numberText(-GREATEST, GREATEST), type: is.oneOf(0, 1), date: is.day })
export type ExtraLine = Shaped<typeof extraLine>
const extraLines = is.list(extraLine)

export const ASSET_STATES = ['使用中', '已损坏', '已卖出', '已送人', '已废弃']
export const CHARGE_MODES = ['按时间', '按次数'] as const

/** One editor writes both goods and money accounts, so they have the same fields. */
const fields = {
  name: text(50, '名称'),
  /** 0 means goods, 1 means a money account. */
  type: flag('资产类型', ['实物', '虚拟']),
  category: choice('type', '分类'),
  /** What the goods cost, or the cash in the account. Bills don't change it. */
  price: money('金额'),
  produceTime: day('购买日期'),
  expireTime: day('过保日期'),
  endTime: day('停用日期'),
  images: wordless(text(300, '图片')),
  icon: wordless(text(300, '图标')),
  colour: text(20, '颜色'),
  remark: text(200, '备注'),
  /** Whether the cost is spread over days (0) or uses (1). */
  chargeMode: flag('均价计算方式', CHARGE_MODES),
  useNum: ranged(whole('使用次数', 1), 0),
  /** 0 means that it is in use. Otherwise `endTime` is its last day. */
  status: worded(code([0, 1, 2, 3, 4], '状态'), ASSET_STATES),
  cardNumber: sealed(text(60, '卡号')),
  otherItem: worded(jsonText(extraLines, '附加项'), rowWords('name', 'price')),
}
const together = [['status', 'endTime']] as const
export const assets = recordKind('assets', fields, { together })
export const bankAssets = recordKind('bankAssets', fields, { together })

export const ASSET_COLOUR = '#7A8FA6'

/** The extra lines of a record. Undefined if the text can't be read. */
export const readExtraLines = (otherItem: string) => (otherItem ? readJson(extraLines, otherItem) : [])
/** The expenses minus the incomes. */
export const extraTotal = (lines: readonly ExtraLine[]) =>
  addUp(lines.map(({ type, price }) => (Number(type) === 1 ? 1 : -1) * (Number(price) || 0)))

/** Goods with their total cost, and their cost for each day or use. */
export interface Asset extends RecordOf<typeof assets> {
  categoryName: string
  amount: number
  days: number
  dayPrice: number
}
export function costOf(asset: RecordOf<typeof assets>, today: string): Pick<Asset, 'amount' | 'days' | 'dayPrice'> {
  const { price, otherItem, produceTime, chargeMode, useNum, status, endTime } = asset
  const amount = addUp([price ?? 0, extraTotal(readExtraLines(otherItem) ?? [])])
  // The first day counts too. Goods that are broken, sold or given away don't get any older.
  const days = produceTime ? Math.max(1, daysBetween(produceTime, (status && endTime) || today) + 1) : 0
  // Without the day of purchase, the cost of a day is unknown.
  const parts = chargeMode === 1 ? useNum || 1 : days
  return { amount, days, dayPrice: parts && toCents(amount / parts) / 100 }
}

export interface AssetList {
  list: Asset[]
  num: number
  totalAmount: number
  /** The sums of the goods counted by days and by uses. */
  totalDayAmount: number
  totalNumAmount: number
}

/** A money account with its total, which is the cash plus the money in its finance products. */
export interface MoneyAccount extends RecordOf<typeof bankAssets> {
  categoryName: string
  amount: number
}
export interface MoneyAccountList {
  list: MoneyAccount[]
  totalAmount: number
  totalPrice: number
  totalFinanceAmount: number
  /** The expected income. Others rely on the misspelt name. */
  totalExceptAmount: number
}
/** How much of an account's money is in finance products. */
export const financeAmount = ({ amount, price }: Pick<MoneyAccount, 'amount' | 'price'>) => Math.max(0, addUp([amount || 0, -(price ?? 0)]))

/** The account that pays a bill, as far as the bill needs to know it. */
export type PayingAccount = Pick<MoneyAccount, 'id' | 'name' | 'colour' | 'icon' | 'categoryName' | 'price'>

declare module '../../kinds' {
  interface Views {
    assets: Asset
    bankAssets: MoneyAccount
  }
  interface Requests {
    /** Returns all bills, or one page of them. */
    detailBankAssets: { id?: Id; pageNum?: number; pageSize?: number }
  }
  interface Answers {
    detailBankAssets: { bankAssets: MoneyAccount; bankAssetsDetails: FinanceProduct[]; bills: Bill[]; billCount: number }
    listAccountList: { list: PayingAccount[] }
    listAssets: AssetList
    listBankAssets: MoneyAccountList
  }
}
