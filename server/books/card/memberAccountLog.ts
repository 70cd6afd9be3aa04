import { PERMANENT, memberAccountLog, paidOnce } from '../../../model/books/card'
import { Refusal } from '../../../model/refusal'
import { readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'
import { follow } from './ownEnd'

export default ownedKind(memberAccountLog, {
  order: sql`"time" DESC, "id" DESC`,
  filters: { accountId: true },
  indexes: [['accountId']],
  check({ startDate, endDate }) {
    if (endDate <= startDate) throw new Refusal('结束时间需大于开始时间')
  },
  ends: {
    appList: async (call, logs) => paidOnce(await logs.rows(call, logs.filtered(call))),
    appUpdate(call, logs) {
      const before = readId(call.input.id) ? logs.own(call, readId(call.input.id)) : undefined
      const { id, accountId, endDate } = logs.own(call, logs.save(call, { ...call.input, ...(before && { accountId: before.accountId }) }))
      const renews = call.house.kind('memberAccount').own(call, accountId).paymentCycle !== PERMANENT
      logs.change(call, id, { movesEnd: endDate === before?.endDate ? before.movesEnd : Number(renews), isFirst: 0 })
      follow(call, 'memberAccount', accountId)
      return id
    },
    appDelete(call, logs) {
      const { id, accountId } = logs.own(call, call.id)
      logs.remove(call, id)
      follow(call, 'memberAccount', accountId)
      return id
    },
  },
})
