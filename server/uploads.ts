import { randomBytes } from 'node:crypto'
import { readdirSync, rmSync, statSync } from 'node:fs'
import { mkdir, rename, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { dayOf } from '../model/day'
import { Refusal } from '../model/refusal'
import { TOKEN_DAYS } from './account/signIn'
import { SIGNED_OUT } from './call'
import type { House } from './house'
import { houseDay } from './houseDay'
import { namedPictures, namesIn, pictureName } from './pictureNames'
import { pictureSize, pictureSizeOf, startOf } from './pictureSize'
import { NO_SPACE, measureTexts, textsOf } from './quota'
import type { Settings } from './settings'
import { type Store, sql, within } from './store'

const MAX_PIXELS = 50_000_000
const ENDINGS: Record<string, string> = { jpg: 'jpg', png: 'png', gif: 'gif', webp: 'webp', bmp: 'bmp' }

/** Pictures live under this folder, and under the same path below the server's base address. */
export const pictureFile = (settings: Settings, path: string) => join(settings.dataDir, path)

export const createUploadTable = (store: Store) =>
  store.table(
    'upload',
    {
      path: 'TEXT PRIMARY KEY',
      userId: 'INTEGER NOT NULL',
      size: 'INTEGER NOT NULL',
      // The house's day on which no record named it any more; 0 while one does.
      unnamedOn: 'INTEGER NOT NULL DEFAULT 0',
    },
    [['userId']],
  )

export const isOwnFile = (store: Pick<Store, 'one'>, user: number, path: string) =>
  !!store.one(sql`SELECT 1 FROM "upload" WHERE "path" = ${path} AND "userId" = ${user}`)

/** Owner of pictures whose account is gone: their files are about to be removed. */
const NOBODY = -1
export const abandonFiles = (store: Store, user: number) =>
  store.run(sql`UPDATE "upload" SET "userId" = ${NOBODY} WHERE "userId" = ${user}`)

/** Removes them; what fails, or was cut short by a crash, is done at the next start. */
export async function removeAbandonedFiles({ store, settings }: Pick<House, 'store' | 'settings'>) {
  for (const { path } of store.all<{ path: string }>(sql`SELECT "path" FROM "upload" WHERE "userId" = ${NOBODY}`))
    try {
      await rm(pictureFile(settings, path), { force: true })
      store.run(sql`DELETE FROM "upload" WHERE "path" = ${path}`)
    } catch (error) {
      console.error('A picture could not be removed:', error)
    }
}

const DAY_MS = 24 * 60 * 60_000

/** What a house remembers of its unnamed pictures while it runs. */
interface Cleaning {
  /** When those came that no record has named yet. For a day an open editor may hold them: they count as used. */
  fresh: Map<string, number>
  underWay: Promise<void>
  next?: Promise<void>
}
const cleanings = new WeakMap<Store, Cleaning>()
function cleaningOf(store: Store): Cleaning {
  let cleaning = cleanings.get(store)
  if (!cleaning) {
    const fresh = new Map<string, number>()
    cleanings.set(store, (cleaning = { fresh, underWay: Promise.resolve() }))
    store.watch((values) => {
      if (fresh.size) for (const name of namesIn(values)) fresh.delete(name)
    })
  }
  return cleaning
}

/**
 * Pictures that no record names go after a while: their record was deleted, or never saved. Until then a text that waits
 * on a phone, a draft or an undo may name them again, so they stay for as long as a phone may come back.
 */
export async function removeUnnamedPictures(house: House) {
  const { store, clock, settings } = house
  const names = await namedPictures(house)
  const today = houseDay(store, clock())
  const uploads = store.all<{ path: string; unnamedOn: number }>(sql`SELECT "path", "unnamedOn" FROM "upload" WHERE "userId" <> ${NOBODY}`)
  const { fresh } = cleaningOf(store)
  for (const [name, at] of fresh) if (Math.abs(+clock() - at) > DAY_MS) fresh.delete(name)
  const isNamed = ({ path }: { path: string }) => names.has(pictureName(path)) || fresh.has(pictureName(path))
  const changed = uploads.filter((upload) => isNamed(upload) === !!upload.unnamedOn)
  const paths = (named: boolean) => changed.filter((upload) => isNamed(upload) === named).map(({ path }) => path)
  store.transaction(() => {
    store.run(sql`UPDATE "upload" SET "unnamedOn" = 0 WHERE ${within(sql`"path"`, paths(true))}`)
    store.run(sql`UPDATE "upload" SET "unnamedOn" = ${today} WHERE ${within(sql`"path"`, paths(false))}`)
    store.run(sql`UPDATE "upload" SET "userId" = ${NOBODY} WHERE "unnamedOn" > 0 AND "unnamedOn" < ${today - TOKEN_DAYS}`)
    // They take as much space again as those in use, and no more: the longest unnamed give way.
    store.run(sql`UPDATE "upload" SET "userId" = ${NOBODY} WHERE "path" IN (SELECT "path" FROM (
      SELECT "path", sum("size") OVER (PARTITION BY "userId" ORDER BY "unnamedOn" DESC, "rowid" DESC) AS "taken"
      FROM "upload" WHERE "unnamedOn" > 0 AND "userId" <> ${NOBODY}) WHERE "taken" > ${settings.uploadQuota})`)
  })
  await removeAbandonedFiles(house)
}

/** The cleaning that is under way may have passed what was deleted since: all who ask meanwhile share the next. */
function cleanUp(house: House): Promise<void> {
  const cleaning = cleaningOf(house.store)
  return (cleaning.next ??= cleaning.underWay
    .catch(() => {})
    .then(() => {
      cleaning.next = undefined
      return (cleaning.underWay = removeUnnamedPictures(house))
    }))
}

export function removeUnnamedPicturesDaily(house: House) {
  const clean = () => cleanUp(house).catch((error) => console.error('Unused pictures could not be looked for:', error))
  setTimeout(clean, 60_000).unref()
  setInterval(clean, DAY_MS).unref()
}

/** What the bytes of a picture, or of its file, say that it is; its name and announced type say nothing. */
export function endingOf(picture: Buffer | string): string {
  let size: ReturnType<typeof pictureSize> | undefined
  try {
    size = typeof picture === 'string' ? pictureSizeOf(picture) : pictureSize(picture)
  } catch {
    // Not a picture that the reader knows.
  }
  const ending = ENDINGS[size?.type ?? '']
  if (!size || !ending) throw new Refusal('只能上传图片')
  if (size.width * size.height > MAX_PIXELS) throw new Refusal('图片尺寸过大，请裁剪或缩小后再上传')
  return ending
}

/** The same for a video, by its container. Still pictures come in the first of them too, under brands of their own. */
export function videoEndingOf(bytes: Buffer): string {
  const start = bytes.toString('latin1', 0, 64)
  if (/^ftyp(iso[m2-9]|mp4[12]|avc1|M4V )/.test(start.slice(4))) return 'mp4'
  if (start.startsWith('ftypqt  ', 4)) return 'mov'
  if (start.startsWith('\x1a\x45\xdf\xa3') && start.includes('webm')) return 'webm'
  throw new Refusal('不支持这种视频格式')
}

const temporaryFolder = ({ dataDir }: Settings) => join(dataDir, 'profile/unfinished')

/** A file for what is still on its way, and gone after the work unless that has moved it. */
export async function withTemporaryFile<T>(settings: Settings, work: (file: string) => Promise<T>): Promise<T> {
  const file = join(temporaryFolder(settings), randomBytes(16).toString('hex'))
  await mkdir(temporaryFolder(settings), { recursive: true })
  try {
    return await work(file)
  } finally {
    await rm(file, { force: true })
  }
}

/** For a server that has its port: removes what an earlier one, which was killed, has left. */
export function removeTemporaryFiles(settings: Settings) {
  for (const name of readdirSync(temporaryFolder(settings))) {
    const file = join(temporaryFolder(settings), name)
    if (statSync(file).mtimeMs < performance.timeOrigin) rmSync(file, { force: true })
  }
}

function contentOf(file: string, isVideo: boolean) {
  const { size } = statSync(file)
  if (!size) throw new Refusal('请选择图片')
  return { size, ending: isVideo ? videoEndingOf(startOf(file)) : endingOf(file) }
}

/** Keeps a picture or a video under a name that can't be guessed: it is later fetched without a sign-in. Takes the file away. */
export async function keepPicture(house: House, user: number, temporary: string, isVideo = false): Promise<string> {
  const { store, settings, clock } = house
  const { size, ending } = contentOf(temporary, isVideo)
  function fitsQuota() {
    if (!store.one(sql`SELECT 1 FROM "signIn" WHERE "userId" = ${user}`)) throw SIGNED_OUT
    const { used } = store.one<{ used: number }>(
      sql`SELECT total("size") AS "used" FROM "upload" WHERE "userId" = ${user} AND "unnamedOn" = 0`,
    )!
    return used + textsOf(house, user) + size <= settings.uploadQuota
  }
  if (!fitsQuota()) {
    // The user may have deleted records since the last cleaning.
    await cleanUp(house)
    await measureTexts(house, user)
    if (!fitsQuota()) throw NO_SPACE
  }
  const path = `/profile/upload/${dayOf(clock()).replaceAll('-', '/')}/${randomBytes(16).toString('hex')}.${ending}`
  const file = pictureFile(settings, path)
  // Before the file: one that a crash leaves behind is known, and goes like any that no record names.
  store.run(sql`INSERT INTO "upload" ("path", "userId", "size") VALUES (${path}, ${user}, ${size})`)
  cleaningOf(store).fresh.set(pictureName(path), +clock())
  try {
    await mkdir(dirname(file), { recursive: true })
    await rename(temporary, file)
    // The account may have been deleted in the meantime.
    if (!isOwnFile(store, user, path)) throw SIGNED_OUT
    return path
  } catch (error) {
    await rm(file, { force: true })
    store.writeIfRoom(sql`DELETE FROM "upload" WHERE "path" = ${path}`)
    throw error
  }
}
