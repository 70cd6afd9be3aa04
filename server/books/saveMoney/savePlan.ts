import {
  type Deposit,
  type SavePlan,
  type SavePlanDetail,
  calMoney,
  datesComplaint,
  hasAmounts,
  movedDeposits,
  rateOf,
  savePlan,
  scheduleOf,
} from '../../../model/books/saveMoney'
import { GREATEST, type RecordOf } from '../../../model/fields'
import { addUp } from '../../../model/money'
import { Refusal } from '../../../model/refusal'
import { type Reading, readId } from '../../call'
import { type Kind, ownedKind } from '../../ownedKind'
import { sql } from '../../store'
import { inTurns } from '../../turns'

type Plan = RecordOf<typeof savePlan>

const of = ({ id }: Plan) => sql`"planId" = ${id}`

function withProgress(plan: Plan, deposits: SavePlanDetail['deposits']): SavePlan {
  const targetAmount = hasAmounts(plan) ? calMoney(plan, deposits) : plan.targetAmount
  const haveAmount = addUp(deposits.map(({ amount }) => amount))
  return { ...plan, targetAmount, haveAmount, haveAmountRate: rateOf(haveAmount, targetAmount) }
}

/** Only reads the necessary fields, because a plan may have thousands of deposits. */
const depositsOf = (call: Reading, plan: Plan) =>
  call.store.all<Deposit>(
    sql`SELECT "id", "revision", "time", "days", "amount" / 100.0 AS "amount", "remark"
      FROM "saveMoney" WHERE "userId" = ${call.user} AND ${of(plan)} ORDER BY "time", "id"`,
  )

/** The target also depends on the deposits. */
function detail(call: Reading, kind: Kind<Plan>): SavePlanDetail {
  const plan = kind.own(call, call.id)
  const deposits = depositsOf(call, plan)
  return { ...withProgress(plan, deposits), deposits }
}

export default ownedKind(savePlan, {
  detail,
  check(plan) {
    const complaint = datesComplaint(plan)
    if (complaint) throw new Refusal(complaint)
    const target = hasAmounts(plan) ? calMoney(plan) : (plan.targetAmount ?? 0)
    if (target <= 0) throw new Refusal('目标金额需大于0')
    if (target > GREATEST) throw new Refusal('目标金额过大')
  },
  handlers: {
    async appListInfo(call, kind) {
      const plans = await kind.rows(call, kind.filtered(call))
      const list = await inTurns(plans, (plan) => withProgress(plan, depositsOf(call, plan)))
      const allTarget = addUp(list.map(({ targetAmount }) => targetAmount ?? 0))
      const allTotal = addUp(list.map(({ haveAmount }) => haveAmount))
      return { list, allTarget, allTotal, allTotalRate: rateOf(allTotal, allTarget) }
    },
    appUpdate(call, kind) {
      const before = readId(call.input.id) ? kind.own(call, readId(call.input.id)) : undefined
      // If the periods of a plan don't have amounts any more, the plan keeps its old target, unless the user enters another one.
      const terms = { ...before, ...call.input } as Plan
      const hadAmounts = before && hasAmounts(before) && !hasAmounts({ planType: +terms.planType, planWay: +terms.planWay } as Plan)
      const target = hadAmounts && { targetAmount: calMoney(before, depositsOf(call, before)) }
      const plan = kind.own(call, kind.save(call, { ...target, ...call.input }))
      if (before && before.startDate !== plan.startDate) {
        const moved = movedDeposits(before, plan, depositsOf(call, plan)).map(({ id, time, days }) => [id, time, days])
        // In one statement, because there may be thousands.
        call.store.run(sql`UPDATE "saveMoney" SET "time" = "value" ->> 1, "days" = "value" ->> 2, "updateTime" = ${call.moment}
          FROM json_each(${JSON.stringify(moved)}) WHERE "saveMoney"."id" = "value" ->> 0 AND "time" <> "value" ->> 1`)
      }
      return plan.id
    },
    updateStatus: (call, kind) => kind.change(call, call.id, { status: call.input.status }),
    appPlanDetail: detail,
    /** Returns the schedule, not the plan. */
    appDetail(call, kind) {
      const plan = kind.own(call, call.id)
      return scheduleOf(plan, depositsOf(call, plan))
    },
  },
})
