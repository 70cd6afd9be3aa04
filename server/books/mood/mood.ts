import { mood } from '../../../model/books/mood'
import { daysFrom } from '../../../model/day'
import { isGiven } from '../../call'
import { ownedKind } from '../../ownedKind'
import { during, inMonth, readPeriod } from '../../period'
import { sql } from '../../store'

export default ownedKind(mood, {
  order: sql`"remark" DESC, "id"`,
  indexes: [['remark']],
  handlers: {
    appList(call, kind) {
      const month = (call.input.params as { time?: unknown } | null | undefined)?.time
      return kind.rows(call, isGiven(month) ? inMonth('remark')(month) : undefined)
    },
    async appWeekList(call, kind) {
      const week = readPeriod(1, call.input.reviewTime || call.today)
      const last = new Map((await kind.rows(call, during('remark', week))).map((row) => [row.remark, row]))
      return daysFrom(week.from, 7).map((day) => ({ id: last.get(day)?.id ?? null, selectedEmoji: last.get(day)?.selectedEmoji ?? null }))
    },
  },
})
