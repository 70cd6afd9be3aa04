import { PERMANENT, type Renewal, memberAccountLog } from '../../../model/books/card'
import { Refusal } from '../../../model/refusal'
import { type Call, readId } from '../../call'
import { type Kind, ownedKind } from '../../ownedKind'
import { sql } from '../../store'

/** A subscription ends with the latest of its renewals, or where the user has said. */
function follow(call: Call, logs: Kind<Renewal>, accountId: number) {
  const accounts = call.house.kind('memberAccount')
  const { startDate, ownEndDate } = accounts.own(call, accountId)
  const later = sql`"accountId" = ${accountId} AND "movesEnd" = 1 AND "endDate" > ${ownEndDate}`
  const endDate = logs.rows(call, later, sql`"endDate" DESC`, sql`LIMIT 1`)[0]?.endDate ?? ownEndDate
  // The start may have been moved since; no record is kept from going by that.
  if (endDate > startDate) accounts.change(call, accountId, { endDate })
}

export default ownedKind(memberAccountLog, {
  order: sql`"time" DESC, "id" DESC`,
  filters: { accountId: true },
  indexes: [['accountId']],
  check({ startDate, endDate }) {
    if (endDate <= startDate) throw new Refusal('结束时间需大于开始时间')
  },
  ends: {
    appUpdate(call, logs) {
      const before = readId(call.input.id) ? logs.own(call, readId(call.input.id)) : undefined
      const { id, accountId, endDate } = logs.own(call, logs.save(call, { ...call.input, ...(before && { accountId: before.accountId }) }))
      const renews = call.house.kind('memberAccount').own(call, accountId).paymentCycle !== PERMANENT
      logs.change(call, id, { movesEnd: endDate === before?.endDate ? before.movesEnd : Number(renews) })
      follow(call, logs, accountId)
      return id
    },
    appDelete(call, logs) {
      const { id, accountId } = logs.own(call, call.id)
      logs.remove(call, id)
      follow(call, logs, accountId)
      return id
    },
  },
})
