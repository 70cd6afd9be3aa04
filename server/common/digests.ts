import { type Reading, readId } from '../call'
import { BOUND, bounded, cut, sizeOf } from '../longList'
import { type Sql, join, name, sql } from '../store'

/**
 * Lists of long texts hold no more than they show and search. With `since` only what has changed comes whole: of
 * the others the fields that `tie` them to the list.
 */
export async function* digests(
  { store, user, input, now }: Reading,
  { kind, tie, shown, where = sql`1`, order }: { kind: string; tie: readonly string[]; shown: readonly string[]; where?: Sql; order: Sql },
) {
  // A phone that asked while this server's clock was ahead knows nothing of what was saved since.
  const since = Number(input.since) > +now ? 0 : Number(input.since) || 0
  const limit = Math.min(readId(input.limit) || BOUND, BOUND)
  const size = sql`CASE WHEN "revision" >= ${since} THEN ${sizeOf(shown.map(name))} ELSE 0 END AS "size"`
  const heads = bounded(
    store.all<{ id: number; revision: number; size: number }>(
      sql`SELECT "id", "revision", ${size} FROM ${name(kind)} WHERE "userId" = ${user} AND ${where} ORDER BY ${order} LIMIT ${limit}`,
    ),
  )
  // As the list was begun: what was saved since comes again with the next one, and so does what an earlier clock has put into the future.
  const begun = new Map(heads.map(({ id, revision }) => [id, Math.min(revision, +now)]))
  const fieldsOf = (names: readonly string[]) => names.flatMap((field) => [sql`${field}`, name(field)])
  const tied = fieldsOf(tie)
  const whole = [...tied, ...fieldsOf(['createTime', 'updateTime', ...shown]), sql`'revision', "begun"`]
  for await (const ids of cut(heads)) {
    const rows = JSON.stringify(ids.map((id) => [id, begun.get(id)]))
    // The database writes the JSON: making strings of so many texts takes ten times as long. It keeps the order of what comes first.
    const { json } = store.one<{ json: Buffer | null }>(
      sql`SELECT CAST(group_concat(CASE WHEN "begun" >= ${since} THEN json_object(${join(whole)}) ELSE json_object(${join(tied)}) END) AS BLOB) AS "json"
        FROM (SELECT "value" ->> 0 AS "listed", "value" ->> 1 AS "begun" FROM json_each(${rows})) CROSS JOIN ${name(kind)} ON "id" = "listed"`,
    )!
    if (json) yield json
  }
}
