import { PERIOD_CHANGED, isFree, periodOf, periodStarts, saveMoney } from '../../../model/books/saveMoney'
import { addUp } from '../../../model/money'
import { Refusal } from '../../../model/refusal'
import { isGiven, readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { readDay } from '../../period'
import { sql } from '../../store'
import savePlan from './savePlan'

/** Enough for a deposit a day during the longest plan. */
const MOST = 20_000

export default ownedKind(saveMoney, {
  order: sql`"time", "id"`,
  indexes: [['planId', 'time']],
  check({ id, userId, planId, amount }, { store }) {
    if (!amount) throw new Refusal('请输入金额')
    const isFull = sql`SELECT 1 FROM "saveMoney" WHERE "userId" = ${userId} AND "planId" = ${planId} LIMIT 1 OFFSET ${MOST - 1}`
    if (!id && store.one(isFull)) throw new Refusal(`一个计划最多${MOST}笔存款`)
  },
  handlers: {
    /**
     * In a free plan, each deposit has its own id. In other plans, a write replaces everything in its period, and 0 empties it.
     * `days` says which period is meant, and `seen` is what the user has seen there.
     */
    appUpdate(call, kind) {
      const { input } = call
      const id = readId(input.id)
      const plan = savePlan.own(call, id ? kind.own(call, id).planId : readId(input.planId))
      if (!input.days && (id || isFree(plan))) return kind.save(call, input)
      if (isFree(plan)) throw new Refusal(PERIOD_CHANGED)
      const { start, days, from, before } = periodOf(plan, periodStarts(plan), readDay(input.time))
      const held = sql`"planId" = ${plan.id} AND "time" >= ${from} AND "time" < ${before}`
      if (input.days !== undefined) {
        const saved = addUp(kind.rows(call, held).map(({ amount }) => amount))
        // With an id, the request corrects its own earlier attempt, whose reply was lost.
        const isAsSeen = id || !isGiven(input.seen) || saved === Number(input.seen)
        if (start !== input.time || days !== input.days || !isAsSeen) throw new Refusal(PERIOD_CHANGED)
      }
      kind.removeAll(call, held)
      return saveMoney.fields.amount.read(input.amount) ? kind.insert(call, { ...input, days }) : 0
    },
  },
})
