import {
  type SavePlan,
  calMoney,
  datesComplaint,
  hasAmounts,
  movedAlong,
  rateOf,
  savePlan,
  scheduleOf,
} from '../../../model/books/saveMoney'
import type { RecordOf } from '../../../model/fields'
import { addUp } from '../../../model/money'
import { Refusal } from '../../../model/refusal'
import { type Reading, readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql, within } from '../../store'

function withProgress(call: Reading, plans: RecordOf<typeof savePlan>[]): SavePlan[] {
  const ids = plans.map(({ id }) => id)
  const sums = call.store.all<{ planId: number; cents: number }>(
    sql`SELECT "planId", TOTAL("amount") AS "cents" FROM "saveMoney"
      WHERE "userId" = ${call.user} AND ${within(sql`"planId"`, ids)} GROUP BY "planId"`,
  )
  const saved = new Map(sums.map(({ planId, cents }) => [planId, cents / 100]))
  return plans.map((plan) => {
    const haveAmount = saved.get(plan.id) ?? 0
    return { ...plan, haveAmount, haveAmountRate: rateOf(haveAmount, plan.targetAmount) }
  })
}

export default ownedKind(savePlan, {
  filters: { status: true },
  children: { saveMoney: 'planId' },
  check(plan) {
    const complaint = datesComplaint(plan)
    if (complaint) throw new Refusal(complaint)
    if ((hasAmounts(plan) ? calMoney(plan) : (plan.targetAmount ?? 0)) <= 0) throw new Refusal('目标金额需大于0')
  },
  ends: {
    async appListInfo(call, kind) {
      const list = withProgress(call, await kind.rows(call, kind.filtered(call)))
      const allTarget = addUp(list.map(({ targetAmount }) => targetAmount ?? 0))
      const allTotal = addUp(list.map(({ haveAmount }) => haveAmount))
      return { list, allTarget, allTotal, allTotalRate: rateOf(allTotal, allTarget) }
    },
    /** Where the periods have amounts, the target is their sum, whatever was sent. */
    appUpdate(call, kind) {
      const before = readId(call.input.id) ? kind.own(call, readId(call.input.id)) : undefined
      const plan = kind.own(call, kind.save(call, call.input))
      if (before && before.startDate !== plan.startDate) {
        const deposits = call.house.kind('saveMoney')
        for (const { id, time } of deposits.rows(call, sql`"planId" = ${plan.id}`)) {
          const moved = movedAlong(time, before, plan)
          if (moved !== time) deposits.change(call, id, { time: moved })
        }
      }
      return hasAmounts(plan) ? kind.change(call, plan.id, { targetAmount: calMoney(plan) }) : plan.id
    },
    updateStatus: (call, kind) => kind.change(call, call.id, { status: call.input.status }),
    appPlanDetail: (call, kind) => withProgress(call, [kind.own(call, call.id)])[0]!,
    /** The schedule, not the plan. */
    appDetail: async (call, kind) =>
      scheduleOf(kind.own(call, call.id), await call.house.kind('saveMoney').rows(call, sql`"planId" = ${call.id}`)),
  },
})
