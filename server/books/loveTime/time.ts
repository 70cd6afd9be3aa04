import {
  type ItemType,
  type TimeCount,
  type TimeEntry,
  minutesCovered,
  partWithin,
  secondsBetween,
  time,
} from '../../../model/books/loveTime/time'
import { asItIs } from '../../../model/books/tarbar/schedule'
import { sum } from '../../../model/decimal'
import { groupBy } from '../../../model/group'
import type { Kinds } from '../../../model/kinds'
import { Refusal } from '../../../model/refusal'
import { type Reading, isGiven } from '../../call'
import { iconUrlOf } from '../../common/iconCatalogue'
import { ownedKind } from '../../ownedKind'
import { readDay, readPeriod } from '../../period'
import { sql } from '../../store'

interface Days {
  from: string
  to: string
}

const typeOf = ({ id, name }: { id: number; name: string }, icon: unknown, background?: string) => ({
  type: { id, name, icon: Number(icon), iconUrl: iconUrlOf(Number(icon)), background },
})

/** What a record shows of its activity. Empty if that was deleted or never belonged to the account. */
function activityOf(call: Reading, itemType: string, id: number): Pick<TimeEntry, 'type' | 'title'> {
  const { house } = call
  try {
    if (itemType === 'matter') return { title: house.kind('matter').read(call, id).title }
    if (itemType === 'timeline') {
      const schedule = asItIs(house.kind('schedule').read(call, id), call.today)
      return typeOf(schedule, schedule.icon)
    }
    if (itemType === 'habit' || itemType === 'target') {
      const aim = house.kind(itemType).read(call, id)
      return typeOf(aim, aim.checkedIcon)
    }
    const own = house.kind('type').read(call, id)
    return typeOf(own, own.icon, own.background)
  } catch (error) {
    if (error instanceof Refusal) return {}
    throw error
  }
}

/** The last known name of a deleted activity. */
const lastNameOf = ({ store, user }: Reading, { itemType, itemId }: { itemType: string; itemId: number | null }) =>
  store.one<{ name: string }>(
    sql`SELECT "name" FROM "time" WHERE "userId" = ${user} AND "itemId" > 0 AND "itemId" = ${itemId} AND "itemType" = ${itemType} ORDER BY "id" DESC`,
  )?.name

/** Adds the current names and pictures of their activities to the records. */
function withActivities(call: Reading, rows: Kinds['time'][]): TimeEntry[] {
  return [...groupBy(rows, ({ itemType, itemId }) => `${itemType} ${itemId}`).values()].flatMap((same) => {
    const activity = activityOf(call, same[0]!.itemType, same[0]!.itemId ?? 0)
    // A renamed activity is still the same one, so all its records get the new name.
    const name = activity.title || activity.type?.name || lastNameOf(call, same[0]!)
    return same.map((row) => ({ ...row, itemType: row.itemType as ItemType, ...activity, name: name || row.name }))
  })
}

const recordsOn = async (call: Reading, { from, to }: Days) =>
  withActivities(call, await kind.rows(call, sql`"endTime" >= ${from} AND "time" <= ${to}`))

async function studyOn(call: Reading, { from, to }: Days): Promise<TimeEntry[]> {
  const { house } = call
  const logs = await house.kind('planDetailLog').rows(call, sql`"endTime" >= ${from} AND "time" <= ${to}`)
  return [...groupBy(logs, (log) => log.planDetailId)].flatMap(([itemId, same]) => {
    const { planId, category, name, type, remark } = house.kind('planDetail').read(call, itemId)
    const { name: typeName, remark: typeColour } = type ? house.kind('type').read(call, type) : { name: '', remark: '' }
    const planDetail = { id: itemId, planId, category, name, typeName, color: remark || typeColour, remark }
    const task = { itemId, planId, planDetail, name, typeName, typeColour, type: { name: typeName, background: typeColour } }
    return same.map((log) => ({ ...log, ...task, id: `plan-${log.id}`, itemType: 'plan' as const, itemLogId: log.id }))
  })
}

/**
 * The books that log time. Each returns at least the entries that overlap with the days. Both lists and statistics use all of
 * them.
 */
const sources: ((call: Reading, days: Days) => Promise<TimeEntry[]>)[] = [recordsOn, studyOn]

const entriesOn = async (call: Reading, days: Days) =>
  (await Promise.all(sources.map((source) => source(call, days))))
    .flat()
    .filter((entry) => partWithin(entry, days.from, days.to))
    .sort((a, b) => a.startTime.localeCompare(b.startTime))

async function list(call: Reading): Promise<TimeEntry[]> {
  const { queryDay, untilDay } = call.input
  const from = readDay(queryDay)
  if (isGiven(untilDay)) return entriesOn(call, { from, to: readDay(untilDay) })
  return (await entriesOn(call, { from, to: from })).filter((entry) => entry.time === from)
}

const minutesOf = (entries: TimeEntry[], from: string, to?: string) => sum(entries.map((entry) => partWithin(entry, from, to)?.duration))

async function count(call: Reading): Promise<TimeCount> {
  const period = readPeriod(call.input.queryType ?? 0, call.input.queryDay)
  const entries = await entriesOn(call, period)
  const byKind = groupBy(entries, ({ itemType }) => itemType)
  const ofKind = (itemType: ItemType) => minutesOf(byKind.get(itemType) ?? [], period.day)
  return {
    data: {
      total: minutesOf(entries, period.day),
      target: ofKind('target'),
      habit: ofKind('habit'),
      matter: ofKind('matter'),
      time: ofKind('time'),
      plan: ofKind('plan'),
    },
    detail: Object.fromEntries(
      [...groupBy(entries, ({ name }) => name)].map(([name, same]) => [
        name,
        {
          type: JSON.stringify({ icon: same.at(-1)!.type?.icon || 'tn-icon-order' }),
          duration: minutesOf(same, period.from, period.to),
        },
      ]),
    ),
    recorded: minutesCovered(entries, period.from, period.to),
  }
}

const kind = ownedKind(time, {
  order: sql`"endTime"`,
  indexes: [['endTime', 'time'], ['itemId']],
  detail: (call, kind) => withActivities(call, [kind.own(call, call.id)])[0]!,
  check(row) {
    if (secondsBetween(row.startTime, row.endTime) <= 0) throw new Refusal('结束时间需大于开始时间')
  },
  handlers: {
    appList: list,
    appCount: count,
    appUpdate(call, kind) {
      // The day always follows from the start, whatever the request says.
      const { time: _, ...values } = call.input
      return kind.save(call, 'startTime' in values ? { ...values, time: readDay(values.startTime) } : values)
    },
  },
})

export default kind
