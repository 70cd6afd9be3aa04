import { PERIOD_CHANGED, isFree, periodOf, periodStarts, saveMoney } from '../../../model/books/saveMoney'
import { addUp } from '../../../model/money'
import { Refusal } from '../../../model/refusal'
import { isGiven, readId } from '../../call'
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
  handlers: {
    /**
     * A free plan's deposits are known by their ids. Otherwise a write replaces all that its period holds, and 0 empties
     * it: `days` says which period is meant, and `seen` what the user saw there.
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
        // With an id it corrects its own earlier try, whose reply got lost.
        const isAsSeen = id || !isGiven(input.seen) || saved === Number(input.seen)
        if (start !== input.time || days !== input.days || !isAsSeen) throw new Refusal(PERIOD_CHANGED)
      }
      kind.removeAll(call, held)
      return saveMoney.fields.amount.read(input.amount) ? kind.insert(call, { ...input, days }) : 0
    },
  },
})
