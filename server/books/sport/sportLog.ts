import { DONE_ALREADY, sportLog, totalOf } from '../../../model/books/sport/logs'
import { readMoment } from '../../../model/day'
import { groupBy, groupByDay } from '../../../model/group'
import { Refusal } from '../../../model/refusal'
import { readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { during, inMonth, onDay, readDay, readPeriod } from '../../period'
import { sql } from '../../store'
import { withSport } from './sportType'

export default ownedKind(sportLog, {
  order: sql`"time", "startTime", "id"`,
  filters: {
    queryTime: onDay('time'),
    queryMonth: inMonth('time'),
    from: (day) => sql`"time" >= ${readDay(day)}`,
    to: (day) => sql`"time" <= ${readDay(day)}`,
  },
  indexes: [['time'], ['planDetailId']],
  check({ startTime, endTime }) {
    if (readMoment(endTime) < readMoment(startTime)) throw new Refusal('结束时间不能早于开始时间')
  },
  view: withSport,
  handlers: {
    appUpdate(call, kind) {
      const id = readId(call.input.id)
      const before = id ? kind.own(call, id) : undefined
      const { planDetailId, time, ...log } = kind.own(call, kind.save(call, call.input))
      const isMoved = planDetailId && (planDetailId !== before?.planDetailId || time !== before.time)
      if (isMoved && kind.find(call, sql`"planDetailId" = ${planDetailId} AND "time" = ${time} AND "id" <> ${log.id}`))
        throw new Refusal(DONE_ALREADY)
      return log.id
    },
    async appCount(call, kind) {
      const logs = await kind.rows(call, during('time', readPeriod(call.input.queryType ?? 1, call.input.queryTime || call.today)))
      const { minutes, days, heat, count } = totalOf(logs)
      return {
        hours: minutes / 60,
        days,
        heats: heat,
        nums: count,
        dateGroup: Object.fromEntries(groupByDay(logs)),
        typeGroup: Object.fromEntries(groupBy(withSport(logs, call), ({ sportId }) => sportId)),
      }
    },
  },
})
