import { ENDED, type SportPlan, type WholePlan, sportPlan } from '../../../model/books/sport/plans'
import { groupBy } from '../../../model/group'
import { Refusal } from '../../../model/refusal'
import type { Reading } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql, within } from '../../store'
import sportPlanDetail, { withSports } from './sportPlanDetail'

async function withItems(plans: SportPlan[], call: Reading): Promise<WholePlan[]> {
  const ids = plans.map(({ id }) => id)
  const items = groupBy(withSports(await sportPlanDetail.rows(call, within(sql`"planId"`, ids)), call), ({ planId }) => planId)
  return plans.map((plan) => ({ ...plan, planDetailList: items.get(plan.id) ?? [] }))
}

export default ownedKind(sportPlan, {
  order: sql`"id"`,
  children: { sportPlanDetail: 'planId' },
  check({ startDate, endDate }) {
    if (endDate && endDate < startDate) throw new Refusal('结束日期不能早于开始日期')
  },
  view: withItems,
  ends: {
    appAllList: async (call, kind) => kind.answer<WholePlan>(call, await kind.rows(call)),
    appUpdate(call, kind) {
      const { endedDate: _, ...values } = call.input
      const { id, status, endedDate } = kind.own(call, kind.save(call, values))
      return kind.change(call, id, { endedDate: status === ENDED ? endedDate || call.today : '' })
    },
  },
})
