import { type DayTotal, drinkLog } from '../../../model/books/drink'
import { round } from '../../../model/decimal'
import { Refusal } from '../../../model/refusal'
import { isGiven } from '../../call'
import { ownedKind } from '../../ownedKind'
import { inMonth, onDay, readDay } from '../../period'
import { sql } from '../../store'

export default ownedKind(drinkLog, {
  order: sql`"time" DESC, "id" DESC`,
  indexes: [['time', 'capacity']],
  filters: { time: onDay('time'), queryMonth: inMonth('time') },
  check({ capacity }) {
    if (!capacity) throw new Refusal('请输入大于0的数值')
  },
  view(rows, call) {
    // The categories are read one by one, because `read` also finds deleted ones.
    const ids = [...new Set(rows.map(({ type }) => type))].filter(Boolean)
    const classes = new Map(ids.map((id) => [id, call.house.kind('type').read(call, id)]))
    return rows.map((row) => ({ ...row, typeName: classes.get(row.type)?.name ?? null, typeIcon: classes.get(row.type)?.icon ?? null }))
  },
  handlers: {
    /** Returns every day with a drink, newest first. If a day is given, returns that day, even if there was no drink. */
    appCount(call, kind) {
      const totals = call.store.all<DayTotal>(sql`SELECT "time", SUM("capacity") AS "capacity" FROM "drinkLog"
        WHERE "userId" = ${call.user} AND ${kind.filtered(call)} GROUP BY "time" ORDER BY "time" DESC`)
      if (!totals.length && isGiven(call.input.time)) return [{ time: readDay(call.input.time), capacity: 0 }]
      return totals.map(({ time, capacity }) => ({ time, capacity: round(capacity, 10) }))
    },
  },
})
