import { type Matter, dayView, onlyDay } from '../../model/books/tarbar/matter'
import type { Kinds } from '../../model/kinds'
import { Refusal } from '../../model/refusal'
import type { Call } from '../call'
import { ownedKind } from '../ownedKind'
import { readId } from '../call'
import { sql } from '../store'

const MARKED = ['matter', 'event']

const kind = ownedKind(dayView, {
  unique: ['type', 'viewItemId', 'time'],
  indexes: [['type', 'time']],
  handlers: {
    appUpdate(call, kind) {
      const { id, type, viewItemId, time, status } = call.input
      if (!readId(id) || viewItemId !== undefined) {
        if (!MARKED.includes(String(type))) throw new Refusal('类型不正确')
        const item = call.house.kind(type as keyof Kinds).own(call, readId(viewItemId))
        // A matter with a single day is done as a whole.
        if (type === 'matter' && onlyDay(item as Matter) === time) {
          const isComplete = dayView.fields.status.read(status)
          call.house.kind('matter').change(call, item.id, { isComplete, completeTime: isComplete ? call.moment : '' })
          return 0
        }
      }
      return kind.save(call, call.input)
    },
  },
})

/** Selects the records that are marked as done on a day. */
export const markedOn = (type: 'matter' | 'event') => (day: string, user: number) =>
  sql`SELECT "viewItemId" AS "id" FROM "dayView" WHERE "userId" = ${user} AND "type" = ${type} AND "time" = ${day} AND "status" = 1`

/** Deletes the marks of a record, or only those that meet the condition. */
export function forgetMarks(call: Call, type: 'matter' | 'event', id: number, where = sql`1`) {
  call.store.run(sql`DELETE FROM "dayView" WHERE "userId" = ${call.user} AND "type" = ${type} AND "viewItemId" = ${id} AND ${where}`)
}

/** If a record with a single day is moved, its mark moves too, but not from today or earlier to a day still to come. */
export function moveMark(call: Call, type: 'matter' | 'event', id: number, from: string, to: string) {
  call.store.run(
    sql`UPDATE OR REPLACE "dayView" SET "time" = ${to} WHERE "userId" = ${call.user} AND "type" = ${type} AND "viewItemId" = ${id} AND "time" = ${from}
      AND ("time" > ${call.today} OR ${to} <= ${call.today})`,
  )
}

export default kind
