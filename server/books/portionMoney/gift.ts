import { GIVEN, RECEIVED, bothWays, gift } from '../../../model/books/portionMoney'
import { groupBy } from '../../../model/group'
import { Refusal } from '../../../model/refusal'
import { ownedKind } from '../../ownedKind'
import { inYear } from '../../period'
import { sql, wordsIn } from '../../store'

export default ownedKind(gift, {
  order: sql`"time" DESC, "id" DESC`,
  filters: { queryYear: inYear('time') },
  indexes: [['time'], ['name']],
  check({ name, type, bookId }) {
    if (!name) throw new Refusal('请输入姓名')
    if (type !== (bookId ? RECEIVED : GIVEN)) throw new Refusal(bookId ? '礼簿只能记录收礼' : '请选择礼簿')
  },
  handlers: {
    /** The person with the newest gift comes first. */
    async appCountByName(call, kind) {
      const gifts = await kind.rows(call, wordsIn('name')(gift.fields.name.read(call.input.name) as string))
      return [...groupBy(gifts, ({ name }) => name)].map(([name, theirs]) => ({ name, ...bothWays(theirs) }))
    },
  },
})
