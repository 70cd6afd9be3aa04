import { scheduleLog } from '../../../model/books/tarbar/schedule'
import { GONE, Refusal } from '../../../model/refusal'
import { readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'
import { hasDay } from './schedule'

/** Each schedule has one log a day, which the first mark or tick creates. */
export default ownedKind(scheduleLog, {
  unique: ['scheduleId', 'time'],
  indexes: [['time']],
  handlers: {
    appChange(call, kind) {
      const { id, scheduleId, time } = call.input
      const log = readId(id) || kind.find(call, sql`"scheduleId" = ${readId(scheduleId)} AND "time" = ${String(time)}`)
      // The day may have been deleted on another device since it was shown.
      if (!log && !hasDay(call, readId(scheduleId), time)) throw new Refusal(GONE)
      return kind.save(call, call.input)
    },
  },
})
