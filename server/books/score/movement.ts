import { type Balances, type GridRow, type Movement, NO_BALANCES, idsIn, pointsRecord } from '../../../model/books/score'
import { isDay, weekDays } from '../../../model/day'
import { sum } from '../../../model/decimal'
import { Refusal } from '../../../model/refusal'
import { type Reading, isGiven, readId } from '../../call'
import { ownedKind, pageOf } from '../../ownedKind'
import { sql, within } from '../../store'
import { accessToPerson } from './access'
import { prizes, tasks, withIcon } from './catalogue'

/** The plus sign makes the database use the index of days when it looks for a few marks. */
const MARKS = sql`+"goodsId" = 0`

export const movements = ownedKind(pointsRecord, {
  order: sql`"time" DESC, "id" DESC`,
  // The second one contains everything that a balance needs.
  indexes: [
    ['personId', 'time'],
    ['personId', 'goodsId', 'score'],
  ],
  handlers: {
    async appList(call, kind): Promise<Movement[]> {
      if (!readId(call.input.personId)) return []
      const { asOwner, personId } = accessToPerson(call)
      const ofType = readId(call.input.type) === 1 ? sql`NOT ${MARKS}` : MARKS
      const rows = await kind.rows(asOwner, sql`"personId" = ${personId} AND ${ofType}`, undefined, pageOf(call))
      return rows.map(({ id, time, createTime, score, pointsId, goodsId }) => {
        const task = pointsId ? tasks.read(asOwner, pointsId) : undefined
        const prize = goodsId ? prizes.read(asOwner, goodsId) : undefined
        return {
          id,
          time,
          createTime,
          score,
          points: task && withIcon({ name: task.name, remark: task.remark }),
          pointsGoods: prize && { name: prize.name, icon: prize.icon, score: prize.score },
        }
      })
    },

    // The request says whether points are added or subtracted, and the task says how many. An existing mark keeps its value.
    appUpdate(call, kind) {
      const { activity, personId } = accessToPerson(call)
      if (activity.userId !== call.user) throw new Refusal('非活动创建者，无法操作')
      const pointsId = readId(call.input.pointsId)
      const time = pointsRecord.fields.time.read(call.input.time) as string
      const sign = Math.sign(pointsRecord.fields.score.read(call.input.score) as number)
      if (!sign) throw new Refusal('分数不能为0')
      const cell = sql`"personId" = ${personId} AND "time" = ${time} AND "pointsId" = ${pointsId} AND ${MARKS}`
      const before = kind.find(call, cell)
      // The mark of a task that has been removed since can still be corrected.
      if (!before && !idsIn(activity.pointsId).includes(pointsId)) throw new Refusal('任务不在该活动中')
      if (!before)
        return kind.insert(call, { eventsId: activity.id, personId, pointsId, time, score: sign * tasks.own(call, pointsId).score })
      if (Math.sign(before.score) === sign) return before.id
      // If this device has made the mark itself and the reply was lost, there is no conflict.
      const revision = call.id === before.id ? undefined : call.input.revision
      return kind.change(call, before.id, { score: -before.score, revision })
    },
    appDelete(call, kind) {
      if (kind.own(call, call.id).goodsId) throw new Refusal('兑换记录不能删除')
      return kind.remove(call, call.id)
    },

    // The checks and the writes are in one transaction, and requests are handled one after another. So no points are spent twice.
    appExchange(call, kind) {
      const { activity, asOwner, personId } = accessToPerson(call)
      const goodsId = readId(call.input.goodsId)
      if (!idsIn(activity.goodsId).includes(goodsId)) throw new Refusal('奖品已下架')
      const { num, score: cost } = prizes.own(asOwner, goodsId)
      if (num < 1) throw new Refusal('库存不足')
      if (Number(call.input.score) !== -cost) throw new Refusal('所需积分已变化，请刷新')
      if (pointsOf(asOwner, personId).residueScore < cost) throw new Refusal('积分不足')
      prizes.change(asOwner, goodsId, { num: num - 1 })
      return kind.insert(asOwner, { eventsId: activity.id, personId, goodsId, score: -cost, time: call.today })
    },
  },
})

function pointsOf({ store, user }: Reading, personId: number) {
  return store.one<Balances['pointsPerson']>(sql`SELECT total("score") AS "residueScore",
    total("score") FILTER (WHERE ${MARKS}) AS "totalScore", count(*) FILTER (WHERE ${MARKS}) AS "markNum"
    FROM "pointsRecord" WHERE "userId" = ${user} AND "personId" = ${personId}`)!
}

/** The marks of the requested person in the week of `queryDay`, or in the current week. */
async function weekOf(call: Reading) {
  const access = accessToPerson(call)
  const day = isGiven(call.input.queryDay) ? String(call.input.queryDay) : call.today
  if (!isDay(day)) throw new Refusal('日期格式不正确')
  const days = weekDays(day)
  const inWeek = sql`"personId" = ${access.personId} AND "time" BETWEEN ${days[0]!} AND ${days[6]!} AND ${MARKS}`
  return { ...access, days, marks: await call.house.kind('pointsRecord').rows(access.asOwner, inWeek) }
}

export async function weekGrid(call: Reading): Promise<GridRow[]> {
  if (!readId(call.input.personId)) return []
  const { activity, asOwner, days, marks } = await weekOf(call)
  const byCell = new Map(marks.map((mark) => [`${mark.pointsId} ${mark.time}`, mark]))
  const chosen = await tasks.rows(asOwner, within(sql`"id"`, idsIn(activity.pointsId)))
  const gone = new Set(marks.map(({ pointsId }) => pointsId))
  for (const { id } of chosen) gone.delete(id)
  const shown = [...chosen, ...[...gone].map((id) => tasks.read(asOwner, id))]
  return shown.map(withIcon).map(({ id, name, iconUrl, score }) => ({
    id,
    name,
    iconUrl,
    score,
    isGone: gone.has(id),
    pointsRecords: days.map((time) => {
      const mark = byCell.get(`${id} ${time}`)
      return { id: mark?.id ?? null, time, score: mark?.score ?? null, revision: mark?.revision ?? 0 }
    }),
  }))
}

export async function balances(call: Reading): Promise<Balances> {
  if (!readId(call.input.personId)) return NO_BALANCES
  const { asOwner, personId, marks } = await weekOf(call)
  const award = sum(marks.map(({ score }) => Math.max(score, 0)))
  const punishment = sum(marks.map(({ score }) => Math.min(score, 0)))
  return { pointsPerson: pointsOf(asOwner, personId), total: award + punishment, award, punishment }
}
