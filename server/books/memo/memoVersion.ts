import { memoVersion } from '../../../model/books/memo'
import { cut } from '../../longList'
import { ownedKind } from '../../ownedKind'
import { type Store, sql, within } from '../../store'
import { nextTurn } from '../../turns'

/** The versions of deleted memos go a little at a time: they may have hundreds of megabytes. What is cut short goes on at the next start. */
export async function removeHistories(store: Store) {
  try {
    for (;;) {
      await nextTurn()
      if (!store.isOpen) return
      const rows = store.all<{ id: number; size: number }>(
        sql`SELECT "id", octet_length("content") AS "size" FROM "memoVersion" WHERE "memoId" NOT IN (SELECT "id" FROM "memo")`,
      )
      if (!rows.length) return
      store.run(sql`DELETE FROM "memoVersion" WHERE ${within(sql`"id"`, cut(rows)[0]!)}`)
    }
  } catch (error) {
    console.error('The versions of deleted memos will be removed at the next start:', error)
  }
}

export default ownedKind(memoVersion, { indexes: [['memoId']] })
