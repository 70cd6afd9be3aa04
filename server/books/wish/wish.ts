import { type Wish, wish } from '../../../model/books/wish'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

export default ownedKind(wish, {
  order: sql`"id"`,
  view: (rows, { store, user }): Wish[] =>
    rows.map((row) => ({
      ...row,
      ...store.one<{ finish: number; all: number }>(
        sql`SELECT total("status") AS "finish", count(*) AS "all" FROM "wishSub" WHERE "userId" = ${user} AND "pid" = ${row.id}`,
      )!,
    })),
})
