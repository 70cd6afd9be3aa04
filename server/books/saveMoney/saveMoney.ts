import { isFree, periodOf, periodStarts, saveMoney } from '../../../model/books/saveMoney'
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
    /** A free plan's deposits are known by their ids. Otherwise a write replaces all that its period holds, and 0 empties it. */
    appUpdate(call, kind) {
      const { input } = call
      const plan = savePlan.own(call, readId(input.planId))
      if (isFree(plan)) return kind.save(call, input)
      const { from, before } = periodOf(plan, periodStarts(plan), readDay(input.time))
      kind.removeAll(call, sql`"planId" = ${plan.id} AND "time" >= ${from} AND "time" < ${before}`)
      return saveMoney.fields.amount.read(input.amount) ? kind.insert(call, input) : 0
    },
  },
})
