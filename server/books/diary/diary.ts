import { existsSync, statSync } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { diary, firstPicture, withoutPictures } from '../../../model/books/diary'
import { dayText } from '../../../model/dayText'
import { sum } from '../../../model/decimal'
import { GONE, Refusal } from '../../../model/refusal'
import { type Call, type Reading, isGiven, readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { inMonth, onDay } from '../../period'
import { type Sql, sql, within } from '../../store'
import { pictureName } from '../../pictureNames'
import { isOwnFile, pictureFile, withTemporaryFile } from '../../uploads'
import { TOO_MUCH_TEXT, paragraph, richText, textRun, writeDocument } from './wordDocument'
import { forWord } from './wordPictures'
import { digests } from '../../common/digests'
import { takingTurns } from '../../turns'

function save(call: Call): number {
  const { picture: _, body: __, ...values } = call.input
  if ('content' in values) {
    const html = diary.fields.content.read(values.content) as string
    values.picture = firstPicture(html)
    values.body = withoutPictures(html)
  }
  // An entry always belongs to a day.
  if (!isGiven(values.time)) {
    delete values.time
    if (!call.id) values.time = call.moment
  }
  return call.house.kind('diary').save(call, values)
}

/** The entries of a day or a month. If neither is given, all entries. */
function asked({ input }: Reading): Sql {
  if (isGiven(input.time)) return onDay('time')(input.time)
  if (isGiven(input.queryMonth)) return inMonth('time')(input.queryMonth)
  return sql`1`
}

const BY_TIME = sql`"time" DESC, "id" DESC`

const MB = 1024 * 1024
const MOST_TEXT_BYTES = 20 * MB
const MOST_PICTURE_BYTES = 150 * MB
/** In milliseconds. The app only waits a minute for the file. So after this time, the other pictures stay as they are. */
const FOR_CONVERSIONS = 20_000
const PICTURE = /\/profile\/upload\/\d{4}\/\d\d\/\d\d\/[\da-f]{32}\.(jpg|png|gif|webp|bmp)/g

/** Puts the chosen entries into one document, in the order in which they were chosen. Deleted ones are left out. */
async function exportWord(call: Reading) {
  const { store, user, input, house, signal } = call
  const asked = String(input.ids ?? '')
    .split(',')
    .map(readId)
    .filter((id) => id > 0)
  const sizes = store.all<{ id: number; size: number }>(
    sql`SELECT "id", octet_length("content") AS "size" FROM "diary" WHERE "userId" = ${user} AND ${within(sql`"id"`, asked)}`,
  )
  if (!sizes.length) throw new Refusal(GONE)
  if (sum(sizes.map(({ size }) => size)) > MOST_TEXT_BYTES) throw new Refusal(TOO_MUCH_TEXT)
  const found = new Set(sizes.map(({ id }) => id))
  const ids = [...new Set(asked)].filter((id) => found.has(id))

  const turn = takingTurns()
  let size = 0
  /**
   * The files of the pictures, by their names. Only pictures that the user has uploaded here are used. No other address is ever
   * fetched.
   */
  const files = new Map<string, string>()
  async function findPictures(content: string, copies: string, end: number) {
    for (const [path] of content.matchAll(PICTURE)) {
      await turn()
      const name = pictureName(path)
      const original = pictureFile(house.settings, path)
      if (files.has(name) || !isOwnFile(store, user, path) || !existsSync(original)) continue
      signal.throwIfAborted()
      const file = performance.now() < end ? await forWord(original, join(copies, name)) : original
      size += statSync(file).size
      if (size > MOST_PICTURE_BYTES) throw new Refusal('图片太多，请分几次导出')
      files.set(name, file)
    }
  }
  async function* entries(copies: string) {
    await mkdir(copies)
    const end = performance.now() + FOR_CONVERSIONS
    for (const id of ids) {
      await turn()
      const entry = store.one<{ time: string; address: string; content: string }>(
        sql`SELECT "time", "address", "content" FROM "diary" WHERE "id" = ${id} AND "userId" = ${user}`,
      )
      if (!entry) continue
      const { time, address, content } = entry
      await findPictures(content, copies, end)
      const heading = `${dayText(time, { year: true, week: true })} ${time.slice(11, 16)}`
      yield [
        paragraph([textRun(heading, { color: '2e3832' })], { heading: 'Heading1', spacing: { before: 480, after: 120 }, keepNext: true }),
        ...(address ? [paragraph([textRun(address, { color: '888888', size: 18 })])] : []),
        ...richText(content, (address) => files.get(pictureName(address))),
      ]
    }
  }
  return withTemporaryFile(house.settings, (copies) => writeDocument(call, '日记', entries(copies)))
}

export default ownedKind(diary, {
  order: BY_TIME,
  indexes: [['time']],
  shared: true,
  handlers: {
    exportWord,
    appUpdate: save,
    appList(call, kind) {
      if (isGiven(call.input.digest))
        return digests(call, {
          kind: 'diary',
          tie: ['id'],
          // The day, such as 20260314.
          group: sql`CAST(strftime('%Y%m%d', "time") AS INTEGER)`,
          shown: ['time', 'picture', 'body'],
          where: sql`"isTemplate" = 0`,
          order: BY_TIME,
        })
      const isTemplate = Number(call.input.isTemplate) === 1 ? 1 : 0
      return kind.list(call, sql`"isTemplate" = ${isTemplate} AND ${isTemplate ? sql`1` : asked(call)}`)
    },
  },
})
