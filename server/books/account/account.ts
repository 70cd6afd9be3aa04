import { account } from '../../../model/books/account'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

export default ownedKind(account, {
  order: sql`"isTop" DESC, "id" DESC`,
  handlers: {
    appAdd: (call, kind) => kind.save(call, call.input),
    appEdit: (call, kind) => kind.change(call, call.id, call.input),
    appRemove: (call, kind) => kind.remove(call, call.id),
  },
})
