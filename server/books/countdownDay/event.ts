import { type CountedDay, type MemorialDay, event } from '../../../model/books/countdownDay/event'
import { countOf, solarDayOf } from '../../../model/books/countdownDay/occurrence'
import { Refusal } from '../../../model/refusal'
import { type Reading, readId } from '../../call'
import { forgetMarks, markedOn, moveMark } from '../../common/dayView'
import { ownedKind } from '../../ownedKind'
import { type Sql, sql } from '../../store'
import { inTurns } from '../../turns'

/** The day of an event that doesn't repeat. */
const onlyDay = (row: MemorialDay) => (row.remark ? undefined : solarDayOf(row))

/** Future days come first, the nearest of them at the top, followed by past days. */
const byNearness = (a: CountedDay, b: CountedDay) => +!a.nextTime - +!b.nextTime || a.days - b.days

export async function countedDays(call: Reading, where?: Sql): Promise<CountedDay[]> {
  const rows = await call.house.kind('event').rows(call, where)
  return (await inTurns(rows, (row) => ({ ...row, ...countOf(row, call.today) }))).sort(byNearness)
}

export default ownedKind(event, {
  filters: { id: (id) => sql`"id" = ${readId(id)}` },
  check(row) {
    if (!solarDayOf(row)) throw new Refusal('日期不存在')
  },
  view: (rows, { today }) => rows.map((row) => ({ ...row, ...countOf(row, today) })),
  // The list is sorted as a whole, so it can't be sent in pieces.
  handlers: {
    appList: (call, kind) => countedDays(call, kind.filtered(call)),
    appUpdate(call, kind) {
      const known = readId(call.input.id)
      const from = known && onlyDay(kind.own(call, known))
      const id = kind.save(call, call.input)
      const to = onlyDay(kind.own(call, id))
      if (from && to && from !== to) moveMark(call, 'event', id, from, to)
      return id
    },
  },
  doneOn: markedOn('event'),
  removed: (id, call) => forgetMarks(call, 'event', id),
})
