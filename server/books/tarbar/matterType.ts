import { matterType } from '../../../model/books/tarbar/matter'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

/** The class of matters whose own class is gone. */
const DEFAULT_CLASS = 1

export default ownedKind(matterType, {
  shared: true,
  order: sql`"id"`,
  firstId: 3,
  removed: (id, { store, user }) =>
    void store.run(sql`UPDATE "matter" SET "categoryId" = ${DEFAULT_CLASS} WHERE "userId" = ${user} AND "categoryId" = ${id}`),
})
