import { gainOf, targetLog, withResults } from '../../../model/books/target'
import { isGiven, readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'
import target from './target'

export default ownedKind(targetLog, {
  order: sql`"createTime", "id"`,
  indexes: [['viewItemId', 'createTime'], ['time']],
  alwaysNew: true,
  handlers: {
    /** One target's steps, newest first. */
    async appList(call, kind) {
      const { id } = target.own(call, readId(call.input.viewItemId))
      return withResults(await kind.rows(call, sql`"viewItemId" = ${id}`)).reverse()
    },
    /**
     * Always one more step, also with an `id`: turning a step up into a step down would take it off twice. Without an
     * amount a step up is the target's usual one, and a step down takes back what its day has brought.
     */
    appUpdate(call, kind) {
      const { input } = call
      const { id, step } = target.own(call, readId(input.viewItemId))
      const createTime = String(input.createTime || call.moment)
      const values = { ...input, createTime, time: input.time || createTime.slice(0, 10) }
      if (isGiven(input.step)) return kind.insert(call, values)
      const steps = kind.rows(call, sql`"viewItemId" = ${id} AND "time" = ${String(values.time)}`)
      const gain = gainOf(steps)
      const isUp = !!targetLog.fields.status.read(input.status)
      // Another device may have been quicker. A note is worth a step of its own.
      if (isUp ? input.isTick && gain && !input.remark : !gain) return steps.at(-1)?.id ?? 0
      return kind.insert(call, { ...values, step: isUp ? step : gain })
    },
    /** A step that is moved to another day counts for that. One that was made up for an earlier day keeps that day otherwise. */
    appUpdateRemark(call, kind) {
      const stored = kind.own(call, call.id)
      const { remark = stored.remark, createTime, revision } = call.input
      if (!isGiven(createTime)) return kind.change(call, stored.id, { remark, revision })
      const day = String(createTime).slice(0, 10)
      return kind.change(call, stored.id, { remark, revision, createTime, ...(!stored.createTime.startsWith(day) && { time: day }) })
    },
  },
})
