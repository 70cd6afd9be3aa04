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
    /** Returns the steps of a target, newest first. */
    async appList(call, kind) {
      const { id } = target.own(call, readId(call.input.viewItemId))
      return withResults(await kind.rows(call, sql`"viewItemId" = ${id}`)).reverse()
    },
    /**
     * Always adds a step, even if there is an `id`, because turning a step up into a step down would subtract it twice. By
     * default, a step up has the target's usual size, and a step down takes back everything from its day.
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
      // Another device may have been faster. A step with a note is always saved.
      if (isUp ? input.isTick && gain && !input.remark : !gain) return steps.at(-1)?.id ?? 0
      return kind.insert(call, { ...values, step: isUp ? step : gain })
    },
    /**
     * A step that is moved to another day counts for that day. If a step was made for an earlier day, changing only its time
     * doesn't change the day.
     */
    appUpdateRemark(call, kind) {
      const stored = kind.own(call, call.id)
      const { remark = stored.remark, createTime, revision } = call.input
      if (!isGiven(createTime)) return kind.change(call, stored.id, { remark, revision })
      const day = String(createTime).slice(0, 10)
      return kind.change(call, stored.id, { remark, revision, createTime, ...(!stored.createTime.startsWith(day) && { time: day }) })
    },
  },
})
