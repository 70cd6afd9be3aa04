import { randomBytes } from 'node:crypto'
import { mkdir, rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { dayOf } from '../model/day'
import { Refusal } from '../model/refusal'
import { type House, SIGNED_OUT } from './call'
import { houseDay } from './houseDay'
import { namedPictures, pictureName } from './pictureNames'
import { pictureSize } from './pictureSize'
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

/** An open editor, a text that waits for a connection, a draft and an undo may name a picture again in this time. */
const KEPT_DAYS = 30

/** Pictures that no record names go after a while: their record was deleted, or never saved. */
export async function removeUnnamedPictures(house: House) {
  const { store, clock } = house
  const names = await namedPictures(house)
  const today = houseDay(store, clock())
  const uploads = store.all<{ path: string; unnamedOn: number }>(sql`SELECT "path", "unnamedOn" FROM "upload" WHERE "userId" <> ${NOBODY}`)
  const isNamed = ({ path }: { path: string }) => names.has(pictureName(path))
  const changed = uploads.filter((upload) => isNamed(upload) === !!upload.unnamedOn)
  const paths = (named: boolean) => changed.filter((upload) => isNamed(upload) === named).map(({ path }) => path)
  store.transaction(() => {
    store.run(sql`UPDATE "upload" SET "unnamedOn" = 0 WHERE ${within(sql`"path"`, paths(true))}`)
    store.run(sql`UPDATE "upload" SET "unnamedOn" = ${today} WHERE ${within(sql`"path"`, paths(false))}`)
    store.run(sql`UPDATE "upload" SET "userId" = ${NOBODY} WHERE "unnamedOn" > 0 AND "unnamedOn" < ${today - KEPT_DAYS}`)
  })
  await removeAbandonedFiles(house)
}

const DAY_MS = 24 * 60 * 60_000
export function removeUnnamedPicturesDaily(house: House) {
  const look = () => removeUnnamedPictures(house).catch((error) => console.error('Unused pictures could not be looked for:', error))
  setTimeout(look, 60_000).unref()
  setInterval(look, DAY_MS).unref()
}

/** When each house last looked for them because an account was full. */
const lastLook = new WeakMap<Store, { at: number; done: Promise<void> }>()
function lookForRoom(house: House): Promise<void> {
  const last = lastLook.get(house.store)
  if (last && performance.now() - last.at < 60_000) return last.done
  const done = removeUnnamedPictures(house)
  lastLook.set(house.store, { at: performance.now(), done })
  return done
}

/** What the bytes say that the picture is; its name and announced type say nothing. */
export function endingOf(bytes: Buffer): string {
  let size: ReturnType<typeof pictureSize> | undefined
  try {
    size = pictureSize(bytes)
  } catch {
    // Not a picture that the reader knows.
  }
  const ending = ENDINGS[size?.type ?? '']
  if (!size || !ending) throw new Refusal('只能上传图片')
  if (size.width * size.height > MAX_PIXELS) throw new Refusal('图片尺寸过大')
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

/** Keeps a picture or a video under a name that can't be guessed: it is later fetched without a sign-in. */
export async function keepPicture(house: House, user: number, bytes: Buffer, ending = endingOf(bytes)): Promise<string> {
  const { store, settings, clock } = house
  const { uploadQuota } = settings
  const folder = `/profile/upload/${dayOf(clock()).replaceAll('-', '/')}`
  function hasRoom() {
    if (!store.one(sql`SELECT 1 FROM "signIn" WHERE "userId" = ${user}`)) throw SIGNED_OUT
    // Today's may stand in an open editor.
    const { used, all } = store.one<{ used: number; all: number }>(
      sql`SELECT total("size") AS "all", total("size") FILTER (WHERE "unnamedOn" = 0 OR "path" > ${folder}) AS "used"
        FROM "upload" WHERE "userId" = ${user}`,
    )!
    // What is about to go counts no more, but can't pile up either.
    return used + bytes.length <= uploadQuota && all + bytes.length <= 2 * uploadQuota
  }
  if (!hasRoom()) {
    // The user may have deleted records since the last look.
    await lookForRoom(house)
    if (!hasRoom()) throw new Refusal('图片空间已用完')
  }
  const path = `${folder}/${randomBytes(16).toString('hex')}.${ending}`
  const file = pictureFile(settings, path)
  // Before the file: one that a crash leaves behind is known, and goes like any that no record names.
  store.run(sql`INSERT INTO "upload" ("path", "userId", "size") VALUES (${path}, ${user}, ${bytes.length})`)
  try {
    await mkdir(dirname(file), { recursive: true })
    await writeFile(file, bytes, { flag: 'wx' })
    // The account may have been deleted in the meantime.
    if (!isOwnFile(store, user, path)) throw SIGNED_OUT
    return path
  } catch (error) {
    await rm(file, { force: true })
    store.note(sql`DELETE FROM "upload" WHERE "path" = ${path}`)
    throw error
  }
}
