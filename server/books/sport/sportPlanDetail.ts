import { sportPlanDetail } from '../../../model/books/sport/plans'
import { Refusal } from '../../../model/refusal'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'
import { withSport } from './sportType'

export default ownedKind(sportPlanDetail, {
  order: sql`"id"`,
  filters: { planId: true },
  indexes: [['planId']],
  check({ startTime, endTime, targetValue }) {
    if (targetValue === 0 || (endTime && endTime < startTime)) throw new Refusal('请检查项目时间和目标值')
  },
  view: withSport,
  // What was done stays, as a check-in without a plan.
  removed: (id, { store, user }) =>
    store.run(sql`UPDATE "sportLog" SET "planDetailId" = 0 WHERE "userId" = ${user} AND "planDetailId" = ${id}`),
})
