import { billBook } from '../../../model/books/bill/billBook'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

export default ownedKind(billBook, {
  handlers: {
    // Which book is current is changed by `appChecked` alone: an editor sends back what it was opened with.
    appUpdate(call, kind) {
      const { checked: _, ...book } = call.input
      return kind.save(call, book)
    },
    /** Makes a book the only current one; 0 gives the system's book its place. */
    appChecked(call, kind) {
      if (call.id) kind.own(call, call.id)
      call.store.run(sql`UPDATE "billBook" SET "checked" = ("id" = ${call.id}) WHERE "userId" = ${call.user}`)
    },
  },
})
