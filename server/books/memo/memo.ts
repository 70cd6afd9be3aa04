import { momentOf, readMoment } from '../../../model/day'
import { type MemoDigest, memo } from '../../../model/books/memo'
import { lineText } from '../../../model/plainText'
import { type Call, isGiven, readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'
import { digests } from '../../common/digests'
import { idOfWriting } from '../../common/writing'

const NEWEST_FIRST = sql`"revision" DESC, "updateTime" DESC, "id" DESC`

/** Saves of one writing become one version, until it is this old. */
const VERSION_MS = 10 * 60_000
/** Older ones go: a list of every day's text over many years would be too long to read. Of a very long text few are kept. */
const VERSIONS = 100
const VERSIONS_BYTES = 20_000_000

function save(call: Call): number {
  const { input, house } = call
  const kind = house.kind('memo')
  const values: Record<string, unknown> = { ...input }
  delete values.plain
  if ('content' in values) values.plain = lineText(memo.fields.content.read(values.content) as string)
  values.id = idOfWriting(call, 'memo')

  const { writingId, ...changes } = values
  const id = kind.save(call, readId(values.id) ? changes : values)
  keepVersion(call, id, String(writingId ?? ''))
  return id
}

/** Texts of another writing are never replaced: two phones that write at once find both in the history. */
function keepVersion(call: Call, memoId: number, writingId: string) {
  const { store, moment, house } = call
  const versions = house.kind('memoVersion')
  const { title, content } = store.one<{ title: string; content: string }>(
    sql`SELECT "title", "content" FROM "memo" WHERE "id" = ${memoId}`,
  )!
  // The lengths first: long texts take long to compare.
  const isText = sql`"title" = ${title} AND octet_length("content") = octet_length(${content}) AND "content" = ${content}`
  const newest = store.one<{ id: number; isSame: number; isOpen: number }>(
    sql`SELECT "id", ${isText} AS "isSame",
          "writingId" = ${writingId} AND "createTime" > ${momentOf(new Date(+readMoment(moment) - VERSION_MS))} AS "isOpen"
        FROM "memoVersion" WHERE "userId" = ${call.user} AND "memoId" = ${memoId} ORDER BY "id" DESC LIMIT 1`,
  )
  if (newest?.isSame) return
  // An old text brought back stands beside the one that it replaces.
  const isRestored = store.one(sql`SELECT 1 FROM "memoVersion" WHERE "userId" = ${call.user} AND "memoId" = ${memoId} AND ${isText}`)
  if (newest?.isOpen && !isRestored) versions.change(call, newest.id, { title, content })
  else {
    versions.insert(call, { memoId, title, content, writingId })
    const counted = sql`SELECT "id", row_number() OVER "newest" AS "place", sum(octet_length("content")) OVER "newest" AS "size"
      FROM "memoVersion" WHERE "userId" = ${call.user} AND "memoId" = ${memoId} WINDOW "newest" AS (ORDER BY "id" DESC)`
    store.run(sql`DELETE FROM "memoVersion" WHERE "id" IN
      (SELECT "id" FROM (${counted}) WHERE "place" > ${VERSIONS} OR "size" > ${VERSIONS_BYTES} LIMIT 10)`)
  }
}

export default ownedKind(memo, {
  order: NEWEST_FIRST,
  indexes: [['revision', 'updateTime'], ['writingId']],
  children: { memoVersion: 'memoId' },
  ends: {
    appUpdate: save,
    appList: (call, kind) =>
      isGiven(call.input.digest)
        ? digests<MemoDigest>(call, { kind: 'memo', tie: ['id', 'typeId'], shown: ['title', 'plain'], order: NEWEST_FIRST })
        : kind.list(call),
    appHistory(call, kind) {
      const { id } = kind.own(call, call.id)
      return call.house.kind('memoVersion').list(call, sql`"memoId" = ${id}`)
    },
  },
})
