import { type Bill, type BillDayGroup, NO_CATEGORY, bill } from '../../../model/books/bill/bill'
import { addMonths, daysIn, monthOf } from '../../../model/day'
import { twoDigits } from '../../../model/decimal'
import type { RecordOf } from '../../../model/fields'
import { addUp } from '../../../model/money'
import type { Period } from '../../../model/period'
import { Refusal } from '../../../model/refusal'
import { type Reading, isGiven, readId } from '../../call'
import { type Kind, ownedKind } from '../../ownedKind'
import { during, readPeriod } from '../../period'
import { type Sql, sql } from '../../store'
import { exportBills } from './exportBills'

/** The requested year, or one month of it. */
function askedPeriod({ input, today }: Reading): Period {
  const { year, month } = input
  const day = `${isGiven(year) ? year : today.slice(0, 4)}-${isGiven(month) ? twoDigits(String(month)) : '01'}-01`
  return readPeriod(isGiven(month) ? 2 : 3, day)
}

const currentBookId = (call: Reading) => call.house.kind('billBook').find(call, sql`"checked" = 1`)?.id ?? 0

/** The bills of the requested book, where 0 is the system's book. Without one, those of the current book. */
function ofBook(call: Reading) {
  const { user, input } = call
  const bookId = isGiven(input.bookId) ? readId(input.bookId) : currentBookId(call)
  return sql`"bill"."userId" = ${user} AND "bill"."bookId" = ${bookId}`
}

/** The expenses and incomes of each day or month in a period. None is missing, and they are in order. */
function countByTime(call: Reading, where: Sql, period: Period, by: 'day' | 'month') {
  const firstMonth = monthOf(period.from)
  const keys = by === 'day' ? daysIn(period) : Array.from({ length: 12 }, (_, month) => addMonths(firstMonth, month))
  const lists = [0, 1].map(() => Object.fromEntries(keys.map((key) => [key, 0])))
  const sums = call.store.all<{ key: string; type: number; cents: number }>(
    sql`SELECT substr("time", 1, ${keys[0]!.length}) AS "key", "type", sum("amount") AS "cents"
      FROM "bill" WHERE ${where} AND ${during('time', period)} GROUP BY "key", "type"`,
  )
  for (const { key, type, cents } of sums) lists[type]![key] = cents / 100
  return { disburseList: lists[0]!, receivedList: lists[1]! }
}

/** The bills of a category. 0 stands for bills whose category is missing or deleted. */
const ofCategory = (call: Reading, itemId: number) =>
  itemId ? sql`"itemId" = ${itemId}` : sql`"itemId" NOT IN (SELECT "id" FROM "billType" WHERE "userId" = ${call.user})`

function dayOf(billList: Bill[]): BillDayGroup {
  const sum = (type: number) => addUp(billList.filter((bill) => bill.type === type).map(({ amount }) => amount))
  return { time: billList[0]!.time, receivedAmount: sum(1), sendAmount: sum(0), billList }
}

/**
 * The newest day comes first. The bills are read while they are sent, because a year may have more of them than fit in memory.
 */
async function* list(call: Reading, kind: Kind<RecordOf<typeof bill>>): AsyncGenerator<BillDayGroup[]> {
  const { time, itemId, type } = call.input
  // If a day is given, the month is ignored. After a swipe, the request may still contain the previous month.
  const period = isGiven(time) ? { from: String(time), to: String(time) } : askedPeriod(call)
  const category = isGiven(itemId) ? ofCategory(call, readId(itemId)) : sql`1`
  // Bills without a category can have either type.
  const ofType = isGiven(type) ? sql`"type" = ${Number(bill.fields.type.read(type))}` : sql`1`
  const where = sql`${ofBook(call)} AND ${during('time', period)} AND ${category} AND ${ofType}`

  /** The last day of a piece may continue in the next piece. */
  let day: Bill[] = []
  for await (const bills of kind.list(call, where, sql`"time" DESC, "id" DESC`)) {
    const whole: BillDayGroup[] = []
    for (const bill of bills as Bill[]) {
      if (day.length && day[0]!.time !== bill.time) {
        whole.push(dayOf(day))
        day = []
      }
      day.push(bill)
    }
    yield whole
  }
  if (day.length) yield [dayOf(day)]
}

function countByItem(call: Reading) {
  const period = askedPeriod(call)
  const rows = call.store
    .all<{ itemId: number | null; itemName: string; iconUrl: string; type: 0 | 1; cents: number }>(
      sql`SELECT "billType"."id" AS "itemId", "billType"."name" AS "itemName", "billType"."remark" AS "iconUrl", "bill"."type", sum("amount") AS "cents"
        FROM "bill" LEFT JOIN "billType" ON "billType"."id" = "bill"."itemId"
        WHERE ${ofBook(call)} AND ${during('time', period)} GROUP BY "billType"."id", "bill"."type" ORDER BY "cents" DESC`,
    )
    .map(({ itemId, itemName, iconUrl, type, cents }) => ({
      itemId: itemId ?? 0,
      itemName: itemName ?? NO_CATEGORY,
      iconUrl: iconUrl ?? '',
      amount: cents / 100,
      type,
      time: period.from,
    }))
  return { disburseList: rows.filter(({ type }) => !type), incomeList: rows.filter(({ type }) => type) }
}

export default ownedKind(bill, {
  // The first two contain everything that the sums need.
  indexes: [
    ['bookId', 'time', 'type', 'amount'],
    ['time', 'type', 'amount'],
    ['account', 'time'],
  ],
  check({ amount, time }) {
    if (!amount || amount < 0) throw new Refusal('请输入大于0的数值')
    if (!time) throw new Refusal('请选择日期')
  },
  async view(bills, call): Promise<Bill[]> {
    const categories = new Map((await call.house.kind('billType').rows(call)).map((row) => [row.id, row]))
    const books = call.house.kind('billBook').rowNames(call)
    // Adding fields to the rows is much faster than copying them, which is noticeable for a full month.
    return bills.map((bill) => {
      const item = categories.get(bill.itemId)
      const subItem = categories.get(bill.subItemId)
      return Object.assign(bill, {
        amount: bill.amount!,
        itemId: bill.itemId || null,
        subItemId: bill.subItemId || null,
        account: bill.account || null,
        year: bill.time.slice(0, 4),
        month: bill.time.slice(5, 7),
        itemName: item?.name ?? '',
        subItemName: subItem?.name ?? '',
        iconUrl: item?.remark ?? '',
        subIconUrl: subItem?.remark ?? '',
        bookName: books.get(bill.bookId) ?? '默认账本',
      }) as Bill
    })
  },
  handlers: {
    /** A new bill goes into whatever book is current now. */
    appUpdate(call, kind) {
      return kind.save(call, readId(call.input.id) ? call.input : { bookId: currentBookId(call), ...call.input })
    },
    /** Exports the bills of a book for a month, a year, or all time. */
    appExport(call) {
      const { house, input } = call
      const book = readId(input.bookId)
      if (book) house.kind('billBook').own(call, book)
      return exportBills(call, sql`${ofBook(call)} AND ${isGiven(input.year) ? during('time', askedPeriod(call)) : sql`1`}`)
    },
    appList: list,
    appCountByTime(call) {
      const period = askedPeriod(call)
      const lists = countByTime(call, ofBook(call), period, isGiven(call.input.month) ? 'day' : 'month')
      const total = (list: Record<string, number>) => addUp(Object.values(list))
      return { disburseTotal: total(lists.disburseList), receivedTotal: total(lists.receivedList), ...lists }
    },
    appCountByItem: countByItem,
    /** Counts the days of a week (1) or a month (2) for all books together. */
    appCountForReview({ input, ...call }) {
      const period = readPeriod(Number(input.queryType) === 1 ? 1 : 2, isGiven(input.reviewTime) ? String(input.reviewTime) : call.today)
      return countByTime({ input, ...call }, sql`"userId" = ${call.user}`, period, 'day')
    },
  },
})
