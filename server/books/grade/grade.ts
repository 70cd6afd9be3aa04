import { grade } from '../../../model/books/grade'
import { isGiven } from '../../call'
import { ownedKind } from '../../ownedKind'
import { during, readPeriod } from '../../period'
import { sql } from '../../store'

export default ownedKind(grade, {
  order: sql`"time" DESC, "id" DESC`,
  indexes: [['personId', 'time']],
  handlers: {
    /** One person's exams. Those of a range of years are drawn as a trend, so they come oldest first. */
    appList(call, kind) {
      const { personId, startYear, endYear } = call.input
      const own = sql`"personId" = ${grade.fields.personId.read(personId)}`
      if (!isGiven(startYear) && !isGiven(endYear)) return kind.rows(call, own)
      const years = { from: readPeriod(3, startYear).from, to: readPeriod(3, endYear).to }
      return kind.rows(call, sql`${own} AND ${during('time', years)}`, sql`"time", "id"`)
    },
  },
})
