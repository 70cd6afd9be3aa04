import { NO_CATEGORY } from '../../../model/books/bill/bill'
import type { Reading } from '../../call'
import { type Sql, join, name, sql } from '../../store'
import { takingTurns } from '../../turns'
import { type Cell, type Column, writeWorkbook } from './workbook'

/** The columns of the workbook, each with its value in the query. Together they fit on a sheet of paper. */
const COLUMNS: (Column & { value: Sql })[] = [
  // Spreadsheets count days from the end of 1899.
  { title: '日期', value: sql`julianday("time") - julianday('1899-12-30')`, width: 11, format: 'yyyy-mm-dd', align: 'left' },
  { title: '类型', value: sql`iif("bill"."type", '收入', '支出')`, width: 6 },
  { title: '分类', value: sql`ifnull("item"."name", ${NO_CATEGORY})`, width: 12 },
  { title: '子分类', value: sql`"subItem"."name"`, width: 12 },
  { title: '金额', value: sql`"amount" / 100.0`, width: 12, format: '0.00' },
  { title: '账户', value: sql`"bankAssets"."name"`, width: 14 },
  { title: '备注', value: sql`nullif("bill"."remark", '')`, width: 36, wrap: true },
]

const ROWS_AT_ONCE = 500

/**
 * Yields the oldest bills first. They are read a few at a time, so that other requests get their turn and little is in memory.
 */
async function* rowsOf({ store }: Reading, where: Sql): AsyncGenerator<Cell[][]> {
  const values = join(COLUMNS.map(({ value }, i) => sql`${value} AS ${name(`column${i}`)}`))
  const turn = takingTurns()
  let last = { day: '', id: 0 }
  for (;;) {
    await turn()
    const bills = store.all<{ day: string; id: number } & Record<string, Cell>>(
      sql`SELECT "time" AS "day", "bill"."id", ${values}
        FROM "bill" LEFT JOIN "billType" AS "item" ON "item"."id" = "itemId" LEFT JOIN "billType" AS "subItem" ON "subItem"."id" = "subItemId"
        LEFT JOIN "bankAssets" ON "bankAssets"."id" = "account"
        WHERE ${where} AND ("time", "bill"."id") > (${last.day}, ${last.id}) ORDER BY "time", "bill"."id" LIMIT ${ROWS_AT_ONCE}`,
    )
    if (!bills.length) return
    last = bills.at(-1)!
    yield bills.map(({ day: _, id: __, ...cells }) => Object.values(cells))
  }
}

/** Returns the bills that meet the condition as a workbook. */
export const exportBills = (call: Reading, where: Sql) => writeWorkbook('账单', COLUMNS, rowsOf(call, where))
