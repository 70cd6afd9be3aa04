import { type ThingRecord, thingRecord } from '../../../model/books/markTimes/thing'
import { isGiven, readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { during, inMonth, readDay } from '../../period'
import { sql } from '../../store'

export default ownedKind(thingRecord, {
  indexes: [['thingId', 'time']],
  ends: {
    /** Days and months read from their beginning, the whole history from its latest record. */
    appList(call, kind): ThingRecord[] {
      const { thingId, startTime, endTime, queryTime } = call.input
      const ofThing = sql`"thingId" = ${call.house.kind('thing').own(call, readId(thingId)).id}`
      const days =
        isGiven(startTime) && isGiven(endTime)
          ? during('time', { from: readDay(startTime), to: readDay(endTime) })
          : isGiven(queryTime) && inMonth('time')(queryTime)
      return days ? kind.rows(call, sql`${ofThing} AND ${days}`, sql`"time", "id"`) : kind.rows(call, ofThing, sql`"time" DESC, "id" DESC`)
    },
  },
})
