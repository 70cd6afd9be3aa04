import { PERIOD_CHANGED, isFree, periodOf, periodStarts, saveMoney } from '../../../model/books/saveMoney'
import { addUp } from '../../../model/money'
import { Refusal } from '../../../model/refusal'
import { readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { readDay } from '../../period'
import { sql } from '../../store'
import savePlan from './savePlan'

export default ownedKind(saveMoney, {
  order: sql`"time", "id"`,
  indexes: [['planId', 'time']],
  check({ amount }) {
    if (!amount) throw new Refusal('请输入金额')
  },
  ends: {
    /**
     * A free plan's deposits are known by their ids. Otherwise a write replaces all that its period holds, and 0 empties
     * it. With `days` it says which period is meant, and `was` what the user saw there; a phone of the version before doesn't.
     */
    appUpdate(call, kind) {
      const { input } = call
      const plan = savePlan.own(call, readId(input.planId))
      if (readId(input.id) || (isFree(plan) && !input.days)) return kind.save(call, input)
      if (isFree(plan)) throw new Refusal(PERIOD_CHANGED)
      const { start, days, from, before } = periodOf(plan, periodStarts(plan), readDay(input.time))
      const held = sql`"planId" = ${plan.id} AND "time" >= ${from} AND "time" < ${before}`
      if (input.days !== undefined) {
        const saved = addUp(kind.rows(call, held).map(({ amount }) => amount))
        const seen = Number((input.was as { amount?: number } | undefined)?.amount ?? 0)
        if (start !== input.time || days !== input.days || saved !== seen) throw new Refusal(PERIOD_CHANGED)
      }
      kind.removeAll(call, held)
      return saveMoney.fields.amount.read(input.amount) ? kind.insert(call, { ...input, days }) : 0
    },
  },
})
