import { menstrualRecords, offersEnd } from '../../../model/books/auntie'
import { Refusal } from '../../../model/refusal'
import { isGiven } from '../../call'
import { ownedKind } from '../../ownedKind'
import { inMonth, readDay, readPeriod } from '../../period'
import { sql } from '../../store'
import { cyclesOf, shownDay } from './cycles'

export default ownedKind(menstrualRecords, {
  unique: ['time'],
  order: sql`"time"`,
  filters: { queryMonth: inMonth('time') },
  check({ time }, call) {
    if (time > call.today) throw new Refusal('未来时间不可记录哦')
  },
  handlers: {
    appUpdate(call, kind) {
      // A record never moves to another day.
      const time = call.id ? kind.own(call, call.id).time : readDay(call.input.time)
      // The user takes back the day from the first setup, which would otherwise still lead to forecasts.
      const settings = call.house.kind('menstrual')
      const named = isGiven(call.input.isMenstrual) && !Number(call.input.isMenstrual) && settings.find(call, sql`"lastDay" = ${time}`)
      if (named) settings.change(call, named.id, { lastDay: '' })
      return kind.save(call, { ...call.input, time })
    },
    detail(call, kind) {
      const day = readDay(call.input.day)
      const { settings, marks, spans } = cyclesOf(call)
      return {
        goMenstrual: offersEnd(marks, settings.versions, call.today, day) ? 1 : 0,
        menstrualRecord: shownDay(spans, day, kind.find(call, sql`"time" = ${day}`)),
      }
    },
    appCountList(call) {
      const { from, to } = readPeriod(3, call.input.year)
      return cyclesOf(call).spans.flatMap(({ startTime, endTime }) => (startTime <= to && endTime >= from ? { startTime, endTime } : []))
    },
  },
})
