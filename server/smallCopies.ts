import { existsSync } from 'node:fs'
import { mkdir, rename, rm, stat, statfs } from 'node:fs/promises'
import { dirname } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { COPY_SIDES, MAX_PIXELS } from '../model/upload'
import type { House } from './house'
import { pictureLibrary } from './pictureLibrary'
import { fairQueue } from './queues'
import { copiesOf, ownerOf, pictureFile, withTemporaryFile } from './uploads'

/*
 * Calendars and lists show photos in small places, for which the phones load small copies. A copy is made when it is first asked
 * for. Copies are neither in the quota nor in backups, since they can always be made again.
 */

/** One at a time, because a large picture takes up to 200 MB. */
const inTurn = fairQueue(1, 1)

/**
 * How long a request waits for its copy, in milliseconds. A browser only has a few connections, and after an update everybody asks for
 * copies at once. So late ones are only there the next time.
 */
const PATIENCE = 2000

/** Copies are only made while the disk has this much space. Otherwise, looking at photos could fill it, and nobody could save anything. */
const FREE_BYTES = 1024 ** 3

/** Copies that would be larger than their photos. */
const useless = new Set<string>()
const MOST_USELESS = 10_000

async function make({ store, settings }: House, path: string, side: number, copy: string) {
  const open = await pictureLibrary()
  const { bavail, bsize } = await statfs(settings.dataDir)
  if (!open || bavail * bsize < FREE_BYTES) return
  const original = pictureFile(settings, path)
  await withTemporaryFile(settings, async (temporary) => {
    const { size } = await open(original, { limitInputPixels: MAX_PIXELS, failOn: 'none' })
      .autoOrient()
      .resize({ width: side, height: side, fit: 'outside', withoutEnlargement: true })
      .webp({ quality: 75, effort: 2 })
      .timeout({ seconds: 20 })
      .toFile(temporary)
    // This also limits how much space the copies can take.
    if (size >= (await stat(original)).size) {
      if (useless.size >= MOST_USELESS) useless.clear()
      useless.add(copy)
      return
    }
    await mkdir(dirname(copy), { recursive: true })
    await rename(temporary, copy)
  })
  // The original may have been deleted in the meantime.
  if (!ownerOf(store, path)) await rm(copiesOf(settings, path), { recursive: true, force: true })
}

/** The file of a small copy of an account's picture. Undefined if there is none, and the original has to be shown. */
export async function smallCopy(house: House, path: string, owner: number, side: number): Promise<string | undefined> {
  if (!COPY_SIDES.includes(side)) return undefined
  const copy = `${copiesOf(house.settings, path)}/${side}.webp`
  if (!existsSync(copy) && !useless.has(copy)) {
    const made = inTurn(owner, async () => {
      if (!existsSync(copy)) await make(house, path, side, copy)
    }).catch(() => {})
    await Promise.race([made, sleep(PATIENCE, undefined, { ref: false })])
  }
  return existsSync(copy) ? copy : undefined
}
