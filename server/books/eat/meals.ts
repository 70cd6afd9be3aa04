import { meals } from '../../../model/books/eat/meals'
import { groupByDay } from '../../../model/group'
import { isGiven } from '../../call'
import { recogniseFood } from '../../outside/foodRecognition'
import { ownedKind, pageOf } from '../../ownedKind'
import { during, inMonth, onDay, readPeriod } from '../../period'
import { sql, wordsIn } from '../../store'

const AS_EATEN = sql`"time", "id"`

export default ownedKind(meals, {
  order: sql`"time" DESC, "id" DESC`,
  indexes: [['time']],
  filters: {
    canteenName: wordsIn('canteenName'),
    time: onDay('time'),
    queryMonth: inMonth('time'),
  },
  handlers: {
    discern: recogniseFood,
    appList(call, kind) {
      const isPeriod = isGiven(call.input.time) || isGiven(call.input.queryMonth)
      return kind.list(call, kind.filtered(call), isPeriod ? AS_EATEN : undefined, pageOf(call))
    },
    async appCount(call, kind) {
      const found = kind.filtered(call)
      const { total } = call.store.one<{ total: number }>(
        sql`SELECT COUNT(*) AS "total" FROM "meals" WHERE "userId" = ${call.user} AND ${found}`,
      )!
      return { total, ofDay: await kind.rows(call, sql`${found} AND ${onDay('time')(call.input.day || call.today)}`) }
    },
    appListByWeek: async (call, kind) =>
      Object.fromEntries(groupByDay(await kind.rows(call, during('time', readPeriod(1, call.input.time || call.today)), AS_EATEN))),
    // A meal always belongs to a day.
    appUpdate(call, kind) {
      const { time, ...rest } = call.input
      return kind.save(call, isGiven(time) ? call.input : call.id ? rest : { ...rest, time: call.moment })
    },
  },
})
