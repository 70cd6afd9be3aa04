import { moved, totalOf } from '../../../model/books/travel/plan'
import {
  type Entry,
  HOLDER,
  type Trip,
  countByYear,
  spanComplaint,
  travel,
  travelDetail,
  travelItem,
} from '../../../model/books/travel/trip'
import { addDays, daysBetween } from '../../../model/day'
import { groupBy } from '../../../model/group'
import type { Kinds } from '../../../model/kinds'
import { Refusal } from '../../../model/refusal'
import { type Call, type Reading, isGiven, readId } from '../../call'
import { type Kind, ownedKind } from '../../ownedKind'
import { readDay } from '../../period'
import { sql, within } from '../../store'

type Kept = Kinds['travel']

/* Every entry is on a day of its trip, whatever goes wrong. So everything that counts is visible. */

/**
 * An earlier version of the app stored the pictures of a day in one of its entries. If that entry is removed, the pictures stay
 * with the day.
 */
function leavePictures(call: Call, kind: Kind<Entry>, { travelId, day, type, images }: Entry) {
  if (!images || type === HOLDER) return
  const standing = kind.find(call, sql`"travelId" = ${travelId} AND "day" = ${day} AND "type" = ${HOLDER}`)
  if (standing) return void kind.change(call, standing.id, { images: [standing.images, images].filter(Boolean).join() })
  const times = { day, startTime: `${day} 00:00:00`, endTime: `${day} 00:00:00` }
  kind.insert(call, { travelId, type: HOLDER, ...times, price: 0, otherItem: '[]', remark: '自动创建的图片存储项', images })
}

export const entries = ownedKind(travelDetail, {
  order: sql`"startTime", "id"`,
  check({ travelId, day, startTime, endTime }, call) {
    const trip = call.house.kind('travel').own(call, travelId)
    if (startTime > endTime) throw new Refusal('结束时间不能早于开始时间')
    if (day < trip.startTime || day > trip.endTime) throw new Refusal('选择的日期不在行程范围内')
  },
  handlers: {
    appUpdate(call, kind) {
      const before = readId(call.input.id) ? kind.own(call, readId(call.input.id)) : undefined
      const { id, day } = kind.own(call, kind.save(call, call.input))
      if (!before?.images || before.type === HOLDER || day === before.day) return id
      leavePictures(call, kind, before)
      return kind.change(call, id, { images: '' })
    },
    appDelete(call, kind) {
      const entry = kind.own(call, call.id)
      kind.remove(call, entry.id)
      leavePictures(call, kind, entry)
      return entry.id
    },
  },
})

export const packing = ownedKind(travelItem, { order: sql`"id"` })

const entriesOf = (call: Call, id: number, where = sql`1`) => entries.rows(call, sql`"travelId" = ${id} AND (${where})`)

/** Deletes a day with its entries, if they are the ones that the user has seen there. The later entries move forward. */
function dropDay(call: Call, { id, startTime, endTime }: Kept) {
  const day = readDay(call.input.droppedDay)
  const ids = entriesOf(call, id, sql`"day" = ${day}`).map(({ id }) => id)
  const isSeen = String(ids.sort()) === String([call.input.droppedIds ?? []].flat().sort())
  if (day < startTime || day > endTime || !isSeen) throw new Refusal('行程已有变化，请看过再删')
  entries.removeAll(call, within(sql`"id"`, ids))
  for (const entry of entriesOf(call, id, sql`"day" > ${day}`)) entries.change(call, entry.id, moved(entry, -1))
}

/** Adds the cost of the entries to their trips. */
async function withCost(rows: Kept[], call: Reading): Promise<Trip[]> {
  const ids = rows.map(({ id }) => id)
  const byTrip = groupBy(await entries.rows(call, within(sql`"travelId"`, ids)), ({ travelId }) => travelId)
  return rows.map((row) => ({ ...row, totalBudget: totalOf(...(byTrip.get(row.id) ?? [])) }))
}

export const trips = ownedKind(travel, {
  order: sql`"startTime" DESC, "id" DESC`,
  check(trip) {
    const complaint = spanComplaint(trip)
    if (complaint) throw new Refusal(complaint)
  },
  view: withCost,
  handlers: {
    appDetail: async (call, kind) => ({
      travel: (await withCost([kind.own(call, call.id)], call))[0]!,
      travelDetails: await entries.rows(call, sql`"travelId" = ${call.id}`),
      travelItems: await packing.rows(call, sql`"travelId" = ${call.id}`),
    }),
    appUpdate(call, kind) {
      if (isGiven(call.input.droppedDay)) {
        const trip = kind.own(call, readId(call.input.id))
        dropDay(call, trip)
        return kind.change(call, trip.id, { endTime: addDays(trip.endTime, -1) })
      }
      const { id, startTime, endTime } = kind.own(call, kind.save(call, call.input))
      if (entriesOf(call, id, sql`"day" NOT BETWEEN ${startTime} AND ${endTime}`).length) throw new Refusal('有行程安排不在所选日期内')
      return id
    },
    /** Sets the first day of the trip, and moves all entries with it. Doing it twice changes nothing more. */
    appUpdateDay(call, kind) {
      const { id, startTime, endTime } = kind.own(call, readId(call.input.travelId))
      const day = readDay(call.input.day)
      const days = daysBetween(startTime, day)
      kind.change(call, id, { startTime: day, endTime: addDays(endTime, days) })
      for (const entry of entriesOf(call, id)) entries.change(call, entry.id, moved(entry, days))
      return id
    },
    appCountByYear: async (call, kind) => countByYear(await withCost(await kind.rows(call), call)),
  },
})
