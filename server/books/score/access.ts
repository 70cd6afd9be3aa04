import type { Invitation } from '../../../model/books/score'
import type { Kinds } from '../../../model/kinds'
import { GONE, Refusal } from '../../../model/refusal'
import { type Reading, readId } from '../../call'
import { type Sql, sql } from '../../store'

/*
 * All rows of an activity belong to its owner. Only this file decides who else may use them: an account that has joined may use
 * its own person. The token decides who is asking, and the `userId` in a request is ignored.
 */

interface Access<C> {
  activity: Kinds['pointsEvents']
  /** The request as if the owner had sent it. */
  asOwner: C
  /** Selects the people that the account may see. */
  people: Sql
}

/** A stranger gets undefined, as if the activity didn't exist. */
export function accessTo<C extends Reading>(call: C, eventsId: unknown): Access<C> | undefined {
  const id = readId(eventsId)
  const owner = call.store.one<{ userId: number }>(sql`SELECT "userId" FROM "pointsEvents" WHERE "id" = ${id}`)?.userId
  if (!owner) return undefined
  const asOwner = { ...call, user: owner }
  const people = sql`"eventsId" = ${id} AND ${call.user === owner ? sql`1` : sql`"shareUserId" = ${call.user}`}`
  if (call.user !== owner && !call.house.kind('pointsPerson').find(asOwner, people)) return undefined
  return { activity: call.house.kind('pointsEvents').own(asOwner, id), asOwner, people }
}

/** Checks a request that names an activity and one of its people. */
export function accessToPerson<C extends Reading>(
  call: C,
  { eventsId, personId }: Record<string, unknown> = call.input,
): Access<C> & { personId: number } {
  const access = accessTo(call, eventsId)
  const person = access && call.house.kind('pointsPerson').find(access.asOwner, sql`${access.people} AND "id" = ${readId(personId)}`)
  // The owner's other phone may still show a person who was deleted.
  if (access && !person && access.activity.userId === call.user) throw new Refusal(readId(personId) ? GONE : '活动里还没有人员')
  if (!access || !person) throw new Refusal('无权限')
  return { ...access, personId: person.id }
}

/** The oldest comes first. */
export const joinedBy = ({ store, user }: Reading) =>
  store.all<Invitation>(sql`SELECT "id", "userId", "name" FROM "pointsEvents"
    WHERE "id" IN (SELECT "eventsId" FROM "pointsPerson" WHERE "shareUserId" = ${user}) ORDER BY "id"`)
