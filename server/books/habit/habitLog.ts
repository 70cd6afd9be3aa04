import { goalOn, habitLog } from '../../../model/books/habit'
import { type Call, readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

/**
 * If another device has reached the goal of the day since this screen was drawn, returns the day's last check-in. A check-in with
 * a note is always saved.
 */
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
  // This is also true if the request has the id of an earlier one.
  alwaysNew: true,
  handlers: { appUpdate: (call, kind) => reachedElsewhere(call) ?? kind.insert(call, call.input) },
})
