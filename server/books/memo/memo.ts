import { momentOf, readMoment } from '../../../model/day'
import { type MemoDigest, memo } from '../../../model/books/memo'
import { lineText } from '../../../model/plainText'
import { type Call, isGiven, readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'
import { idOfWriting } from '../../common/writing'

const NEWEST_FIRST = sql`"revision" DESC, "updateTime" DESC, "id" DESC`

/** Saves of one writing become one version, until it is this old. */
const VERSION_MS = 10 * 60_000
/** Older ones go: a list of every day's text over many years would be too long to read. */
const VERSIONS = 100

function save(call: Call): number {
  const { store, user, input, house } = call
  const kind = house.kind('memo')
  const values: Record<string, unknown> = { ...input }
  delete values.plain
  if ('content' in values) values.plain = lineText(memo.fields.content.read(values.content) as string)
  // A category deleted elsewhere must not keep the text from being saved.
  const typeId = readId(values.typeId)
  if (typeId && !store.one(sql`SELECT 1 FROM "memoType" WHERE "id" = ${typeId} AND "userId" = ${user}`)) values.typeId = 0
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
  const newest = store.one<{ id: number; isSame: number; isOpen: number }>(
    sql`SELECT "id", "title" = ${title} AND "content" = ${content} AS "isSame",
          "writingId" = ${writingId} AND "createTime" > ${momentOf(new Date(+readMoment(moment) - VERSION_MS))} AS "isOpen"
        FROM "memoVersion" WHERE "userId" = ${call.user} AND "memoId" = ${memoId} ORDER BY "id" DESC LIMIT 1`,
  )
  if (newest?.isSame) return
  // An old text brought back stands beside the one that it replaces.
  const isRestored = store.one(
    sql`SELECT 1 FROM "memoVersion" WHERE "userId" = ${call.user} AND "memoId" = ${memoId} AND "title" = ${title} AND "content" = ${content}`,
  )
  if (newest?.isOpen && !isRestored) versions.change(call, newest.id, { title, content })
  else {
    versions.insert(call, { memoId, title, content, writingId })
    const own = sql`"userId" = ${call.user} AND "memoId" = ${memoId}`
    store.run(
      sql`DELETE FROM "memoVersion" WHERE ${own} AND "id" <= (SELECT "id" FROM "memoVersion" WHERE ${own} ORDER BY "id" DESC LIMIT 1 OFFSET ${VERSIONS})`,
    )
  }
}

/** Lists hold no more than they show and search; with `since` only what has changed comes whole. */
function digests({ store, user, input }: Call): MemoDigest[] {
  const since = Number(input.since) || 0
  return store
    .all<Required<MemoDigest>>(
      sql`SELECT "id", "typeId", "revision", "updateTime", "createTime", "title", CASE WHEN "revision" >= ${since} THEN "plain" END AS "plain"
          FROM "memo" WHERE "userId" = ${user} ORDER BY ${NEWEST_FIRST} LIMIT ${readId(input.limit) || -1}`,
    )
    .map((row) => (row.revision < since ? { id: row.id, typeId: row.typeId } : row))
}

export default ownedKind(memo, {
  order: NEWEST_FIRST,
  indexes: [['revision', 'updateTime'], ['writingId']],
  children: { memoVersion: 'memoId' },
  ends: {
    appUpdate: save,
    appList: (call, kind) => (isGiven(call.input.digest) ? digests(call) : kind.answer(call, kind.rows(call))),
    appHistory(call, kind) {
      const { id } = kind.own(call, call.id)
      return call.house.kind('memoVersion').rows(call, sql`"memoId" = ${id}`)
    },
  },
})
