import {
  type CountedHabit,
  type DayHabit,
  type Habit,
  type LogsByMonth,
  habit,
  habitComplaint,
  goalOn,
  habitDay,
  isHabitDue,
} from '../../../model/books/habit'
import { daysIn } from '../../../model/day'
import { groupBy, groupByDay } from '../../../model/group'
import type { Period } from '../../../model/period'
import { Refusal } from '../../../model/refusal'
import type { Reading } from '../../call'
import { iconUrlOf } from '../../common/iconCatalogue'
import { type Kind, ownedKind } from '../../ownedKind'
import { during, inForce, readPeriod } from '../../period'
import { type Sql, sql } from '../../store'
import { inTurns } from '../../turns'
import habitLog from './habitLog'

const ACTIVE = sql`"status" = 0`

const pictured = (habit: Habit) => ({ ...habit, iconUrl: iconUrlOf(habit.checkedIcon ?? 0) })

function counted(call: Reading, habit: Habit): CountedHabit {
  const goal = inForce(habit.versions, ({ repeatNum }) => repeatNum)
  const figures = call.store.one<Pick<CountedHabit, 'resultDays' | 'resultNums'>>(sql`
    SELECT total("count" >= ${goal}) AS "resultDays", total("count") AS "resultNums"
    FROM (SELECT "time", count(*) AS "count" FROM "habitLog" WHERE "userId" = ${call.user} AND "viewItemId" = ${habit.id} GROUP BY "time")`)
  return { ...pictured(habit), ...figures! }
}

/** The check-ins of the requested habit in a month (2) or a year (3). */
async function askedLogs(call: Reading, kind: Kind<Habit>, queryType: 2 | 3) {
  const period = readPeriod(queryType, call.input.queryTime)
  return groupByDay(await habitLog.rows(call, sql`"viewItemId" = ${kind.own(call, call.id).id} AND ${during('time', period)}`))
}

/**
 * Returns a function that yields the habits of a day in the period, with their goals and check-ins. It yields undefined for a
 * habit that isn't due. A day with check-ins always counts, whatever the rule says now.
 */
export async function habitsIn(call: Reading, period: Period, which?: Sql) {
  const habits = await call.house.kind('habit').rows(call, which)
  const logs = groupBy((await habitLog.rows(call, during('time', period))).reverse(), (log) => `${log.viewItemId} ${log.time}`)
  return function* (day: string): Generator<DayHabit | undefined> {
    for (const habit of habits) {
      const habitLogs = logs.get(`${habit.id} ${day}`) ?? []
      const isThere = habitLogs.length || isHabitDue(habit, day)
      yield isThere ? { ...pictured(habit), repeatNum: goalOn(habit, day), habitLogs } : undefined
    }
  }
}

export default ownedKind(habit, {
  sorted: true,
  // Each of a day's reminders may stand for a check-in of its own, such as three pills, even if the goal is a single one. If there
  // are as many as the goal says, each check-in settles the next of them.
  doneOn: (day, user) => sql`SELECT "habit"."id", count(*) AS "count", "warnTime" AS "times",
      1 + length("warnTime") - length(replace("warnTime", ',', '')) AS "reminders"
    FROM "habitLog" JOIN "habit" ON "habit"."id" = "viewItemId" WHERE "habitLog"."userId" = ${user} AND "time" = ${day}
    GROUP BY "habit"."id" HAVING "reminders" = "repeatNum" OR count(*) >= max("repeatNum", "reminders")`,
  check(row) {
    const complaint = habitComplaint(row)
    if (complaint) throw new Refusal(complaint)
  },
  handlers: {
    getHabitDetail: (call, kind) => counted(call, kind.own(call, call.id)),
    appUpdateStatus(call, kind) {
      const { status, eventIds } = call.input
      return kind.change(call, call.id, { status, ...(eventIds !== undefined && { eventIds }) })
    },
    // If the calendar isn't for a habit, the id is empty.
    appCountByTime: async (call, kind) => (call.input.id === '' ? {} : Object.fromEntries(await askedLogs(call, kind, 2))),
    async appCountByYear(call, kind) {
      const months: LogsByMonth = Object.fromEntries(Array.from({ length: 12 }, (_, i) => [i + 1, {}]))
      for (const [day, logs] of await askedLogs(call, kind, 3)) months[+day.slice(5, 7)]![day] = logs
      return months
    },
    async appWeekAndMonthList(call, kind) {
      const period = readPeriod(call.input.queryType, call.input.reviewTime || call.today)
      const days = daysIn(period)
      const logs = groupBy(await habitLog.rows(call, during('time', period)), (log) => log.viewItemId)
      const habits = (await kind.rows(call)).filter(
        ({ id, createTime, status }) => logs.has(id) || (!status && createTime.slice(0, 10) <= period.to),
      )
      return inTurns(habits, (habit) => {
        const { id, name, checkedIcon, background, iconUrl } = pictured(habit)
        const own = groupByDay(logs.get(id) ?? [])
        const habitLogs = days.map((day) => habitDay(habit, day, own.get(day)?.length ?? 0))
        return { id, name, checkedIcon, background, iconUrl, habitLogs }
      })
    },
    async appCountByType(call, kind) {
      const groups: Record<Habit['type'], CountedHabit[]> = { 0: [], 1: [], 2: [], 3: [] }
      const rows = await kind.rows(call, sql`"status" = ${habit.fields.status.read(call.input.status)}`)
      for (const row of await inTurns(rows, (row) => counted(call, row))) groups[row.type].push(row)
      return groups
    },
    async appList(call) {
      const period = readPeriod(0, call.input.searchValue || call.today)
      const habitsOn = await habitsIn(call, period, ACTIVE)
      return [...habitsOn(period.day)].filter((habit) => habit !== undefined)
    },
  },
})
