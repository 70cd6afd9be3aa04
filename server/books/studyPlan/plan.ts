import {
  type ListedPlan,
  type Plan,
  type Task,
  dueDays,
  plan,
  planComplaint,
  plannedMinutes,
  studyColour,
  versionsOf,
} from '../../../model/books/studyPlan'
import { commaList } from '../../../model/commaList'
import { sum } from '../../../model/decimal'
import { groupBy } from '../../../model/group'
import { Refusal } from '../../../model/refusal'
import type { Reading } from '../../call'
import { ownedKind } from '../../ownedKind'
import { during, inForce, readPeriod } from '../../period'
import { sql } from '../../store'
import { inTurns } from '../../turns'
import planDetail from './planDetail'
import { tickedDays } from './planLog'
import { NO_SUBJECT, subjectsFor } from './subjects'

const tasksOf = (call: Reading, { id }: Plan) => planDetail.rows(call, sql`"planId" = ${id}`)

const entriesOf = (call: Reading, { id }: Task) => sql`"planDetailLog" WHERE "userId" = ${call.user} AND "planDetailId" = ${id}`

/**
 * The days on which the task was studied for as long as planned. They are joined into one text, because reading years of rows
 * would take much longer.
 */
function studiedDays(call: Reading, task: Task) {
  const joined = call.store.one<{ days: string | null }>(sql`
    SELECT group_concat("time") AS "days" FROM (
      SELECT "time" FROM ${entriesOf(call, task)}
      GROUP BY "time" HAVING total("duration") >= ${inForce(versionsOf(task), plannedMinutes)})`)
  return commaList(joined!.days ?? '')
}

const minutesOf = (call: Reading, task: Task, days: { from: string; to: string }) =>
  call.store.one<{ minutes: number }>(sql`SELECT total("duration") AS "minutes" FROM ${entriesOf(call, task)} AND ${during('time', days)}`)!
    .minutes

/**
 * A task is done on a day if it was ticked off or studied for as long as planned. Before it was added, it can be done, but not be
 * missed.
 */
async function listed(call: Reading, plan: Plan): Promise<ListedPlan> {
  const tasks = await tasksOf(call, plan)
  const subjectOf = subjectsFor(call, tasks)
  const ticksOf = await tickedDays(call, plan.id)
  const counts = await inTurns(tasks, (task) => {
    const done = new Set([...ticksOf(task), ...studiedDays(call, task)])
    const added = task.versions[0]!.from
    const due = dueDays(task, plan).filter((day) => day >= added || done.has(day))
    return { due: due.length, done: due.filter((day) => done.has(day)).length }
  })
  const due = sum(counts.map(({ due }) => due))
  return {
    ...plan,
    detailCount: tasks.length,
    process: due && Math.round((sum(counts.map(({ done }) => done)) * 100) / due),
    typeName: [...new Set(tasks.flatMap((task) => subjectOf(task)?.name ?? []))].join(),
  }
}

export default ownedKind(plan, {
  order: sql`"status", "id" DESC`,
  check(row) {
    const complaint = planComplaint(row)
    if (complaint) throw new Refusal(complaint)
  },
  handlers: {
    appList: async (call, kind) => inTurns(await kind.rows(call, kind.filtered(call)), (plan) => listed(call, plan)),
    async appCount(call, kind) {
      const tasks = await tasksOf(call, kind.own(call, call.id))
      const period = readPeriod(call.input.queryType ?? 0, call.input.queryDay || call.today)
      const subjectOf = subjectsFor(call, tasks)
      const shares = [...groupBy(tasks, (task) => subjectOf(task)?.name ?? NO_SUBJECT)].flatMap(([name, same], place) => {
        const duration = sum(same.map((task) => minutesOf(call, task, period)))
        return duration ? [[name, { duration, typeColour: subjectOf(same[0]!)?.remark || studyColour(place) }] as const] : []
      })
      return { detail: Object.fromEntries(shares) }
    },
  },
})
