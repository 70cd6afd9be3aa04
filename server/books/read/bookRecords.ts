import { bookRecords } from '../../../model/books/read'
import { Refusal } from '../../../model/refusal'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

export default ownedKind(bookRecords, {
  order: sql`"isTop" DESC, "id" DESC`,
  check({ excerpt }) {
    if (!excerpt) throw new Refusal('请输入书摘内容')
  },
})
