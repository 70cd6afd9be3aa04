import { billBook } from '../../../model/books/bill/billBook'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

export default ownedKind(billBook, {
  handlers: {
    // Only `appChecked` changes which book is current. An editor would send back an outdated value.
    appUpdate(call, kind) {
      const { checked: _, ...book } = call.input
      return kind.save(call, book)
    },
    /** Makes this book the only current one. 0 stands for the system's book. */
    appChecked(call, kind) {
      if (call.id) kind.own(call, call.id)
      call.store.run(sql`UPDATE "billBook" SET "checked" = ("id" = ${call.id}) WHERE "userId" = ${call.user}`)
    },
  },
})
