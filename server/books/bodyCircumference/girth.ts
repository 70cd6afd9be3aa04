import { MEASURES, girth } from '../../../model/books/bodyCircumference'
import { Refusal } from '../../../model/refusal'
import { ownedKind } from '../../ownedKind'
import { byYearAndMonth } from '../../period'
import { sql } from '../../store'

export default ownedKind(girth, {
  order: sql`"time" DESC, "id" DESC`,
  indexes: [['time']],
  filters: byYearAndMonth('time'),
  check(row) {
    if (MEASURES.every((measure) => row[measure] === null)) throw new Refusal('请至少输入一项数据')
  },
})
