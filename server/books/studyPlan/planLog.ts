import { type Task, planLog, ticksOf } from '../../../model/books/studyPlan'
import { commaList } from '../../../model/commaList'
import type { Call } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

const kind = ownedKind(planLog, { unique: ['planId', 'time'] })
export default kind

/** Tells the days on which a task of the plan was ticked off. */
export function tickedDays(call: Call, planId: number) {
  const logs = kind.rows(call, sql`"planId" = ${planId} AND ("timeLogs" <> '' OR "proLogs" <> '')`)
  return (task: Task) => logs.filter((log) => commaList(log[ticksOf(task)]).includes(String(task.id))).map(({ time }) => time)
}
