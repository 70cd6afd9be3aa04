import { DEFAULT_CLASS, matterType } from '../../../model/books/tarbar/matter'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

export default ownedKind(matterType, {
  shared: true,
  order: sql`"id"`,
  firstId: 3,
  removed: (id, { store, user }) =>
    void store.run(sql`UPDATE "matter" SET "categoryId" = ${DEFAULT_CLASS} WHERE "userId" = ${user} AND "categoryId" = ${id}`),
})
