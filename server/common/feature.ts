import { type FeatureRow, feature } from '../../model/feature'
import type { Reading } from '../call'
import { sharedKind } from '../ownedKind'
import { sql } from '../store'
import userFeature from './userFeature'

const offered = async (call: Reading) => (await call.house.kind('feature').rows(call)).map(({ content: _, ...row }) => row)

/** The books in the order that the user has chosen. The ones that were never sorted come last. */
async function inUserOrder(call: Reading): Promise<FeatureRow[]> {
  const own = new Map((await userFeature.rows(call)).map((row) => [row.featureId, row]))
  const place = (row: FeatureRow) => own.get(row.id)?.place ?? 1000 + (row.place ?? 0)
  return (await offered(call)).map((row) => ({ ...row, userFeature: own.get(row.id) ?? null })).sort((a, b) => place(a) - place(b))
}

export default sharedKind(feature, {
  order: sql`"place"`,
  handlers: { appListNew: inUserOrder, listVisitor: offered, appList: offered },
})
