import { icon } from '../../model/system'
import { isGiven } from '../call'
import { ownedKind } from '../ownedKind'
import { sql, within } from '../store'

/** An account can only add backgrounds for its memorial days. */
const OWN_TYPE = 4

export default ownedKind(icon, {
  shared: true,
  firstId: 100_000,
  order: sql`"userId", "id"`,
  filters: {
    types: (types) => within(sql`"type"`, types.split(',').filter(isGiven).map(Number)),
  },
  handlers: { appUpdate: (call, kind) => kind.save(call, { ...call.input, type: OWN_TYPE }) },
})
