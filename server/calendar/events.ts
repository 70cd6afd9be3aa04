import { ringsOn } from '../../model/calendarEvent'
import { Refusal } from '../../model/refusal'
import { type Call, isGiven } from '../call'
import { type Sql, sql } from '../store'

/*
 * The reminders for an account's calendar feed. They are sent with the request that saves their record, and are written in the
 * same transaction. So if the save is refused, no reminders are left behind.
 */

const MOST = 200

/** Deletes the reminders of a deleted record. */
export const forgetEvents = (call: Call, recordKind: string, id: number | string) =>
  call.store.run(
    sql`DELETE FROM "calendarEvent" WHERE "userId" = ${call.user} AND "recordKind" = ${recordKind} AND "recordId" = ${String(id)}`,
  )

/** The same for all records whose ids the query selects. */
export const forgetEventsOfAll = (call: Call, recordKind: string, ids: Sql) =>
  call.store.run(sql`DELETE FROM "calendarEvent" WHERE "userId" = ${call.user} AND "recordKind" = ${recordKind}
    AND "recordId" IN (SELECT CAST("id" AS TEXT) FROM (${ids}))`)

/** A copy of a record on another day rings like the record does on its own, which is once a day. */
export function copyEvent(call: Call, recordKind: string, from: { id: number; day: string }, to: { id: number; day: string }) {
  const kind = call.house.kind('calendarEvent')
  const event = kind
    .rows(call, sql`"recordKind" = ${recordKind} AND "recordId" = ${String(from.id)}`)
    .find((event) => ringsOn(event, from.day))
  if (event) kind.insert(call, { ...event, recordId: String(to.id), startTime: to.day + event.startTime.slice(10), rrule: '', endDate: '' })
}

/**
 * Replaces the reminders of a record with the ones in the request. These name the kind of the record, which may differ from the
 * operation's. `answer` is what the operation has returned, such as the id of a new record.
 */
export function keepEvents(call: Call, operationKind: string, answer: unknown) {
  const { kind, id, events, isOff } = call.input.calendarEvents as Record<'kind' | 'id' | 'events' | 'isOff', unknown>
  const recordKind = call.house.kinds.find((known) => known.kind === kind)?.kind
  const recordId = isGiven(id) ? id : recordKind === operationKind ? answer : undefined
  if (!recordKind || !isGiven(recordId) || !Array.isArray(events) || events.length > MOST) throw new Refusal('提醒格式不正确')
  const { changes } = forgetEvents(call, recordKind, String(recordId))
  // Reminders are switched off on that device. So it adds none, and doesn't delete those of other devices.
  if (isOff && !changes) return
  for (const event of events) call.house.kind('calendarEvent').insert(call, { ...event, recordKind, recordId: String(recordId) })
}
