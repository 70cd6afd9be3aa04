import { type PlanItem, sportPlanDetail } from '../../../model/books/sport/plans'
import type { RecordOf } from '../../../model/fields'
import { Refusal } from '../../../model/refusal'
import type { Reading } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'
import { withSport } from './sportType'

type Item = RecordOf<typeof sportPlanDetail>

/** Adds the sports to the items and to their earlier versions. */
export function withSports(items: Item[], call: Reading): PlanItem[] {
  return withSport(items, call).map((item) => ({ ...item, versions: withSport(item.versions, call) }))
}

export default ownedKind(sportPlanDetail, {
  order: sql`"id"`,
  check({ startTime, endTime, targetValue }) {
    if (targetValue === 0 || (endTime && endTime < startTime)) throw new Refusal('请检查项目时间和目标值')
  },
  view: withSports,
  // What was done stays, as a check-in without a plan.
  removed: (id, { store, user }) =>
    store.run(sql`UPDATE "sportLog" SET "planDetailId" = 0 WHERE "userId" = ${user} AND "planDetailId" = ${id}`),
})
