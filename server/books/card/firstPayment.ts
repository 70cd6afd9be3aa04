import { type Account, PERMANENT, paymentsOf, subscriptionEnd } from '../../../model/books/card'
import type { Call } from '../../call'
import { sql } from '../../store'

function firstPeriod({ startDate, ownEndDate, paymentCycle }: Account) {
  const endDate = ownEndDate > startDate ? ownEndDate : subscriptionEnd(startDate, paymentCycle)
  return { time: `${startDate} 00:00:00`, startDate, endDate }
}

/**
 * What a subscription began with is a record like the others, so that a later price leaves it. It follows a corrected
 * start, and on the day on which the subscription was entered also a corrected price, until the user changes it himself
 * or records what came after it.
 */
export function keepFirstPayment(call: Call, account: Account, before?: Account) {
  const logs = call.house.kind('memberAccountLog')
  const paid = before ?? account
  if (!account.firstKept) {
    // What is bought for good was paid once: its amount tells.
    if (paid.paymentCycle === PERMANENT && account.paymentCycle === PERMANENT) return
    const records = logs.rows(call, sql`"accountId" = ${account.id}`)
    if (paymentsOf(paid, records).length > records.length) enter(paid)
    call.house.kind('memberAccount').change(call, account.id, { firstKept: 1 })
  }
  if (!before) return

  const records = logs.rows(call, sql`"accountId" = ${account.id}`)
  const first = records.find(({ isFirst }) => isFirst)
  const isFresh = account.createTime.slice(0, 10) === call.today && records.every((record) => record === first)
  if (!first) return isFresh && !before.amount ? enter(account) : undefined
  if (account.startDate === before.startDate && (!isFresh || account.amount === before.amount)) return
  const price = isFresh ? account.amount : first.price
  if (price) logs.change(call, first.id, { ...firstPeriod(account), price })
  else logs.remove(call, first.id)

  function enter(from: Account) {
    if (from.amount) logs.insert(call, { accountId: from.id, ...firstPeriod(from), price: from.amount, isFirst: 1 })
  }
}
