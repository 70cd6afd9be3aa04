import { type Reading, readId } from '../call'
import { forList, inPieces, sizeOf } from '../longList'
import { type Sql, join, name, sql, within } from '../store'

interface Digest {
  id: number
  revision?: number
}

/**
 * Lists of long texts hold no more than they show and search. With `since` only what has changed comes whole: of
 * the others the fields that `tie` them to the list.
 */
export function digests<D extends Digest>(
  { store, user, input, now }: Reading,
  { kind, tie, shown, where = sql`1`, order }: { kind: string; tie: readonly string[]; shown: readonly string[]; where?: Sql; order: Sql },
) {
  // A phone that asked while this server's clock was ahead knows nothing of what was saved since.
  const since = Number(input.since) > +now ? 0 : Number(input.since) || 0
  const heads = store.all<Required<Digest> & { size: number }>(
    sql`SELECT ${join(['revision', ...tie].map(name))}, CASE WHEN "revision" >= ${since} THEN ${sizeOf(shown.map(name))} ELSE 0 END AS "size"
      FROM ${name(kind)} WHERE "userId" = ${user} AND ${where} ORDER BY ${order} LIMIT ${readId(input.limit) || -1}`,
  )
  const known = new Map(heads.map(({ size: _, revision, ...tied }) => [tied.id, { revision, tied }]))
  const isNew = (id: number) => known.get(id)!.revision >= since
  const columns = join([...[...tie, 'createTime', 'updateTime'].map(name), ...shown.map((field) => forList(kind, field))])
  return inPieces(heads, (ids): D[] => {
    const isAsked = within(sql`"id"`, ids.filter(isNew))
    const rows = store.all<D>(sql`SELECT ${columns} FROM ${name(kind)} WHERE "userId" = ${user} AND ${isAsked}`)
    return [
      ...ids.filter((id) => !isNew(id)).map((id) => known.get(id)!.tied as D),
      // As the list was begun: what was saved since comes again with the next one, and so does what an earlier clock has put into the future.
      ...rows.map((row) => ({ ...row, revision: Math.min(known.get(row.id)!.revision, +now) })),
    ]
  })
}
