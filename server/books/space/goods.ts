import { ARCHIVED, FILTER, type Goods, type GoodsPage, NEAR_DAYS, goods } from '../../../model/books/space'
import { addDays, daysBetween } from '../../../model/day'
import { clamp } from '../../../model/decimal'
import type { Kinds } from '../../../model/kinds'
import { Refusal } from '../../../model/refusal'
import { type Reading, readId } from '../../call'
import { type Kind, ownedKind } from '../../ownedKind'
import { type Sql, sql, within, wordsIn } from '../../store'

type Kept = Kinds['goods']

/** Lists leave out the names of deleted spaces and tags. The details of a single one have them. */
async function shown(rows: Kept[], call: Reading, isList = false): Promise<Goods[]> {
  const types = call.house.kind('type')
  const names = isList ? new Map((await types.rows(call)).map(({ id, name }) => [id, name])) : types.rowNames(call)
  return rows.map((row) => ({
    ...row,
    days: row.expireTime ? daysBetween(call.today, row.expireTime) : null,
    typeName: names.get(row.type) ?? '',
    spaceName: names.get(row.spaceId) ?? '',
  }))
}

/** Lists and numbers use the same condition, so they always agree. */
function inState(filter: number, today: string): Sql {
  const conditions: Record<number, Sql> = {
    [FILTER.used]: sql`"num" <= 0`,
    [FILTER.expired]: sql`"num" > 0 AND "expireTime" <> '' AND "expireTime" < ${today}`,
    [FILTER.near]: sql`"num" > 0 AND "expireTime" >= ${today} AND "expireTime" < ${addDays(today, NEAR_DAYS)}`,
    [FILTER.good]: sql`"num" > 0 AND ("expireTime" = '' OR "expireTime" >= ${today})`,
  }
  return conditions[filter] ?? sql`1`
}

const listed = (call: Reading, kind: Kind<Kept>) => sql`"status" = 0 AND ${kind.filtered(call)}`

// Each order ends with the id, so that pages don't overlap.
const ORDERS: Record<number, Sql> = { 2: sql`"expireTime" = '', "expireTime", "id" DESC`, 3: sql`"num" DESC, "id" DESC` }
const BY_NAME = 4
const bySound = new Intl.Collator('zh', { numeric: true })
const MOST_ROWS = 9999

async function pageRows(call: Reading, kind: Kind<Kept>): Promise<Kept[]> {
  const order = readId(call.input.orderType)
  const size = Math.min(Math.max(readId(call.input.pageSize), 0) || 10, MOST_ROWS)
  const from = (clamp(readId(call.input.pageNum), 1, 1e6) - 1) * size
  if (order !== BY_NAME) return kind.rows(call, listed(call, kind), ORDERS[order], sql`LIMIT ${size} OFFSET ${from}`)

  // The database would sort Chinese names by their character codes.
  const compare = (a: Pick<Kept, 'id' | 'name'>, b: typeof a) => bySound.compare(a.name, b.name) || b.id - a.id
  const all = call.store.all<Pick<Kept, 'id' | 'name'>>(
    sql`SELECT "id", "name" FROM "goods" WHERE "userId" = ${call.user} AND ${listed(call, kind)}`,
  )
  const ids = all
    .toSorted(compare)
    .slice(from, from + size)
    .map(({ id }) => id)
  return (await kind.rows(call, within(sql`"id"`, ids))).toSorted(compare)
}

function counts(call: Reading, kind: Kind<Kept>) {
  const count = (filter: number) => sql`COUNT(*) FILTER (WHERE ${inState(filter, call.today)})`
  return call.store.one<GoodsPage['counts']>(
    sql`SELECT ${count(FILTER.near)} AS "near", ${count(FILTER.expired)} AS "expired", ${count(FILTER.used)} AS "used"
      FROM "goods" WHERE "userId" = ${call.user} AND ${listed({ ...call, input: { ...call.input, status: '' } }, kind)}`,
  )!
}

export default ownedKind(goods, {
  filters: {
    status: (filter, { today }) => inState(readId(filter), today),
    name: wordsIn('name'),
    spaceId: (id) => (readId(id) ? sql`"spaceId" = ${readId(id)}` : sql`1`),
  },
  view: (rows, call) => shown(rows, call),
  check({ produceTime, expireTime }) {
    if (expireTime && expireTime < produceTime) throw new Refusal('到期日期不能早于生产日期')
  },
  handlers: {
    appList: async (call, kind) => shown(await kind.rows(call, listed(call, kind)), call, true),
    appPage: async (call, kind) => ({ rows: await shown(await pageRows(call, kind), call, true), counts: counts(call, kind) }),
    appArchiveList: async (call, kind) => shown(await kind.rows(call, sql`"status" = ${ARCHIVED}`), call, true),
    appChangeStatus: (call, kind) => kind.change(call, call.id, { status: call.input.status }),
    appUpdate(call, kind) {
      const { status: _, ...values } = call.input
      const before = call.id ? kind.own(call, call.id) : undefined
      const goodsId = kind.save(call, values)
      const num = kind.own(call, goodsId).num - (before?.num ?? 0)
      // The log must always add up to the stock.
      if (num) call.house.kind('goodsLog').insert(call, { goodsId, num, remark: call.id ? '编辑时调整' : '初始库存' })
      return goodsId
    },
  },
})
