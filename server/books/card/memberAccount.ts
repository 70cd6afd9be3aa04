import { type Subscription, memberAccount, paymentsOf, spending, totalOf } from '../../../model/books/card'
import { groupBy } from '../../../model/group'
import type { Kinds } from '../../../model/kinds'
import { Refusal } from '../../../model/refusal'
import { type Reading, readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { type Sql, contains, sql } from '../../store'
import { inTurns } from '../../turns'
import { keepFirstPayment } from './firstPayment'
import { saveWithOwnEnd } from './ownEnd'

type Account = Kinds['memberAccount']

const ofTypes = (call: Reading, where: Sql) =>
  sql`"type" IN (SELECT "id" FROM "memberType" WHERE "userId" IN (0, ${call.user}) AND ${where})`

function withType(call: Reading, account: Account): Subscription {
  const { name, icon, color, classify } = call.house.kind('memberType').read(call, account.type)
  return { ...account, typeName: name, typeIcon: icon, typeColor: color, classify }
}

async function readPayments(call: Reading) {
  const records = groupBy(await call.house.kind('memberAccountLog').rows(call), ({ accountId }) => accountId)
  return (account: Account) => paymentsOf(account, records.get(account.id) ?? [])
}

export default ownedKind(memberAccount, {
  filters: {
    typeName: (text, call) => ofTypes(call, sql`"name" LIKE ${contains(text)} ESCAPE '\\'`),
    classify: (id, call) => (Number(id) ? ofTypes(call, sql`"classify" = ${Number(id)}`) : sql`1`),
  },
  children: { memberAccountLog: 'accountId' },
  check({ startDate, endDate }) {
    if (endDate <= startDate) throw new Refusal('结束时间小于开始')
  },
  ends: {
    appUpdate(call, kind) {
      const before = readId(call.input.id) ? kind.own(call, readId(call.input.id)) : undefined
      const id = saveWithOwnEnd(call, 'memberAccount')
      keepFirstPayment(call, kind.own(call, id), before)
      return id
    },
    appDetail: (call, kind) => ({ memberAccount: withType(call, kind.read(call, call.id)) }),
    async appList(call, kind) {
      const payments = await readPayments(call)
      return inTurns(await kind.rows(call, kind.filtered(call)), (account) => {
        const { accountPassword: _, ...shown } = withType(call, account)
        return { ...shown, totalAmount: totalOf(payments(account)) }
      })
    },
    async appShowCount(call, kind) {
      const accounts = await kind.rows(call, kind.filtered(call))
      const payments = await inTurns(accounts, await readPayments(call))
      const { month, daily, all } = spending(payments.flat(), call.today)
      return { monthTotalAmount: month, dayAmount: daily, allNum: accounts.length, allTotalAmount: all }
    },
  },
})
