import { type Activity, NO_ACTIVITY, idsIn, pointsEvents } from '../../../model/books/score'
import { Refusal } from '../../../model/refusal'
import { type Call, readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'
import { accessTo, joinedBy } from './access'
import { drawCode, findByCode } from './invite'
import { balances, weekGrid } from './movement'
import { seats } from './seat'

/** Keeps only the ids that are in the account's own catalogue. */
function ownIds(call: Call, field: 'pointsId' | 'goodsId', catalogue: 'points' | 'pointsGoods') {
  if (!(field in call.input)) return {}
  const own = new Set(
    call.house
      .kind(catalogue)
      .rows(call)
      .map(({ id }) => id),
  )
  const sent = idsIn(pointsEvents.fields[field].read(call.input[field]) as string)
  return { [field]: sent.filter((id) => own.has(id)).join() }
}

export default ownedKind(pointsEvents, {
  lookups: ['code'],
  removed: (id, { store }) => store.run(sql`DELETE FROM "pointsSeat" WHERE "eventsId" = ${id}`),
  view: (rows, { store, user }): Activity[] =>
    rows.map((row) => ({
      ...row,
      ...store.one<{ personNum: number }>(
        sql`SELECT count(*) AS "personNum" FROM "pointsPerson" WHERE "userId" = ${user} AND "eventsId" = ${row.id}`,
      )!,
    })),
  handlers: {
    appUpdate(call, kind) {
      const { code: _, ...sent } = call.input
      const values = { ...sent, ...ownIds(call, 'pointsId', 'points'), ...ownIds(call, 'goodsId', 'pointsGoods') }
      return kind.save(call, readId(sent.id) ? values : { ...values, code: drawCode(call) })
    },
    appById: (call, kind) => kind.own(call, call.id),
    appJoinList: (call) => joinedBy(call).reverse(),
    appByCode: findByCode,

    // The chosen activity stays, even if its owner has removed the account's person. The home screen is then empty. If nothing
    // was chosen, an activity with people comes first, and among these one of the account's own.
    appByCheck({ store, user }) {
      type Home = Pick<Activity, 'id' | 'userId'>
      const activities = sql`SELECT "id", "userId" FROM "pointsEvents" AS activity`
      const home =
        store.one<Home>(sql`${activities} WHERE "id" IN (SELECT "eventsId" FROM "pointsSeat" WHERE "userId" = ${user} AND "isHome" = 1)`) ??
        store.one<Home>(sql`${activities}
          WHERE "userId" = ${user} OR "id" IN (SELECT "eventsId" FROM "pointsPerson" WHERE "shareUserId" = ${user})
          ORDER BY EXISTS (SELECT 1 FROM "pointsPerson" WHERE "userId" = activity."userId" AND "eventsId" = activity."id") DESC,
            "userId" = ${user} DESC, "id" LIMIT 1`)
      if (!home) throw new Refusal(NO_ACTIVITY)
      return home
    },
    appChecked(call) {
      const access = accessTo(call, call.input.eventsId)
      if (!access) throw new Refusal('无权限')
      call.store.run(sql`UPDATE "pointsSeat" SET "isHome" = 0 WHERE "userId" = ${call.user}`)
      seats.save(call, { eventsId: access.activity.id, isHome: 1 })
    },

    appPointsList: weekGrid,
    appPointsCount: balances,
  },
})
