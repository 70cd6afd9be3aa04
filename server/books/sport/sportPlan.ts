import { ENDED, type SportPlan, type WholePlan, sportPlan } from '../../../model/books/sport/plans'
import { groupBy } from '../../../model/group'
import { Refusal } from '../../../model/refusal'
import { type Call, type Reading, readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql, within } from '../../store'
import sportPlanDetail, { withSports } from './sportPlanDetail'

async function withItems(plans: SportPlan[], call: Reading): Promise<WholePlan[]> {
  const ids = plans.map(({ id }) => id)
  const items = groupBy(withSports(await sportPlanDetail.rows(call, within(sql`"planId"`, ids)), call), ({ planId }) => planId)
  return plans.map((plan) => ({ ...plan, planDetailList: items.get(plan.id) ?? [] }))
}

/** Deletes the items that aren't in the list. An item that was deleted in the meantime is created again. */
function saveItems(call: Call, planId: number, list: readonly unknown[]) {
  const standing = new Set(sportPlanDetail.rows(call, sql`"planId" = ${planId}`).map(({ id }) => id))
  for (const entry of list) {
    const { id, ...item } = Object(entry) as Record<string, unknown>
    const known = standing.delete(readId(id)) ? id : undefined
    sportPlanDetail.save(call, { ...item, id: known, planId })
  }
  for (const id of standing) sportPlanDetail.remove(call, id)
}

export default ownedKind(sportPlan, {
  order: sql`"id"`,
  check({ startDate, endDate }) {
    if (endDate && endDate < startDate) throw new Refusal('结束日期不能早于开始日期')
  },
  view: withItems,
  handlers: {
    appAllList: async (call, kind) => kind.answer<WholePlan>(call, await kind.rows(call)),
    appUpdate(call, kind) {
      const { endedDate: _, planDetailList: items, ...values } = call.input
      const { id, status, endedDate } = kind.own(call, kind.save(call, values))
      if (Array.isArray(items)) saveItems(call, id, items)
      return kind.change(call, id, { endedDate: status === ENDED ? endedDate || call.today : '' })
    },
  },
})
