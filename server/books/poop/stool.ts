import { stool } from '../../../model/books/poop'
import type { Answers } from '../../../model/kinds'
import { ownedKind } from '../../ownedKind'
import { inMonth, onDay } from '../../period'
import { sql } from '../../store'

export default ownedKind(stool, {
  order: sql`"time" DESC, "id" DESC`,
  indexes: [['time']],
  filters: { time: onDay('time'), queryMonth: inMonth('time') },
  handlers: {
    appCount: ({ store, user, input, today }) =>
      store.one<Answers['countStool']>(sql`SELECT COUNT(*) AS "total", TOTAL("duration") AS "seconds",
        COUNT(*) FILTER (WHERE ${inMonth('time')(input.month || today)}) AS "ofMonth" FROM "stool" WHERE "userId" = ${user}`)!,
  },
})
