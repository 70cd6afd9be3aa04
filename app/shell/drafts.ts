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

let last = 0
/** When a copy is written: always later than the one before, also where a browser's clock goes in steps. */
export const draftTime = () => (last = Math.max(Date.now(), last + 1))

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

async function storedKeys(): Promise<string[]> {
  try {
    const request = (await open()).transaction('drafts').objectStore('drafts').getAllKeys()
    return await new Promise((done, fail) => {
      request.onsuccess = () => done(request.result as string[])
      request.onerror = () => fail(request.error)
    })
  } catch {
    return []
  }
}
/** By then no older copy is left that could come back. */
const DROPPED_MS = 24 * 3600_000
async function erase(key: string) {
  ;(await open()).transaction('drafts', 'readwrite').objectStore('drafts').delete(key)
}

/** Whose text lies under the key, also of those that books keep until they are sent; 0 for any other key. */
const ownerOf = (key: string) => Number(/_(?:draft|unsent)_(?:new_)?(\d+)/.exec(key)?.[1] ?? 0)
const allKeys = async () => [...storage.keys(''), ...(await storedKeys())]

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
    if (!newest || !('dropped' in newest)) return newest as Keys[K] | undefined
    if (copies.length === 1 && Date.now() - newest.updatedAt > DROPPED_MS) erase(key).catch(() => {})
  },
  /** The drafts under this key, and under those that go on from it with "_"; the newest first. */
  async under<K extends DraftKey>(start: K): Promise<{ key: K; draft: Keys[K] }[]> {
    const all = new Set([...storage.keys(start).map((rest) => start + rest), ...(await storedKeys())])
    const keys = [...all].filter((key) => key === start || key.startsWith(`${start}_`)) as K[]
    const found = await Promise.all(keys.map(async (key) => ({ key, draft: await drafts.find(key) })))
    return found.flatMap(({ key, draft }) => (draft ? [{ key, draft }] : [])).sort((a, b) => b.draft.updatedAt - a.draft.updatedAt)
  },
  drop(key: DraftKey) {
    storage.removeSync(key)
    void write(key, { updatedAt: draftTime(), dropped: true })
  },
  /** The accounts of which this phone keeps unsent texts. */
  owners: async () => new Set((await allKeys()).map(ownerOf).filter(Boolean)),
  /** All of an account that was deleted. */
  async forget(userId: number) {
    for (const key of await allKeys())
      if (ownerOf(key) === userId) {
        storage.removeSync(key as DraftKey)
        await erase(key).catch(() => {})
      }
  },
}
