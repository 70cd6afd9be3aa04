import { type ThingRecord, thingRecord } from '../../../model/books/markTimes/thing'
import { readDefinitions, unitsOf } from '../../../model/books/markTimes/values'
import { isGiven, readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { during, inMonth, readDay } from '../../period'
import { sql } from '../../store'

export default ownedKind(thingRecord, {
  indexes: [['thingId', 'time']],
  handlers: {
    appUpdate(call, kind) {
      const { id, thingId, remark } = call.input
      if (isGiven(id) || remark) return kind.save(call, call.input)
      const { config } = call.house.kind('thing').own(call, readId(thingId))
      return kind.save(call, { ...call.input, units: unitsOf(readDefinitions(config)) })
    },
    /** The records of days and months start with the oldest. The whole history starts with the latest. */
    async appList(call, kind): Promise<ThingRecord[]> {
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
