import { goalOn, habitLog } from '../../../model/books/habit'
import { type Call, readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

/** The last check-in of a day whose goal another device has reached since this one was drawn. A note is worth a record of its own. */
function reachedElsewhere(call: Call): number | undefined {
  const { viewItemId, time, isTick, remark } = call.input
  if (!isTick || remark) return undefined
  const { versions } = call.house.kind('habit').own(call, readId(viewItemId))
  const logs = call.house.kind('habitLog').rows(call, sql`"viewItemId" = ${readId(viewItemId)} AND "time" = ${String(time)}`)
  return logs.length >= goalOn({ versions }, String(time)) ? logs.at(-1)?.id : undefined
}

export default ownedKind(habitLog, {
  order: sql`"time", "id"`,
  indexes: [['time'], ['viewItemId', 'time']],
  // Also when the request names an earlier one.
  alwaysNew: true,
  handlers: { appUpdate: (call, kind) => reachedElsewhere(call) ?? kind.insert(call, call.input) },
})
