import { timesComplaint, totalOf } from '../../../model/books/travel/plan'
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
import { type Sql, join, name, sql, within } from '../../store'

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

/** Enough for five entries a day during the longest trip. */
const MOST = 5000

export const entries = ownedKind(travelDetail, {
  order: sql`"startTime", "id"`,
  check(entry, call) {
    const { id, userId, travelId, day } = entry
    const trip = call.house.kind('travel').own(call, travelId)
    const isFull = sql`SELECT 1 FROM "travelDetail" WHERE "userId" = ${userId} AND "travelId" = ${travelId} LIMIT 1 OFFSET ${MOST - 1}`
    if (!id && call.store.one(isFull)) throw new Refusal(`一次行程最多${MOST}条安排`)
    const complaint = timesComplaint(entry)
    if (complaint) throw new Refusal(complaint)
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

/** Moves the entries by some days, and keeps their times of day. In one statement, because there may be thousands. */
function move(call: Call, where: Sql, days: number) {
  const moved = ['day', 'startTime', 'endTime'].map(name).map((field) => {
    return sql`${field} = date(substr(${field}, 1, 10), ${`${days} days`}) || substr(${field}, 11)`
  })
  call.store.run(sql`UPDATE "travelDetail" SET ${join(moved)}, "updateTime" = ${call.moment} WHERE "userId" = ${call.user} AND ${where}`)
  // SQLite has no dates after the year 9999.
  if (entries.find(call, sql`${where} AND "endTime" IS NULL`)) throw new Refusal('结束时间格式不正确')
}

/** Deletes a day with its entries, if they are the ones that the user has seen there. The later entries move forward. */
function dropDay(call: Call, { id, startTime, endTime }: Kept) {
  const day = readDay(call.input.droppedDay)
  const ids = entries.rows(call, sql`"travelId" = ${id} AND "day" = ${day}`).map(({ id }) => id)
  const isSeen = String(ids.sort()) === String([call.input.droppedIds ?? []].flat().sort())
  if (day < startTime || day > endTime || !isSeen) throw new Refusal('行程已有变化，请看过再删')
  entries.removeAll(call, within(sql`"id"`, ids))
  move(call, sql`"travelId" = ${id} AND "day" > ${day}`, -1)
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
      const outside = sql`"travelId" = ${id} AND "day" NOT BETWEEN ${startTime} AND ${endTime}`
      if (entries.find(call, outside)) throw new Refusal('有行程安排不在所选日期内')
      return id
    },
    /** Sets the first day of the trip, and moves all entries with it. Doing it twice changes nothing more. */
    appUpdateDay(call, kind) {
      const { id, startTime, endTime } = kind.own(call, readId(call.input.travelId))
      const day = readDay(call.input.day)
      const days = daysBetween(startTime, day)
      kind.change(call, id, { startTime: day, endTime: addDays(endTime, days) })
      move(call, sql`"travelId" = ${id}`, days)
      return id
    },
    appCountByYear: async (call, kind) => countByYear(await withCost(await kind.rows(call), call)),
  },
})
