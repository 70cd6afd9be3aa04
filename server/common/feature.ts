import { type FeatureRow, feature } from '../../model/feature'
import type { Call } from '../call'
import { sharedKind } from '../ownedKind'
import { sql } from '../store'
import userFeature from './userFeature'

const offered = (call: Call) =>
  call.house
    .kind('feature')
    .rows(call)
    .map(({ content: _, ...row }) => row)

/** The books in the order in which the user put them; those that he never sorted follow. */
function inUserOrder(call: Call): FeatureRow[] {
  const own = new Map(userFeature.rows(call).map((row) => [row.featureId, row]))
  const place = (row: FeatureRow) => own.get(row.id)?.place ?? 1000 + (row.place ?? 0)
  return offered(call)
    .map((row) => ({ ...row, userFeature: own.get(row.id) ?? null }))
    .sort((a, b) => place(a) - place(b))
}

export default sharedKind(feature, {
  order: sql`"place"`,
  ends: { appListNew: inUserOrder, listVisitor: offered, appList: offered },
})
