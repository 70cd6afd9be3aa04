import { forecastOn, menstrualForecast, startsOf } from '../../../model/books/auntie'
import { monthDays } from '../../../model/day'
import { ownedKind } from '../../ownedKind'
import { during, readPeriod } from '../../period'
import { cyclesOf, shownDay } from './cycles'
import menstrualRecords from './menstrualRecords'

export default ownedKind(menstrualForecast, {
  handlers: {
    async appList(call) {
      const month = readPeriod(2, call.input.queryTime)
      const { settings, spans } = cyclesOf(call)
      const starts = startsOf(spans, settings)
      const stored = new Map((await menstrualRecords.rows(call, during('time', month))).map((row) => [row.time, row]))
      return monthDays(month.from).map((time) => ({
        time,
        type: forecastOn(time, starts, settings),
        menstrualRecords: shownDay(spans, time, stored.get(time)),
      }))
    },
  },
})
