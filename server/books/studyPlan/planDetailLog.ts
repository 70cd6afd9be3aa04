import { planDetailLog } from '../../../model/books/studyPlan'
import { readMoment } from '../../../model/day'
import { Refusal } from '../../../model/refusal'
import { ownedKind } from '../../ownedKind'
import { onDay, readDay } from '../../period'
import { sql } from '../../store'

export default ownedKind(planDetailLog, {
  order: sql`"startTime", "id"`,
  filters: { queryTime: onDay('time') },
  indexes: [
    ['planDetailId', 'time', 'duration'],
    ['endTime', 'time'],
  ],
  check({ startTime, endTime }) {
    if (readMoment(endTime) <= readMoment(startTime)) throw new Refusal('结束时间需大于开始时间')
  },
  view: (rows, call) =>
    rows.map((row) => ({ ...row, name: call.house.kind('planDetail').read(call, row.planDetailId).name, icon: '/profile/icon/books.svg' })),
  handlers: {
    appUpdate(call, kind) {
      // The day always follows from the start, whatever the request says.
      const { time: _, ...values } = call.input
      return kind.save(call, 'startTime' in values ? { ...values, time: readDay(values.startTime) } : values)
    },
  },
})
