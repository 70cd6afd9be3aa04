import {
  type PlanDayReply,
  dueRule,
  loggedMinutes,
  planDays,
  planDetail,
  plannedMinutes,
  ruleComplaint,
  versionsOf,
} from '../../../model/books/studyPlan'
import { daysBetween } from '../../../model/day'
import { groupBy } from '../../../model/group'
import { Refusal } from '../../../model/refusal'
import { asOn } from '../../../model/versions'
import { type Reading, readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { readDay } from '../../period'
import { sql, within } from '../../store'
import { inTurns } from '../../turns'
import planDetailLog from './planDetailLog'
import planLog, { tickedDays } from './planLog'
import { NO_SUBJECT, subjectsFor } from './subjects'

async function planDay(call: Reading): Promise<PlanDayReply> {
  const plan = call.house.kind('plan').own(call, readId(call.input.planId))
  const day = readDay(call.input.queryTime || call.today)
  const tasks = await kind.rows(call, sql`"planId" = ${plan.id}`)
  const subjectOf = subjectsFor(call, tasks)
  const ticksOf = await tickedDays(call, plan.id)

  const ids = tasks.map(({ id }) => id)
  const ofDay = await planDetailLog.rows(call, sql`${within(sql`"planDetailId"`, ids)} AND "time" = ${day}`)
  const logs = groupBy(ofDay, ({ planDetailId }) => planDetailId)
  const all = await inTurns(tasks, (row) => {
    const task = asOn({ ...row, versions: versionsOf(row) }, day)
    const ticks = ticksOf(task)
    return {
      ...task,
      typeName: subjectOf(task)?.name ?? '',
      color: task.remark || (subjectOf(task)?.remark ?? ''),
      planStartTime: plan.startTime,
      planEndTime: plan.endTime,
      planDetailLogs: logs.get(task.id) ?? [],
      isLog: ticks.includes(day) ? (1 as const) : (0 as const),
      proDays: task.category ? ticks.length : 0,
    }
  })

  const minutes = new Map<string, number>()
  for (const task of all) {
    const studied = task.planDetailLogs.length ? loggedMinutes(task.planDetailLogs) : task.isLog * plannedMinutes(task)
    const name = task.typeName || NO_SUBJECT
    if (studied) minutes.set(name, (minutes.get(name) ?? 0) + studied)
  }
  return {
    plan,
    total: planDays(plan),
    current: daysBetween(plan.startTime, call.today),
    // What was done stays visible, whatever the rule says now.
    planDetails: all.filter((task) => task.planDetailLogs.length || task.isLog || dueRule(task, plan)(day)),
    planLog: planLog.find(call, sql`"planId" = ${plan.id} AND "time" = ${day}`) ?? {},
    typeCount: Object.fromEntries(minutes),
  }
}

const kind = ownedKind(planDetail, {
  order: sql`"startTime", "id"`,
  check(task) {
    if (!task.category && !task.type) throw new Refusal('请选择科目')
    if ((!task.category || task.startTime) && !plannedMinutes(task)) throw new Refusal('结束时间需大于开始时间')
    const complaint = ruleComplaint(task)
    if (complaint) throw new Refusal(complaint)
  },
  handlers: { appLog: planDay },
})
export default kind
