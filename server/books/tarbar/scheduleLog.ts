import { mergeTicks, scheduleLog } from '../../../model/books/tarbar/schedule'
import { GONE, Refusal } from '../../../model/refusal'
import { readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'
import { hasDay } from './schedule'

/** One log a schedule and day: the first mark or tick creates it, whichever comes first. */
export default ownedKind(scheduleLog, {
  unique: ['scheduleId', 'time'],
  indexes: [['time']],
  ends: {
    appChange(call, kind) {
      const { id, scheduleId, time, subInfo, was, ...values } = call.input
      const known = readId(id)
      const log = known ? kind.own(call, known) : kind.find(call, sql`"scheduleId" = ${readId(scheduleId)} AND "time" = ${String(time)}`)
      // The day may have been deleted elsewhere since it was shown.
      if (!log && !hasDay(call, readId(scheduleId), time)) throw new Refusal(GONE)
      if (!log || subInfo === undefined) return kind.save(call, call.input)
      // A first tick believes the day to be open, and without ticks: another device may have been quicker.
      const ticks = was ? mergeTicks(Object(was).subInfo, String(scheduleLog.fields.subInfo.read(subInfo)), log.subInfo) : subInfo
      return kind.change(call, log.id, { ...(known && values), subInfo: ticks })
    },
  },
})
