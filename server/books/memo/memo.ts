import { momentOf, readMoment } from '../../../model/day'
import { memo, memoVersion } from '../../../model/books/memo'
import { lineText } from '../../../model/plainText'
import { type Call, isGiven } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'
import { digests } from '../../common/digests'

const NEWEST_FIRST = sql`"revision" DESC, "updateTime" DESC, "id" DESC`

/** Everything that one editor saves becomes a single version, until the version is this old. */
const VERSION_MS = 10 * 60_000
/**
 * Older versions are deleted, because a list of many years of texts would be too long to read. Very long texts have fewer
 * versions.
 */
const VERSIONS = 100
const VERSIONS_BYTES = 20_000_000

function save(call: Call): number {
  const values = { ...call.input }
  delete values.plain
  if ('content' in values) values.plain = lineText(memo.fields.content.read(values.content) as string)
  const id = call.house.kind('memo').save(call, values)
  keepVersion(call, id, memoVersion.fields.requestId.read(values.requestId) as string)
  return id
}

/**
 * A text from another editor is never replaced. So if two people write one after the other, both texts are in the history. The
 * database compares and copies the texts itself, because they may be as long as a book.
 */
function keepVersion({ store, user, moment }: Call, memoId: number, requestId: string) {
  const versions = sql`"memoVersion" AS "version" JOIN "memo" ON "memo"."id" = "memoId" WHERE "version"."userId" = ${user} AND "memoId" = ${memoId}`
  // The lengths come first, because comparing long texts is slow.
  const isText = sql`"version"."title" = "memo"."title" AND octet_length("version"."content") = octet_length("memo"."content")
    AND "version"."content" = "memo"."content"`
  const newest = store.one<{ id: number; isSame: number; isOpen: number }>(
    sql`SELECT "version"."id", ${isText} AS "isSame", "version"."requestId" = ${requestId}
          AND "version"."createTime" > ${momentOf(new Date(+readMoment(moment) - VERSION_MS))} AS "isOpen"
        FROM ${versions} ORDER BY "version"."id" DESC LIMIT 1`,
  )
  if (newest?.isSame) return
  const text = sql`SELECT "title", "content", ${moment} FROM "memo" WHERE "id" = ${memoId}`
  // If the user restores an old text, it is added as a new version.
  if (newest?.isOpen && !store.one(sql`SELECT 1 FROM ${versions} AND ${isText}`)) {
    store.run(sql`UPDATE "memoVersion" SET ("title", "content", "updateTime") = (${text}) WHERE "id" = ${newest.id}`)
    return
  }
  store.run(sql`INSERT INTO "memoVersion" ("title", "content", "updateTime", "createTime", "userId", "memoId", "requestId")
    SELECT *, ${moment}, ${user}, ${memoId}, ${requestId} FROM (${text})`)
  const counted = sql`SELECT "id", row_number() OVER "newest" AS "place", sum(octet_length("content")) OVER "newest" AS "size"
    FROM "memoVersion" WHERE "userId" = ${user} AND "memoId" = ${memoId} WINDOW "newest" AS (ORDER BY "id" DESC)`
  store.run(sql`DELETE FROM "memoVersion" WHERE "id" IN
    (SELECT "id" FROM (${counted}) WHERE "place" > ${VERSIONS} OR "size" > ${VERSIONS_BYTES} LIMIT 10)`)
}

export default ownedKind(memo, {
  order: NEWEST_FIRST,
  indexes: [['revision', 'updateTime']],
  handlers: {
    appUpdate: save,
    appList: (call, kind) =>
      isGiven(call.input.digest)
        ? digests(call, { kind: 'memo', tie: ['id', 'typeId'], group: sql`"typeId"`, shown: ['title', 'plain'], order: NEWEST_FIRST })
        : kind.list(call),
    appHistory(call, kind) {
      const { id } = kind.own(call, call.id)
      return call.house.kind('memoVersion').list(call, sql`"memoId" = ${id}`)
    },
  },
})
