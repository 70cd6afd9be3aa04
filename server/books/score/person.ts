import { type Person, pointsPerson } from '../../../model/books/score'
import type { Kinds } from '../../../model/kinds'
import { Refusal } from '../../../model/refusal'
import { type Call, readId } from '../../call'
import { type Kind, ownedKind } from '../../ownedKind'
import { sql } from '../../store'
import { accessTo, accessToPerson } from './access'
import { renewCode } from './invite'
import { seatAt, seats } from './seat'

/** Somebody who has left and comes back is the same person again, with the same points. */
function join(call: Call, people: Kind<Kinds['pointsPerson']>): number {
  const { user, input, store } = call
  if (readId(input.shareUserId) !== user) throw new Refusal('无权限')
  const eventsId = readId(input.eventsId)
  const access = accessTo(call, eventsId)
  if (access) throw new Refusal(access.activity.userId === user ? '不能加入自己创建的活动' : '你已加入该活动')
  const seat = seatAt(call, eventsId)
  const activity = store.one<{ userId: number }>(sql`SELECT "userId" FROM "pointsEvents" WHERE "id" = ${eventsId}`)
  if (!seat?.isInvited || !activity) throw new Refusal('请先用识别码搜索活动')

  const asOwner = { ...call, user: activity.userId }
  const former = people.find(asOwner, sql`"id" = ${seat.joinedId}`)
  // The phone only knows the name of its last sign-in.
  const { name } = call.house.kind('serviceUser').own(call, user)
  const joinedId = former
    ? people.change(asOwner, former.id, { shareUserId: user })
    : people.insert(asOwner, { eventsId, name: name.trim() ? name : '新成员', shareUserId: user })
  seats.change(call, seat.id, { isInvited: 0, joinedId })
  return joinedId
}

export default ownedKind(pointsPerson, {
  order: sql`"id"`,
  lookups: ['shareUserId'],
  handlers: {
    async appList(call, kind): Promise<Person[]> {
      const access = accessTo(call, call.input.eventsId)
      if (!access) return []
      const shownId = seatAt(call, access.activity.id)?.shownId
      return (await kind.rows(access.asOwner, access.people)).map((person) => ({ ...person, checked: person.id === shownId ? 1 : 0 }))
    },
    appUpdate(call, kind) {
      const { id, name, eventsId, shareUserId, revision } = call.input
      if (readId(id)) return kind.change(call, readId(id), { name, revision })
      return readId(shareUserId) ? join(call, kind) : kind.insert(call, { name, eventsId })
    },
    appDelete(call, kind) {
      const { eventsId } = kind.own(call, call.id)
      kind.remove(call, call.id)
      if (call.store.one(sql`SELECT 1 FROM "pointsSeat" WHERE "eventsId" = ${eventsId} AND "joinedId" = ${call.id}`))
        renewCode(call, eventsId)
      return call.id
    },
    // Each account has its own choice, so that a child doesn't change the parent's screen.
    appChecked(call) {
      const id = readId(call.input.pointsPersonId)
      const person = call.store.one(sql`SELECT "eventsId", "id" AS "personId" FROM "pointsPerson" WHERE "id" = ${id}`)
      const { activity, personId } = accessToPerson(call, person ?? {})
      seats.save(call, { eventsId: activity.id, shownId: personId })
    },
    leave({ store, user, input }) {
      const eventsId = readId(input.eventsId)
      const { changes } = store.run(
        sql`UPDATE "pointsPerson" SET "shareUserId" = NULL WHERE "shareUserId" = ${user} AND "eventsId" = ${eventsId}`,
      )
      if (changes)
        store.run(sql`UPDATE "pointsSeat" SET "isHome" = 0, "isInvited" = 0 WHERE "userId" = ${user} AND "eventsId" = ${eventsId}`)
    },
  },
})
