import { database } from './database'
import type { Keys } from './keys'
import { signedInUser, storage } from './storage'

/*
 * Stores what was typed and hasn't reached the server yet, for forms as well as for texts that save themselves. Each open editor
 * has its own draft. Another editor only offers that draft once the first one is gone.
 *
 * While the user writes, drafts are written to the browser's database, which is fast and reaches the disk at once. But it may
 * miss a draft that is written while the page closes. So that one is also written to the browser's storage, which reaches the
 * disk a few seconds later. The newer copy is used.
 */

export interface Draft<S = unknown> {
  /** Identifies what is being edited. */
  place: string
  /** The visit to a screen during which it was typed. */
  visit: string
  updatedAt: number
  /** Whether its editor was closed. It is then sent without asking the user. */
  isFinished?: boolean
  state: S
}
export type DraftKey = `draft_${number}_${string}`
/** A dropped draft leaves its time behind, so that an older copy isn't restored. */
type Copy = Draft | { updatedAt: number; dropped: true }

const open = database('tessaly', 'drafts')
const table = async (mode: IDBTransactionMode = 'readonly') =>
  (await open()).transaction('drafts', mode, { durability: 'strict' }).objectStore('drafts')
const answerOf = <T>(request: IDBRequest<T>) =>
  new Promise<T>((done, fail) => {
    request.onsuccess = () => done(request.result)
    request.onerror = () => fail(request.error)
  })

let last = 0
/** The time of a copy. It is always later than the last one, even if the browser's clock only moves in steps. */
const draftTime = () => (last = Math.max(Date.now(), last + 1))

/** Copies that are being written to the disk, or couldn't be because the phone is full. The running app still has them. */
const unwritten = new Map<string, Copy>()

/**
 * Returns whether the draft was written to the disk. `earlier` is the draft that it continues. Both are written at once, so that
 * there is always exactly one of them, whenever the app ends. If the phone is full, the earlier one stays.
 */
async function write(key: string, copy: Copy, earlier?: DraftKey) {
  unwritten.set(key, copy)
  try {
    const drafts = await table('readwrite')
    drafts.put(copy, key)
    if (earlier) drafts.put({ updatedAt: copy.updatedAt, dropped: true }, earlier)
    const { transaction } = drafts
    const end = new Promise((done, fail) => {
      transaction.oncomplete = done
      transaction.onabort = () => fail(transaction.error)
    })
    transaction.commit()
    await end
  } catch (error) {
    console.error('draft not written:', error)
    return false
  }
  if (unwritten.get(key) === copy) unwritten.delete(key)
  if (earlier) {
    unwritten.delete(earlier)
    storage.removeSync(earlier)
  }
  return true
}
/** The browser's storage may be full, too. It then keeps an older copy, which is better than none. */
function writeAside(key: DraftKey, copy: Copy) {
  try {
    storage.setSync(key, copy as Keys[DraftKey])
  } catch {
    // The copy is missing then, and `isSafe` reports that.
  }
}
const read = (key: string): Promise<Copy | undefined> =>
  table()
    .then((drafts) => answerOf(drafts.get(key)))
    .catch(() => undefined)
const erase = (key: string) =>
  table('readwrite')
    .then((drafts) => void drafts.delete(key))
    .catch(() => {})

const allKeys = async () => {
  const stored = await table()
    .then((drafts) => answerOf(drafts.getAllKeys()))
    .catch(() => [])
  return new Set([...storage.keys(''), ...unwritten.keys(), ...stored.map(String)])
}

/** Converts the drafts of the previous version once. */
async function bringOver(keys: string[]) {
  const { EARLIER, EARLIER_DAYS, todaysDays, todaysForm } = await import('./earlierDrafts')
  for (const key of keys.filter((key) => EARLIER_DAYS.test(key))) {
    for (const { key: name, draft } of todaysDays(key, storage.getSync(key as DraftKey) as never)) await write(name, draft)
    storage.removeSync(key as DraftKey)
  }
  for (const key of keys.filter((key) => EARLIER.test(key))) {
    const copies = [storage.getSync(key as DraftKey), await read(key)].filter(Boolean) as { updatedAt: number }[]
    const found = todaysForm(key, copies.sort((a, b) => b.updatedAt - a.updatedAt)[0]!)
    if (found) await write(found.key, found.draft)
    storage.removeSync(key as DraftKey)
    await erase(key)
  }
}

async function keysOf(userId?: number): Promise<DraftKey[]> {
  let keys = await allKeys()
  const earlier = [...keys].filter((key) => /_(draft|unsent)_/.test(key))
  if (earlier.length) {
    await bringOver(earlier)
    keys = await allKeys()
  }
  return [...keys].filter((key): key is DraftKey => key.startsWith(userId === undefined ? 'draft_' : `draft_${userId}_`))
}

/** After this time there can't be an older copy that would be restored. */
const DROPPED_MS = 24 * 3600_000
/** After this time a draft is deleted, since nobody continues such an old form. */
const FORGOTTEN_MS = 60 * DROPPED_MS

async function find(key: DraftKey): Promise<Draft | undefined> {
  const aside = storage.getSync(key)
  // What hasn't been written yet is the newest, and the database may never answer.
  const copies = [aside, unwritten.get(key) ?? (await read(key))].filter((copy) => copy && typeof copy === 'object') as Copy[]
  const newest = copies.sort((a, b) => b.updatedAt - a.updatedAt)[0]
  if (!newest) return undefined
  const age = Date.now() - newest.updatedAt
  if (!('dropped' in newest)) return age < FORGOTTEN_MS || newest.isFinished ? newest : void drafts.drop(key)
  if (age > DROPPED_MS) {
    storage.removeSync(key)
    void erase(key)
  }
  return undefined
}

/* Finds out which drafts belong to an open editor. This page knows its own, and asks the other tabs for theirs. */

/** The drafts of this page's editors, and whether each editor is still open. */
const own = new Map<DraftKey, boolean>()
const ANSWER_MS = 120
const channel = typeof BroadcastChannel === 'undefined' ? undefined : new BroadcastChannel('tessaly-drafts')
channel?.addEventListener('message', ({ data }) => own.get(data.asked) && channel.postMessage({ held: data.asked }))

async function isHeld(key: DraftKey): Promise<boolean> {
  if (own.has(key) || !channel) return !!own.get(key)
  return new Promise((done) => {
    const listen = ({ data }: MessageEvent) => data.held === key && end(true)
    const timer = setTimeout(() => end(false), ANSWER_MS)
    function end(answer: boolean) {
      clearTimeout(timer)
      channel!.removeEventListener('message', listen)
      done(answer)
    }
    channel.addEventListener('message', listen)
    channel.postMessage({ asked: key })
  })
}

export interface Found {
  key: DraftKey
  draft: Draft
}

/** The account that has written the draft. It is never sent for another one. */
export const ownerOf = (key: DraftKey) => Number(key.split('_')[1])
export const isOwn = (key: DraftKey) => (signedInUser()?.id ?? 0) === ownerOf(key)

export const drafts = {
  /** Returns whether the draft survives if the app is closed now. */
  async keep(
    key: DraftKey,
    draft: Omit<Draft, 'updatedAt'>,
    { isClosing = false, earlier }: { isClosing?: boolean; earlier?: DraftKey } = {},
  ) {
    const copy = { ...draft, updatedAt: draftTime() }
    const writing = write(key, copy, earlier)
    if (isClosing) writeAside(key, copy)
    // The app may end before the database has dropped the earlier one.
    if (isClosing && earlier && drafts.isSafe(key)) writeAside(earlier, { updatedAt: copy.updatedAt, dropped: true })
    if (await writing) {
      // If the user has come back and goes on typing, the copy that was made on leaving is out of date.
      const before = storage.getSync(key)
      if (before && before.updatedAt < copy.updatedAt) storage.removeSync(key)
    } else if (unwritten.get(key) === copy) writeAside(key, copy)
    return drafts.isSafe(key)
  },
  isSafe: (key: DraftKey) => !unwritten.has(key) || storage.getSync(key)?.updatedAt === unwritten.get(key)!.updatedAt,
  drop(key: DraftKey) {
    const copy: Copy = { updatedAt: draftTime(), dropped: true }
    storage.removeSync(key)
    // The app may end before the database has deleted it.
    writeAside(key, copy)
    void write(key, copy).then(async (isWritten) => {
      // Even a full phone can still delete.
      if (!isWritten) await erase(key)
      if (storage.getSync(key)?.updatedAt === copy.updatedAt) storage.removeSync(key)
    })
  },

  find,

  hold: (key: DraftKey) => void own.set(key, true),
  letGo: (key: DraftKey) => void own.set(key, false),

  /**
   * What was typed during this visit before the page was reloaded. It returns at once, so that the form is restored before the
   * user can tap anything.
   */
  beforeReload(userId: number, visit: string, isWanted: (draft: Draft) => boolean): Found | undefined {
    const keys = storage.keys(`draft_${userId}_`).map((name): DraftKey => `draft_${userId}_${name}`)
    const found = keys.map((key) => ({ key, draft: storage.getSync(key) }))
    const wanted = found.filter((one): one is Found => one.draft?.visit === visit && isWanted(one.draft))
    return wanted.sort((a, b) => b.draft.updatedAt - a.draft.updatedAt)[0]
  },
  /** The account's drafts whose editors are closed, the newest first. */
  async left(userId: number, isWanted: (draft: Draft) => boolean): Promise<Found[]> {
    const found = await Promise.all((await keysOf(userId)).map(async (key) => ({ key, draft: await find(key) })))
    const wanted = found.filter((one): one is Found => !!one.draft && isWanted(one.draft))
    const isFree = await Promise.all(wanted.map(async ({ key }) => !(await isHeld(key))))
    return wanted.filter((_, i) => isFree[i]).sort((a, b) => b.draft.updatedAt - a.draft.updatedAt)
  },

  /** The accounts that have drafts on this phone. */
  owners: async () => new Set((await keysOf()).map((key) => Number(key.split('_')[1]))),
  /** Deletes all drafts of an account that was deleted. */
  async forget(userId: number) {
    for (const key of await keysOf(userId)) {
      storage.removeSync(key)
      await erase(key)
    }
  },
}
