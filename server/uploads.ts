import { randomBytes } from 'node:crypto'
import { mkdir, rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { dayOf } from '../model/day'
import { Refusal } from '../model/refusal'
import type { House } from './call'
import { pictureSize } from './pictureSize'
import type { Settings } from './settings'
import { type Store, sql } from './store'

const MAX_PIXELS = 50_000_000
const ENDINGS: Record<string, string> = { jpg: 'jpg', png: 'png', gif: 'gif', webp: 'webp', bmp: 'bmp' }

/** Pictures live under this folder, and under the same path below the server's base address. */
export const pictureFile = (settings: Settings, path: string) => join(settings.dataDir, path)

export const createUploadTable = (store: Store) =>
  store.table('upload', { path: 'TEXT PRIMARY KEY', userId: 'INTEGER NOT NULL', size: 'INTEGER NOT NULL' }, [['userId']])

export const isOwnFile = (store: Store, user: number, path: string) =>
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
export async function keepPicture(
  { store, settings, clock }: House,
  user: number,
  bytes: Buffer,
  ending = endingOf(bytes),
): Promise<string> {
  function checkRoom() {
    if (!store.one(sql`SELECT 1 FROM "signIn" WHERE "userId" = ${user}`)) throw new Refusal('登录失效', 300)
    const { used } = store.one<{ used: number }>(sql`SELECT total("size") AS "used" FROM "upload" WHERE "userId" = ${user}`)!
    if (used + bytes.length > settings.uploadQuota) throw new Refusal('图片空间已用完')
  }
  checkRoom()
  const path = `/profile/upload/${dayOf(clock()).replaceAll('-', '/')}/${randomBytes(16).toString('hex')}.${ending}`
  const file = pictureFile(settings, path)
  await mkdir(dirname(file), { recursive: true })
  try {
    await writeFile(file, bytes, { flag: 'wx' })
    // In the meantime other pictures may have taken the room, or the account may have been deleted.
    checkRoom()
    store.run(sql`INSERT INTO "upload" ("path", "userId", "size") VALUES (${path}, ${user}, ${bytes.length})`)
    return path
  } catch (error) {
    await rm(file, { force: true })
    throw error
  }
}
