import { type BillDayGroup, type BillTimeTotals, getBillCategoryName, getBillIconUrl } from '@model/books/bill/bill'
import { widgetFeed } from '@/utils/widgetFeed'

interface MonthOfBills {
  /** "2026-03". */
  month: string
  book?: { id: number; name: string; budget: number | null }
  days: readonly BillDayGroup[]
  totals: Pick<BillTimeTotals, 'disburseTotal' | 'receivedTotal'>
}

const RECORDS = 8

/** What the home-screen widget shows of the bills: the totals of the month and of today, the total of each day, and the latest bills. */
export function billSnapshot({ month, book, days, totals }: MonthOfBills, today: string) {
  const group = days.find(({ time }) => time === today)
  return {
    year: +month.slice(0, 4),
    month: +month.slice(5, 7),
    bookId: book?.id ?? 0,
    bookName: book?.name || '记账',
    budget: book?.budget ?? 0,
    monthExpense: totals.disburseTotal,
    monthIncome: totals.receivedTotal,
    todayExpense: group?.sendAmount ?? 0,
    todayIncome: group?.receivedAmount ?? 0,
    records: days
      .flatMap(({ billList }) => billList)
      .slice(0, RECORDS)
      .map((bill) => ({
        id: bill.id,
        name: getBillCategoryName(bill),
        iconUrl: getBillIconUrl(bill),
        amount: bill.amount,
        type: bill.type,
        time: bill.time,
        remark: bill.remark || null,
      })),
    days: days.map(({ time, sendAmount, receivedAmount }) => ({ date: time, expense: sendAmount, income: receivedAmount })),
  }
}

export const billWidget = widgetFeed('BillWidget', 'syncBillData', billSnapshot)
