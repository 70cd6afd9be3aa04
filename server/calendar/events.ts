import { Refusal } from '../../model/refusal'
import { type Call, isGiven } from '../call'
import { type Sql, sql } from '../store'

/*
 * Reminders for the account's calendar feed. They travel with the request that saves their record and
 * are written in its transaction, so a refused save leaves none behind.
 */

const MOST = 200

/** The reminders of a record go with it. */
export const forgetEvents = (call: Call, recordKind: string, id: number | string) =>
  call.store.run(
    sql`DELETE FROM "calendarEvent" WHERE "userId" = ${call.user} AND "recordKind" = ${recordKind} AND "recordId" = ${String(id)}`,
  )

/** The same for all records whose ids the query selects. */
export const forgetEventsOfAll = (call: Call, recordKind: string, ids: Sql) =>
  call.store.run(sql`DELETE FROM "calendarEvent" WHERE "userId" = ${call.user} AND "recordKind" = ${recordKind}
    AND "recordId" IN (SELECT CAST("id" AS TEXT) FROM (${ids}))`)

/**
 * Puts the reminders that came with a record in place of those that it had. They name its kind, which may be another than
 * the operation's. `answer` is what the operation answered: a new record's id.
 */
export function keepEvents(call: Call, operationKind: string, answer: unknown) {
  const { kind, id, events, isOff } = call.input.calendarEvents as Record<'kind' | 'id' | 'events' | 'isOff', unknown>
  const recordKind = call.house.kinds.find((known) => known.kind === kind)?.kind
  const recordId = isGiven(id) ? id : recordKind === operationKind ? answer : undefined
  if (!recordKind || !isGiven(recordId) || !Array.isArray(events) || events.length > MOST) throw new Refusal('提醒格式不正确')
  const { changes } = forgetEvents(call, recordKind, String(recordId))
  // Reminders are switched off on that device: it adds none, and takes none from the others.
  if (isOff && !changes) return
  for (const event of events) call.house.kind('calendarEvent').insert(call, { ...event, recordKind, recordId: String(recordId) })
}
