import { type RecordOf, belongsTo, choice, day, flag, mayBeGone, money, recordKind, text, wordless } from '../../fields'

export const bill = recordKind(
  'bill',
  {
    /** 0 is the system's book. */
    bookId: belongsTo('billBook', '账本'),
    /** 0 is an expense, 1 an income. */
    type: flag('收支类型', ['支出', '收入']),
    amount: money('金额'),
    itemId: mayBeGone(choice('billType', '分类')),
    subItemId: mayBeGone(choice('billType', '子分类')),
    time: day('日期'),
    remark: text(500, '备注'),
    images: wordless(text(300, '图片')),
    /** The money account that paid the bill. */
    account: mayBeGone(choice('bankAssets', '账户')),
  },
  { together: [['type', 'itemId', 'subItemId']] },
)

/** A bill as lists return it, with the names and pictures of its category. */
export interface Bill extends Omit<RecordOf<typeof bill>, 'amount' | 'itemId' | 'subItemId' | 'account'> {
  amount: number
  itemId: number | null
  subItemId: number | null
  account: number | null
  /** The year and the month of `time`, such as "2026" and "03". */
  year: string
  month: string
  itemName: string
  subItemName: string
  iconUrl: string
  subIconUrl: string
  bookName: string
}

export interface BillDayGroup {
  time: string
  receivedAmount: number
  sendAmount: number
  billList: Bill[]
}

/**
 * The sums of a month by day ("2026-03-14"), or of a year by month ("2026-03"). No day or month is missing, and they are in
 * order.
 */
export interface BillTimeTotals {
  disburseTotal: number
  receivedTotal: number
  disburseList: Record<string, number>
  receivedList: Record<string, number>
}

export interface BillItemTotal {
  /** 0 stands for bills whose category is missing or deleted. */
  itemId: number
  itemName: string
  iconUrl: string
  amount: number
  type: 0 | 1
  /** The first day of the period. */
  time: string
}
interface BillItemTotals {
  disburseList: BillItemTotal[]
  incomeList: BillItemTotal[]
}

type Named = Partial<Pick<Bill, 'itemName' | 'subItemName' | 'subItemId' | 'iconUrl' | 'subIconUrl'>>

export const NO_CATEGORY = '未分类'

/** "餐饮-午餐", or only the first name if it contains the second. */
export function getBillCategoryName({ itemName, subItemName }: Named): string {
  if (itemName && subItemName) return itemName.includes(subItemName) ? itemName : `${itemName}-${subItemName}`
  return itemName || subItemName || NO_CATEGORY
}

export const getBillIconUrl = ({ subItemId, iconUrl, subIconUrl }: Named): string =>
  (subItemId && subIconUrl) || iconUrl || subIconUrl || ''

declare module '../../kinds' {
  interface Views {
    bill: Bill
  }
  interface Requests {
    listBill: ListRequest<'bill'> & { year?: Id; month?: Id }
  }
  interface Answers {
    countByItemBill: BillItemTotals
    countByTimeBill: BillTimeTotals
    exportBill: Blob
    listBill: BillDayGroup[]
    listBillCountForReview: Pick<BillTimeTotals, 'disburseList' | 'receivedList'>
  }
}
