import { type Account, type Subscription, memberAccount, spending, totalOf } from '../../../model/books/card'
import { groupBy } from '../../../model/group'
import { type Call, type Reading, readId } from '../../call'
import { type Kind, ownedKind } from '../../ownedKind'
import { type Sql, sql, within, wordsIn } from '../../store'
import { inTurns } from '../../turns'
import { checkEnd, saveWithEnd, withEnds } from './ends'

const ofTypes = (call: Reading, where: Sql) =>
  sql`"type" IN (SELECT "id" FROM "memberType" WHERE "userId" IN (0, ${call.user}) AND ${where})`

function withType<R extends Account>(call: Reading, account: R) {
  const { name, icon, color, classify } = call.house.kind('memberType').read(call, account.type)
  return { ...account, typeName: name, typeIcon: icon, typeColor: color, classify }
}

/** The first payment of a subscription is a record like any other. From then on, it is corrected there. */
function enterPurchase(call: Call, { id: accountId, startDate, endDate, amount: price }: Account) {
  const purchase = { accountId, time: `${startDate} 00:00:00`, startDate, endDate, price }
  if (price) call.house.kind('memberAccountLog').insert(call, purchase)
}

const detail = (call: Reading, kind: Kind<Account>): Subscription =>
  withType(call, withEnds(call, 'memberAccount', [kind.read(call, call.id)])[0]!)

export default ownedKind(memberAccount, {
  detail,
  filters: {
    typeName: (text, call) => ofTypes(call, wordsIn('name')(text)),
    classify: (id, call) => (Number(id) ? ofTypes(call, sql`"classify" = ${Number(id)}`) : sql`1`),
  },
  entersMore: true,
  view: (rows, call) => withEnds(call, 'memberAccount', rows),
  handlers: {
    appUpdate(call, kind) {
      const id = saveWithEnd(call, 'memberAccount')
      const account = kind.own(call, id)
      if (!readId(call.input.id)) enterPurchase(call, account)
      checkEnd(withEnds(call, 'memberAccount', [account])[0]!)
      return id
    },
    appDetail: (call, kind) => ({ memberAccount: detail(call, kind) }),
    async appList(call, kind) {
      const payments = groupBy(await call.house.kind('memberAccountLog').rows(call), ({ accountId }) => accountId)
      return inTurns(await kind.answer<Subscription>(call, await kind.rows(call, kind.filtered(call))), (account) => {
        const { accountPassword: _, ...shown } = withType(call, account)
        return { ...shown, totalAmount: totalOf(payments.get(account.id) ?? []) }
      })
    },
    async appShowCount(call, kind) {
      const accounts = await kind.rows(call, kind.filtered(call))
      const ids = accounts.map(({ id }) => id)
      const payments = await call.house.kind('memberAccountLog').rows(call, within(sql`"accountId"`, ids))
      const { month, daily, all } = spending(payments, call.today)
      return { monthTotalAmount: month, dayAmount: daily, allNum: accounts.length, allTotalAmount: all }
    },
  },
})
