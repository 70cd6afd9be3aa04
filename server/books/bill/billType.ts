import { billType } from '../../../model/books/bill/billType'
import { Refusal } from '../../../model/refusal'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

export default ownedKind(billType, {
  sorted: true,
  order: sql`"parentId" <> 0, "place", "id"`,
  check({ id, parentId }, call) {
    // There are only two levels.
    const parent = call.house.kind('billType').find(call, sql`"id" = ${parentId}`)
    if (parent && (parent.id === id || parent.parentId)) throw new Refusal('上级分类不正确')
  },
})
