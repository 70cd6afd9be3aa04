import { memberAccountLog } from '../../../model/books/card'
import { Refusal } from '../../../model/refusal'
import { readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

export default ownedKind(memberAccountLog, {
  order: sql`"time" DESC, "id" DESC`,
  check({ startDate, endDate }) {
    if (endDate <= startDate) throw new Refusal('结束时间需大于开始时间')
  },
  handlers: {
    /** A payment can't move to another subscription. */
    appUpdate(call, payments) {
      const { accountId: _, ...values } = call.input
      const { id, accountId } = payments.own(call, payments.save(call, readId(values.id) ? values : call.input))
      call.house.kind('memberAccount').touch(call, accountId)
      return id
    },
    appDelete(call, payments) {
      const { id, accountId } = payments.own(call, call.id)
      call.house.kind('memberAccount').touch(call, accountId)
      return payments.remove(call, id)
    },
  },
})
