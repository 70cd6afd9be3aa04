import { type Reading, readId } from '../call'
import { BOUND, bounded, cut, sizeOf } from '../longList'
import { type Sql, join, name, sql } from '../store'

/**
 * Lists of long texts only return what they show and search. With `since`, only the changed rows are complete. The others just
 * have the fields in `tie`, which connect them to the list.
 *
 * With `limit`, only the first rows are returned, and then one list with two numbers for each of the others: the steps from the row
 * before to its id and to its `group`. They compress so well that the first texts don't have to wait for them.
 */
export async function* digests(
  { store, user, input, now }: Reading,
  {
    kind,
    tie,
    group,
    shown,
    where = sql`1`,
    order,
  }: { kind: string; tie: readonly string[]; group: Sql; shown: readonly string[]; where?: Sql; order: Sql },
) {
  // If a phone asked while the server's clock was ahead, it has missed what was saved since.
  const since = Number(input.since) > +now ? 0 : Number(input.since) || 0
  const size = sql`CASE WHEN "revision" >= ${since} THEN ${sizeOf(shown.map(name))} ELSE 0 END AS "size"`
  const heads = bounded(
    store.all<{ id: number; revision: number; size: number; group: number }>(
      sql`SELECT "id", "revision", ${size}, ${group} AS "group" FROM ${name(kind)} WHERE "userId" = ${user} AND ${where} ORDER BY ${order} LIMIT ${BOUND}`,
    ),
  )
  const others = heads.splice(readId(input.limit) || BOUND)
  // A row that changes while the list is being sent is returned again next time. So is one with a revision in the future, from a
  // time when the clock was ahead.
  const begun = new Map(heads.map(({ id, revision }) => [id, Math.min(revision, +now)]))
  const fieldsOf = (names: readonly string[]) => names.flatMap((field) => [sql`${field}`, name(field)])
  const tied = fieldsOf(tie)
  const whole = [...tied, ...fieldsOf(['createTime', 'updateTime', ...shown]), sql`'revision', "begun"`]
  for await (const ids of cut(heads)) {
    const rows = JSON.stringify(ids.map((id) => [id, begun.get(id)]))
    // The database writes the JSON, because creating strings for so many texts would take ten times as long. The subquery keeps the
    // order.
    const { json } = store.one<{ json: Buffer | null }>(
      sql`SELECT CAST(group_concat(CASE WHEN "begun" >= ${since} THEN json_object(${join(whole)}) ELSE json_object(${join(tied)}) END) AS BLOB) AS "json"
        FROM (SELECT "value" ->> 0 AS "listed", "value" ->> 1 AS "begun" FROM json_each(${rows})) CROSS JOIN ${name(kind)} ON "id" = "listed"`,
    )!
    if (json) yield json
  }
  if (others.length) yield [others.flatMap(({ id, group }, i) => [id - (others[i - 1]?.id ?? 0), group - (others[i - 1]?.group ?? 0)])]
}
