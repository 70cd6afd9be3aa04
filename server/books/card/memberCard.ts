import { CONSUMPTION, COUNT, type Payment, STORED, TERM, memberCard, spending } from '../../../model/books/card'
import { Refusal } from '../../../model/refusal'
import { readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql, wordsIn } from '../../store'
import { checkEnd, saveWithEnd, withEnds } from './ends'

export default ownedKind(memberCard, {
  filters: { name: wordsIn('name') },
  entersMore: true,
  check({ name, category, totalTimes, residueTimes, startDate, endDate }) {
    if (!name) throw new Refusal('请输入名称')
    if (category === COUNT && (totalTimes === null || residueTimes === null)) throw new Refusal('请输入次数')
    if (category === TERM && !(startDate && endDate)) throw new Refusal('请选择有效期')
  },
  view: (rows, call) => withEnds(call, 'memberCard', rows),
  handlers: {
    appDetail: (call, kind) => ({ memberCard: withEnds(call, 'memberCard', [kind.read(call, call.id)])[0]! }),
    appUpdate(call, kind) {
      const before = readId(call.input.id) ? kind.own(call, readId(call.input.id)) : undefined
      const card = kind.own(call, saveWithEnd(call, 'memberCard'))
      const { id, category, amount, residueAmount } = card
      if (category === TERM) checkEnd(withEnds(call, 'memberCard', [card])[0]!)
      // If the user hasn't entered a balance, the card starts with its price.
      const isBegun = before?.category === STORED || residueAmount !== null
      return category === STORED && !isBegun ? kind.change(call, id, { residueAmount: amount }) : id
    },
    appShowCount(call) {
      const type = readId(call.input.type)
      const cards = sql`SELECT "id" FROM "memberCard" WHERE "userId" = ${call.user} AND ${type} IN (0, "type")`
      const spent = call.store.all<Payment>(sql`SELECT "time", "price" / 100.0 AS "price" FROM "memberCardLog"
        WHERE "userId" = ${call.user} AND "type" = ${CONSUMPTION} AND "cardId" IN (${cards})`)
      const { month, daily, all } = spending(spent, call.today)
      return { totalPrice: month, dayPrice: daily, allNum: spent.length, allPrice: all }
    },
  },
})
