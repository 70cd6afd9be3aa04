import { menstrual } from '../../../model/books/auntie'
import { Refusal } from '../../../model/refusal'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

export default ownedKind(menstrual, {
  unique: [],
  check({ lastDay }, call) {
    if (lastDay > call.today) throw new Refusal('上次经期不能晚于今天')
  },
  handlers: {
    /**
     * The settings are deleted too. Otherwise their `lastDay` would still lead to forecasts, and only the first setup asks for
     * it.
     */
    appReset(call, kind) {
      call.house.kind('menstrualRecords').removeAll(call, sql`1`)
      kind.removeAll(call, sql`1`)
    },
  },
})
