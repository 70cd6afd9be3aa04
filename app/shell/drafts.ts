import type { Keys } from './keys'
import { database } from './database'
import { storage } from './storage'

/*
 * Texts that haven't reached the server. While the user writes they go into the browser's database: that is
 * quick and reaches the disk at once. It may miss what comes while the page is closing, so that is written
 * into the browser's storage too, which reaches the disk only seconds later. The newer copy counts.
 */

type DraftKey = { [K in keyof Keys]: NonNullable<Keys[K]> extends { updatedAt: number } ? K : never }[keyof Keys]
/** What was dropped leaves its time behind, so that an older copy doesn't come back. */
type Copy<K extends DraftKey> = Keys[K] | { updatedAt: number; dropped: true }

const open = database('tessaly', 'drafts')

async function write<K extends DraftKey>(key: K, copy: Copy<K>) {
  try {
    const change = (await open()).transaction('drafts', 'readwrite', { durability: 'strict' })
    change.objectStore('drafts').put(copy, key)
    change.commit()
  } catch (error) {
    console.error('draft not written:', error)
  }
}
async function read<K extends DraftKey>(key: K): Promise<Copy<K> | undefined> {
  try {
    const request = (await open()).transaction('drafts').objectStore('drafts').get(key)
    return await new Promise((done, fail) => {
      request.onsuccess = () => done(request.result)
      request.onerror = () => fail(request.error)
    })
  } catch {
    return undefined
  }
}

export const drafts = {
  keep<K extends DraftKey>(key: K, draft: Keys[K], isClosing = false) {
    void write(key, draft)
    if (!isClosing) return
    try {
      storage.setSync(key, draft)
    } catch {
      // Its space is full; the database has room.
      storage.removeSync(key)
    }
  },
  async find<K extends DraftKey>(key: K): Promise<Keys[K] | undefined> {
    const copies = [storage.getSync(key), await read(key)].filter((copy) => copy && typeof copy === 'object') as Copy<K>[]
    const newest = copies.sort((a, b) => b.updatedAt - a.updatedAt)[0]
    return newest && !('dropped' in newest) ? (newest as Keys[K]) : undefined
  },
  drop(key: DraftKey) {
    storage.removeSync(key)
    void write(key, { updatedAt: Date.now(), dropped: true })
  },
}
