import { memoType } from '../../../model/books/memo'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

export default ownedKind(memoType, {
  sorted: true,
  removed: (id, { store, user }) => void store.run(sql`UPDATE "memo" SET "typeId" = 0 WHERE "userId" = ${user} AND "typeId" = ${id}`),
})
