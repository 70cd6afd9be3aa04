import { type QueryType, addMonths, daysIn, isDay, monthOf } from '../../../model/day'
import { type RecordOf, day, json, recordKind } from '../../../model/fields'
import type { Period } from '../../../model/period'
import { Refusal } from '../../../model/refusal'
import { REPEAT } from '../../../model/repeat'
import { is } from '../../../model/shape'
import {
  DAY_GONE,
  type DaySchedule,
  type History,
  type Planned,
  type Schedule,
  type ScheduleCount,
  type ScheduleLog,
  type Scope,
  asItIs,
  changed,
  nextOccurrence,
  occurrenceOn,
  partsOn,
  schedule,
  seenOn,
  spanOf,
  versionsOf,
  without,
} from '../../../model/books/tarbar/schedule'
import { type Call, type Reading, isGiven, readId } from '../../call'
import { copyEvent, forgetEvents } from '../../calendar/events'
import { type Kind, ownedKind } from '../../ownedKind'
import { during, readPeriod } from '../../period'
import { iconUrlOf } from '../../common/iconCatalogue'
import { sql } from '../../store'
import { inTurns } from '../../turns'

/** A schedule as it is stored, with its history and the first and last day on which it can be due. */
const kept = recordKind(
  'schedule',
  { ...schedule.fields, history: json(is.trusted<History>()), firstDay: day(), lastDay: day() },
  { together: [REPEAT] },
)
type Kept = RecordOf<typeof kept>

function readDay(value: unknown): string {
  const day = String(value ?? '')
  if (!isDay(day)) throw new Refusal('日期格式不正确')
  return day
}

const columns = (plan: Planned) => ({ ...plan, ...(plan.repeatType < 2 && { repeatTime: plan.startDate }), ...spanOf(plan) })

/** The values in a request, after each field was read and checked. */
function valuesOf({ input }: Call): Partial<Schedule> {
  const values = Object.entries(schedule.fields).flatMap(([name, field]) => (name in input ? [[name, field.read(input[name])]] : []))
  return Object.fromEntries(values)
}

function check({ name, startTime, endTime, repeatType, startDate, endDate }: Kept) {
  if (!name.trim()) throw new Refusal('名称不为空')
  if (!startDate) throw new Refusal('请选择日期')
  if (startTime && endTime && endTime < startTime) throw new Refusal('结束时间大于开始')
  if (repeatType !== 0 && endDate && endDate < startDate) throw new Refusal('结束时间须大于开始')
}

function add(call: Call, kind: Kind<Kept>): number {
  const { startDate = '', time = '', ...values } = valuesOf(call)
  const plan = { ...emptySchedule, ...values, time, startDate: startDate || time || call.today }
  return kind.save(call, { ...columns(plan), id: call.id, revision: call.input.revision })
}
const emptySchedule = Object.fromEntries(Object.entries(schedule.fields).map(([name, { empty }]) => [name, empty])) as unknown as Schedule

const change =
  (scope: Scope) =>
  (call: Call, kind: Kind<Kept>): number => {
    const stored = kind.own(call, call.id)
    const { eventIds, time, ...values } = valuesOf(call)
    // Reminders always belong to the schedule as a whole.
    const whole = { ...(eventIds !== undefined && { eventIds }), ...(time !== undefined && { time }), revision: call.input.revision }
    if (!Object.keys(values).length) return kind.change(call, stored.id, whole)
    const plan = changed(stored, scope, scope === 'all' && !time ? '' : readDay(time), values)
    if (!plan) throw new Refusal(DAY_GONE)
    if (stored.repeatType === 0 && plan.repeatType === 0) moveLog(call, stored, plan.startDate)
    return kind.change(call, stored.id, { ...columns(plan), ...whole })
  }

/**
 * If a schedule doesn't repeat and is moved, its log moves too. But if it was done by today and is now planned for a later day, it
 * has to be done again.
 */
function moveLog({ store, today }: Call, { id, startDate }: Kept, to: string) {
  store.run(
    sql`UPDATE OR REPLACE "scheduleLog" SET "time" = ${to} WHERE "scheduleId" = ${id} AND "time" = ${startDate} AND "time" <> ${to}
      AND ("status" = 0 OR "time" > ${today} OR ${to} <= ${today})`,
  )
}

/** `type` 0 deletes one day, 1 deletes that day and all later ones, and 2 deletes the whole schedule. */
function remove(call: Call, kind: Kind<Kept>): number {
  const { type, time } = call.input
  const stored = kind.own(call, readId(call.input.scheduleId))
  if (Number(type) === 2) return kind.remove(call, stored.id)
  if (Number(type) !== 0 && Number(type) !== 1) throw new Refusal('请选择要删除的日程')
  const day = readDay(time)
  const andLater = Number(type) === 1
  const logs = call.house.kind('scheduleLog')
  const ofSchedule = sql`"scheduleId" = ${stored.id}`
  logs.removeAll(call, sql`${ofSchedule} AND ${andLater ? sql`"time" >= ${day}` : sql`"time" = ${day}`}`)
  const left = without(stored, day, andLater)
  if (!left) {
    // It may have been done on days that it used to have. Those stay.
    const last = logs.find(call, sql`${ofSchedule} AND "status" = 1`, sql`"time" DESC`)
    if (!last) return kind.remove(call, stored.id)
    forgetEvents(call, 'schedule', stored.id)
    const { time } = last
    const once = { ...stored, repeatType: 0, repeatTime: time, startDate: time, endDate: '', history: null } as const
    return kind.change(call, stored.id, { ...columns(once), eventIds: '' })
  }
  const { eventIds } = valuesOf(call)
  return kind.change(call, stored.id, { ...columns(left), ...(eventIds !== undefined && { eventIds }) })
}

/** Selects what may be due in the period, and what was done in it. */
const between = (from: string, to: string, { user }: Reading) => sql`("lastDay" >= ${from} AND "firstDay" <= ${to})
  OR "id" IN (SELECT "scheduleId" FROM "scheduleLog" WHERE "userId" = ${user} AND ${during('time', { from, to })} AND "status" = 1)`
const asSent = ({ firstDay: _first, lastDay: _last, history: _history, ...row }: Kept) => ({ ...row, iconUrl: iconUrlOf(row.icon) })

/** Whether a day can be marked. Days that the schedule used to have can be, but deleted days can't. */
export function hasDay(call: Reading, id: number, time: unknown): boolean {
  const day = readDay(time)
  const kind = call.house.kind('schedule') as unknown as Kind<Kept>
  const plan = kind.own(call, id)
  return !!occurrenceOn(plan, day, true) && day <= spanOf(plan).lastDay
}

const byClock = (a: DaySchedule, b: DaySchedule) => (a.startTime < b.startTime ? -1 : a.startTime > b.startTime ? 1 : 0)

/** The schedule as it is on that day, with its log. Undefined if it isn't due. */
function onDay(row: Kept, day: string, scheduleLog: ScheduleLog | null = null): DaySchedule | undefined {
  const shown = occurrenceOn(row, day, scheduleLog?.status === 1)
  return shown && { ...asSent({ ...row, ...shown }), scheduleLog }
}

/**
 * Returns a function that yields the schedules of a day, sorted by their time, with the logs of that day. In between it yields
 * undefined, so that other requests get their turn.
 */
export async function schedulesIn(call: Reading, period: Pick<Period, 'from' | 'to'>) {
  const kind = call.house.kind('schedule') as unknown as Kind<Kept>
  const logs = new Map(
    (await call.house.kind('scheduleLog').rows(call, during('time', period))).map((log) => [`${log.scheduleId} ${log.time}`, log]),
  )
  const rows = await kind.rows(call, between(period.from, period.to, call), sql`"id"`)
  return function* (day: string): Generator<DaySchedule | undefined> {
    const found: DaySchedule[] = []
    for (const row of rows) {
      const schedule = onDay(row, day, logs.get(`${row.id} ${day}`))
      if (schedule) found.push(schedule)
      yield undefined
    }
    yield* found.sort(byClock)
  }
}

/** Returns each schedule once, as it is today. If it doesn't repeat, it also shows which parts were ticked. */
async function all(call: Reading, kind: Kind<Kept>): Promise<Schedule[]> {
  const once = sql`SELECT "id" FROM "schedule" WHERE "userId" = ${call.user} AND "repeatType" = 0`
  const ticked = await call.house.kind('scheduleLog').rows(call, sql`"subInfo" <> '' AND "scheduleId" IN (${once})`)
  const logs = new Map(ticked.map((log) => [`${log.scheduleId} ${log.time}`, log]))
  return inTurns(await kind.rows(call), (stored) => {
    const row = asItIs(stored, call.today)
    const scheduleLog = logs.get(`${row.id} ${row.startDate}`)
    return asSent(scheduleLog ? { ...row, subInfo: JSON.stringify(partsOn({ ...row, scheduleLog })) } : row)
  })
}

/** Returns the whole record. If `time` is given, it has the values of that day. */
function detail(call: Reading, kind: Kind<Kept>): Schedule {
  const row = kind.own(call, call.id)
  const { time } = call.input
  const shown = isGiven(time) ? seenOn(row, readDay(time)) : row
  // The history contains the values for all days.
  return { ...asSent({ ...row, ...shown }), history: row.history && { ...row.history, versions: versionsOf(row) } }
}

/** The limit for copying. Without it, copying back and forth would double the number each time. */
const MOST_A_DAY = 200
const MOST_COPIED_CHARACTERS = 2_000_000

/** Copies the schedules that don't repeat, without their logs. */
function copy(call: Call, kind: Kind<Kept>): number[] {
  const [from, to] = [readDay(call.input.fromDay), readDay(call.input.toDay)]
  const onceOn = (day: string) =>
    kind
      .rows(call, between(day, day, call), sql`"startTime", "id"`)
      .flatMap((row) => onDay(row, day) ?? [])
      .filter(({ repeatType }) => repeatType === 0)
  const rows = onceOn(from)
  if (rows.length + onceOn(to).length > MOST_A_DAY || JSON.stringify(rows).length > MOST_COPIED_CHARACTERS)
    throw new Refusal('这一天的日程太多了')
  return rows.map(({ id, eventIds: _, scheduleLog: __, ...row }) => {
    const copied = kind.insert(call, columns({ ...row, ...{ startDate: to, endDate: '', repeatTime: to, time: to } }))
    copyEvent(call, 'schedule', { id, day: from }, { id: copied, day: to })
    return copied
  })
}

/**
 * Returns the days of each schedule in the period: 1 is done, 0 isn't, and null isn't due. For a year, returns the number of days
 * in each month on which it was done.
 */
async function count(call: Reading, kind: Kind<Kept>): Promise<ScheduleCount[]> {
  const { queryType, queryTime, queryYear } = call.input
  const type = Number(queryType) as QueryType
  if (![1, 2, 3].includes(type)) throw new Refusal('统计周期不正确')
  const asked = type === 3 ? `${queryYear || String(queryTime ?? '').slice(0, 4)}-01` : String(queryTime ?? '')
  const { from, to } = readPeriod(type, asked)
  const done = new Map<number, string[]>()
  const logs = sql`SELECT "scheduleId", "time" FROM "scheduleLog" WHERE "userId" = ${call.user} AND ${during('time', { from, to })} AND "status" = 1`
  for (const { scheduleId, time } of call.store.all<{ scheduleId: number; time: string }>(logs)) {
    const days = done.get(scheduleId)
    if (days) days.push(time)
    else done.set(scheduleId, [time])
  }
  const countsOf = type === 3 ? countMonths : countDays
  const order = sql`min("lastDay", ${to}) > max("firstDay", ${from}) DESC, "startTime", "id"`
  const counts = await inTurns(await kind.rows(call, between(from, to, call), order), (row) => {
    const stillDone = (done.get(row.id) ?? []).filter((day) => occurrenceOn(row, day, true))
    const countMap = countsOf(row, stillDone, from, to)
    const { id, name, icon, color } = asItIs(row, call.today)
    return countMap ? [{ id, name, iconUrl: iconUrlOf(icon), color, countMap }] : []
  })
  return counts.flat()
}
/** A day that was done stays done, even if the schedule has been moved to other days since. */
function countDays(row: Kept, done: string[], from: string, to: string) {
  const statuses = daysIn({ from, to }).map((day) => [day, done.includes(day) ? 1 : occurrenceOn(row, day) ? 0 : null])
  return statuses.some(([, status]) => status !== null) && Object.fromEntries(statuses)
}
function countMonths(row: Kept, done: string[], from: string, to: string) {
  const next = nextOccurrence(row, from)
  if (!done.length && !(next && next <= to)) return undefined
  const months: Record<string, number> = Object.fromEntries(Array.from({ length: 12 }, (_, i) => [addMonths(monthOf(from), i), 0]))
  for (const day of done) months[monthOf(day)]!++
  return months
}
export default ownedKind(kept, {
  indexes: [['lastDay', 'firstDay']],
  check,
  detail,
  doneOn: (day, user) => sql`SELECT "scheduleId" AS "id" FROM "scheduleLog" WHERE "userId" = ${user} AND "time" = ${day} AND "status" = 1`,
  handlers: {
    appAll: all,
    appCount: count,
    async appList(call) {
      const day = readDay(call.input.time)
      return [...(await schedulesIn(call, { from: day, to: day }))(day)].filter((schedule) => schedule !== undefined)
    },
    appAdd: add,
    appUpdate: change('all'),
    appUpdateFuture: change('future'),
    appUpdateOne: change('one'),
    appDelete: remove,
    appCopy: copy,
  },
})
