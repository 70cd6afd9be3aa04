import { scheduleLog } from '../../../model/books/tarbar/schedule'
import { ownedKind } from '../../ownedKind'

/** One log a schedule and day: the first mark or tick creates it, whichever comes first. */
export default ownedKind(scheduleLog, {
  unique: ['scheduleId', 'time'],
  indexes: [['time']],
  ends: { appChange: (call, kind) => kind.save(call, call.input) },
})
