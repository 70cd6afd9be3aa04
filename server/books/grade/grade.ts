import { grade } from '../../../model/books/grade'
import { isGiven } from '../../call'
import { ownedKind } from '../../ownedKind'
import { during, readPeriod } from '../../period'
import { sql } from '../../store'

export default ownedKind(grade, {
  order: sql`"time" DESC, "id" DESC`,
  indexes: [['personId', 'time']],
  handlers: {
    /** Returns the exams of one person. If years are given, the exams are for a chart, so the oldest comes first. */
    appList(call, kind) {
      const { personId, startYear, endYear } = call.input
      const own = sql`"personId" = ${grade.fields.personId.read(personId)}`
      if (!isGiven(startYear) && !isGiven(endYear)) return kind.rows(call, own)
      const years = { from: readPeriod(3, startYear).from, to: readPeriod(3, endYear).to }
      return kind.rows(call, sql`${own} AND ${during('time', years)}`, sql`"time", "id"`)
    },
  },
})
