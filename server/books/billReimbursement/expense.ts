import { type Expense, expense } from '../../../model/books/billReimbursement'
import { groupByDay } from '../../../model/group'
import { addUp } from '../../../model/money'
import { ownedKind } from '../../ownedKind'
import { inYear } from '../../period'
import { sql } from '../../store'
import expenseType from './expenseType'

export default ownedKind(expense, {
  order: sql`"time" DESC, "id" DESC`,
  indexes: [['time']],
  filters: { queryYear: inYear('time') },
  view(items, call): Expense[] {
    const names = expenseType.rowNames(call)
    return items.map((item) => ({ ...item, typeName: names.get(item.typeId) ?? '未分类' }))
  },
  handlers: {
    async appList(call, kind) {
      const items = await kind.answer<Expense>(call, await kind.rows(call, kind.filtered(call)))
      return [...groupByDay(items)].map(([time, list]) => ({ time, amount: addUp(list.map(({ amount }) => amount)), list }))
    },
  },
})
