import { type Task, planLog, ticksOf } from '../../../model/books/studyPlan'
import { commaList } from '../../../model/commaList'
import { groupBy } from '../../../model/group'
import type { Reading } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

const kind = ownedKind(planLog, { unique: ['planId', 'time'] })
export default kind

/** Returns a function that tells the days on which a task of the plan was ticked off. */
export async function tickedDays(call: Reading, planId: number) {
  const logs = await kind.rows(call, sql`"planId" = ${planId} AND ("timeLogs" <> '' OR "proLogs" <> '')`)
  const ticks = logs.flatMap(({ time, timeLogs, proLogs }) =>
    Object.entries({ timeLogs, proLogs }).flatMap(([list, ids]) =>
      [...new Set(commaList(ids))].map((id) => ({ key: `${list} ${id}`, time })),
    ),
  )
  const byTask = groupBy(ticks, ({ key }) => key)
  return (task: Task) => (byTask.get(`${ticksOf(task)} ${task.id}`) ?? []).map(({ time }) => time)
}
