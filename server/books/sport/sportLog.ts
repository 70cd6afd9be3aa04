import { getLogDate, sportLog, totalOf } from '../../../model/books/sport/logs'
import { readMoment } from '../../../model/day'
import { groupBy, groupByDay } from '../../../model/group'
import { Refusal } from '../../../model/refusal'
import { ownedKind } from '../../ownedKind'
import { during, inMonth, onDay, readDay, readPeriod } from '../../period'
import { sql } from '../../store'
import { withSport } from './sportType'

export default ownedKind(sportLog, {
  order: sql`"time", "startTime", "id"`,
  filters: {
    queryTime: onDay('time'),
    queryMonth: inMonth('time'),
    from: (from, { input }) => during('time', { from: readDay(from), to: readDay(input.to) }),
  },
  indexes: [['time'], ['planDetailId']],
  check({ startTime, endTime }) {
    if (readMoment(endTime) < readMoment(startTime)) throw new Refusal('结束时间不能早于开始时间')
  },
  view: withSport,
  ends: {
    appUpdate(call, kind) {
      const log = kind.own(call, kind.save(call, call.input))
      return kind.change(call, log.id, { time: getLogDate(log) })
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
