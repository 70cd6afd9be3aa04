import { randomBytes } from 'node:crypto'
import { readdirSync, rmSync, statSync } from 'node:fs'
import { mkdir, rename, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { dayOf } from '../model/day'
import { Refusal } from '../model/refusal'
import { MAX_PIXELS } from '../model/upload'
import { TOKEN_DAYS } from './account/signIn'
import { SIGNED_OUT } from './call'
import type { House } from './house'
import { houseDay } from './houseDay'
import { namedPictures, namesIn, pictureName } from './pictureNames'
import { pictureSize, pictureSizeOf, startOf } from './pictureSize'
import { NO_SPACE, measureTexts, textsOf } from './quota'
import type { Settings } from './settings'
import { type Store, sql, within } from './store'

const ENDINGS: Record<string, string> = { jpg: 'jpg', png: 'png', gif: 'gif', webp: 'webp', bmp: 'bmp' }

/** Pictures are stored in this folder. Below the server's base address they have the same path. */
export const pictureFile = (settings: Settings, path: string) => join(settings.dataDir, path)
/** The folder with the small copies of a picture. */
export const copiesOf = (settings: Settings, path: string) => join(settings.dataDir, path.replace('upload', 'small'))

export const createUploadTable = (store: Store) =>
  store.table(
    'upload',
    {
      path: 'TEXT PRIMARY KEY',
      userId: 'INTEGER NOT NULL',
      size: 'INTEGER NOT NULL',
      // The day (see `houseDay.ts`) on which the last record that used it was changed or deleted. 0 if a record uses it.
      unnamedOn: 'INTEGER NOT NULL DEFAULT 0',
    },
    [['userId']],
  )

export const isOwnFile = (store: Pick<Store, 'one'>, user: number, path: string) =>
  !!store.one(sql`SELECT 1 FROM "upload" WHERE "path" = ${path} AND "userId" = ${user}`)

/** The owner of pictures whose files are about to be deleted. */
const NOBODY = -1

/** The account that has stored the picture. Undefined if there is no such picture. */
export const ownerOf = (store: Pick<Store, 'one'>, path: string) =>
  store.one<{ userId: number }>(sql`SELECT "userId" FROM "upload" WHERE "path" = ${path} AND "userId" <> ${NOBODY}`)?.userId

export const abandonFiles = (store: Store, user: number) =>
  store.run(sql`UPDATE "upload" SET "userId" = ${NOBODY} WHERE "userId" = ${user}`)

/** Deletes these files. If that fails or a crash interrupts it, the next start continues. */
export async function removeAbandonedFiles({ store, settings }: Pick<House, 'store' | 'settings'>) {
  for (const { path } of store.all<{ path: string }>(sql`SELECT "path" FROM "upload" WHERE "userId" = ${NOBODY}`))
    try {
      await rm(pictureFile(settings, path), { force: true })
      await rm(copiesOf(settings, path), { recursive: true, force: true })
      store.run(sql`DELETE FROM "upload" WHERE "path" = ${path}`)
    } catch (error) {
      console.error("A picture couldn't be deleted:", error)
    }
}

const DAY_MS = 24 * 60 * 60_000

/** What is known about unused pictures while the server is running. */
interface Cleaning {
  /**
   * When each picture was uploaded that no record has used yet. An open editor may still have it, so it counts as used for a day.
   */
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
 * Deletes pictures that no record has used for a while, because the record was deleted or never saved. Until then, a text that is
 * waiting on a phone, a draft or an undo may use them again. So they stay for as long as a phone may come back.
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
    // Unused pictures have a quota of their own, of the same size. Beyond that, those that have been unused for longest are deleted.
    store.run(sql`UPDATE "upload" SET "userId" = ${NOBODY} WHERE "path" IN (SELECT "path" FROM (
      SELECT "path", sum("size") OVER (PARTITION BY "userId" ORDER BY "unnamedOn" DESC, "rowid" DESC) AS "taken"
      FROM "upload" WHERE "unnamedOn" > 0 AND "userId" <> ${NOBODY}) WHERE "taken" > ${settings.uploadQuota})`)
  })
  await removeAbandonedFiles(house)
}

/**
 * A cleaning that is already running may have missed what was deleted since it started. So everybody who asks in the meantime
 * waits for the next one, which they share.
 */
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
  const clean = () => cleanUp(house).catch((error) => console.error('The search for unused pictures has failed:', error))
  setTimeout(clean, 60_000).unref()
  setInterval(clean, DAY_MS).unref()
}

/** The file name extension of a picture, by its content. The name and the type that the sender gives are ignored. */
export function endingOf(picture: Buffer | string): string {
  let size: ReturnType<typeof pictureSize> | undefined
  try {
    size = typeof picture === 'string' ? pictureSizeOf(picture) : pictureSize(picture)
  } catch {
    // The library doesn't know this type of picture.
  }
  const ending = ENDINGS[size?.type ?? '']
  if (!size || !ending) throw new Refusal('只能上传图片')
  if (size.width * size.height > MAX_PIXELS) throw new Refusal('图片尺寸过大，请裁剪或缩小后再上传')
  return ending
}

/**
 * The same for a video, by its container format. Some pictures use the first of these formats too, but with brands of their own.
 */
export function videoEndingOf(bytes: Buffer): string {
  const start = bytes.toString('latin1', 0, 64)
  if (/^ftyp(iso[m2-9]|mp4[12]|avc1|M4V )/.test(start.slice(4))) return 'mp4'
  if (start.startsWith('ftypqt  ', 4)) return 'mov'
  if (start.startsWith('\x1a\x45\xdf\xa3') && start.includes('webm')) return 'webm'
  throw new Refusal('不支持这种视频格式')
}

const temporaryFolder = ({ dataDir }: Settings) => join(dataDir, 'profile/unfinished')

/** Gives `work` the path of a temporary file or folder. It is deleted afterwards, unless `work` has moved it. */
export async function withTemporaryFile<T>(settings: Settings, work: (file: string) => Promise<T>): Promise<T> {
  const file = join(temporaryFolder(settings), randomBytes(16).toString('hex'))
  await mkdir(temporaryFolder(settings), { recursive: true })
  try {
    return await work(file)
  } finally {
    await rm(file, { recursive: true, force: true })
  }
}

/** Deletes the temporary files of an earlier server that was killed. Only call this once the server has its port. */
export function removeTemporaryFiles(settings: Settings) {
  for (const name of readdirSync(temporaryFolder(settings))) {
    const file = join(temporaryFolder(settings), name)
    if (statSync(file).mtimeMs < performance.timeOrigin) rmSync(file, { recursive: true, force: true })
  }
}

function contentOf(file: string, isVideo: boolean) {
  const { size } = statSync(file)
  if (!size) throw new Refusal('请选择图片')
  return { size, ending: isVideo ? videoEndingOf(startOf(file)) : endingOf(file) }
}

/**
 * Stores a picture or a video under a name that can't be guessed, because it can be fetched without a sign-in. This moves the
 * temporary file.
 */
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
  // The row is written before the file is moved. So if the server crashes in between, the file is known, and is deleted like any
  // unused one.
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
