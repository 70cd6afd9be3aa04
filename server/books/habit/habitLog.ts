import { habitLog } from '../../../model/books/habit'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

export default ownedKind(habitLog, {
  order: sql`"time", "id"`,
  indexes: [['time'], ['viewItemId', 'time']],
  // Every check-in is a record of its own, also when the request names an earlier one.
  ends: { appUpdate: (call, kind) => kind.insert(call, call.input) },
})
