import { wishSub } from '../../../model/books/wish'
import { readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

export default ownedKind(wishSub, {
  order: sql`"id"`,
  indexes: [['pid']],
  handlers: {
    appList: (call, kind) => kind.rows(call, sql`"pid" = ${call.house.kind('wish').own(call, readId(call.input.pid)).id}`),
  },
})
