import { type Move, type Target, progressOf, target } from '../../../model/books/target'
import { sum } from '../../../model/decimal'
import { groupBy } from '../../../model/group'
import { Refusal } from '../../../model/refusal'
import { iconUrlOf } from '../../common/iconCatalogue'
import { ownedKind } from '../../ownedKind'
import { readPeriod } from '../../period'
import { sql, within } from '../../store'

export default ownedKind(target, {
  check({ startTime, endTime }) {
    if (endTime && endTime < startTime) throw new Refusal('结束时间需大于开始时间')
  },
  view(rows, call): Target[] {
    const ids = rows.map(({ id }) => id)
    const moves = call.store.all<Move & { viewItemId: number }>(
      sql`SELECT "viewItemId", "status", "step" FROM "targetLog" WHERE "userId" = ${call.user} AND ${within(sql`"viewItemId"`, ids)}`,
    )
    const byTarget = groupBy(moves, ({ viewItemId }) => viewItemId)
    return rows.map((row) => ({
      ...row,
      progress: progressOf(byTarget.get(row.id) ?? []),
      iconUrl: iconUrlOf(row.checkedIcon ?? 0),
      startDate: row.startTime,
      endDate: row.endTime,
    }))
  },
  handlers: {
    /** Returns the active targets that run in the week or month, and all targets with a step in it, with the progress at its end. */
    async appTargetMonthList(call, kind) {
      const { from, to } = readPeriod(call.input.queryMonth, call.input.reviewTime || call.today)
      const moved = sql`SELECT "viewItemId" FROM "targetLog" WHERE "userId" = ${call.user} AND "time" BETWEEN ${from} AND ${to}`
      const meetsIt = sql`"status" = 0 AND "startTime" <= ${to} AND ("endTime" >= ${from} OR "endTime" = '')`
      const targets = await kind.answer<Target>(call, await kind.rows(call, sql`(${meetsIt}) OR "id" IN (${moved})`))
      const later = groupBy(await call.house.kind('targetLog').rows(call, sql`"time" > ${to}`), ({ viewItemId }) => viewItemId)
      return targets.map((one) => ({ ...one, progress: sum([one.progress, -progressOf(later.get(one.id) ?? [])]) }))
    },
  },
})
