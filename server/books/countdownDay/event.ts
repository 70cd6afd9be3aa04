import { type CountedDay, event } from '../../../model/books/countdownDay/event'
import { countOf, solarDayOf } from '../../../model/books/countdownDay/occurrence'
import { Refusal } from '../../../model/refusal'
import { readId } from '../../call'
import { forgetMarks } from '../../common/dayView'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

/** Those to come, the nearest first; then those that have passed. */
const byNearness = (a: CountedDay, b: CountedDay) => +!a.nextTime - +!b.nextTime || a.days - b.days

export default ownedKind(event, {
  filters: { status: true, id: (id) => sql`"id" = ${readId(id)}` },
  silent: sql`"status" = 1`,
  children: { eventRecord: 'eventId' },
  check(row) {
    if (!solarDayOf(row)) throw new Refusal('日期不存在')
  },
  view: (rows, { today }) => rows.map((row) => ({ ...row, ...countOf(row, today) })).sort(byNearness),
  // In the order of all, so never in pieces.
  ends: { appList: (call, kind) => kind.answer(call, kind.rows(call, kind.filtered(call))) as CountedDay[] },
  removed: (id, call) => forgetMarks(call, 'event', id),
})
