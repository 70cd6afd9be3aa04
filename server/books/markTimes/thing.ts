import { type Thing, type ThingCount, thing } from '../../../model/books/markTimes/thing'
import { daysIn } from '../../../model/day'
import { sum } from '../../../model/decimal'
import { Refusal } from '../../../model/refusal'
import { iconUrlOf } from '../../common/iconCatalogue'
import { ownedKind } from '../../ownedKind'
import { during, readPeriod } from '../../period'
import { sql } from '../../store'
import { inTurns } from '../../turns'

export default ownedKind(thing, {
  sorted: true,
  check({ name }) {
    if (!name) throw new Refusal('请输入名称')
  },
  view: (rows, { store, user }): Thing[] =>
    rows.map((row) => ({
      ...row,
      iconUrl: iconUrlOf(row.icon ?? 0),
      preTime: store.one<{ time: string | null }>(
        sql`SELECT max("time") AS "time" FROM "thingRecord" WHERE "userId" = ${user} AND "thingId" = ${row.id}`,
      )!.time,
    })),
  handlers: {
    async appCount(call, kind): Promise<ThingCount[]> {
      const period = readPeriod(call.input.queryType, call.input.queryTime)
      const days = daysIn(period)
      return inTurns(await kind.answer<Thing>(call, await kind.rows(call, kind.filtered(call))), (row) => {
        const counts = call.store.all<{ day: string; count: number }>(
          sql`SELECT substr("time", 1, 10) AS "day", count(*) AS "count" FROM "thingRecord"
            WHERE "userId" = ${call.user} AND "thingId" = ${row.id} AND ${during('time', period)} GROUP BY 1`,
        )
        const byDay = new Map(counts.map(({ day, count }) => [day, count]))
        return {
          ...row,
          recordsNum: sum(counts.map(({ count }) => count)),
          thingRecords: days.map((day) => byDay.get(day) ?? null),
        }
      })
    },
  },
})
