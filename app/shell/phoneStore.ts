import { database } from './database'

/* What exists on this phone only. Books reach it through `keptOnPhone` and `keepPicture`. */

const open = database('tessaly-books', 'kept')

export const phoneStore = {
  async read(key: string): Promise<unknown> {
    const request = (await open()).transaction('kept').objectStore('kept').get(key)
    return new Promise((done, fail) => {
      request.onsuccess = () => done(request.result)
      request.onerror = () => fail(request.error)
    })
  },
  /**
   * Hands `work` what stands under the key, and the table to write to; no other tab comes in between. Answers once
   * all of it is on the disk, and throws when nothing is.
   */
  async write<T>(key: string, work: (stored: unknown, table: IDBObjectStore) => T): Promise<T> {
    const change = (await open()).transaction('kept', 'readwrite', { durability: 'strict' })
    const table = change.objectStore('kept')
    const request = table.get(key)
    // Otherwise a browser that is short of space may clear it.
    navigator.storage?.persist?.().catch(() => {})
    return new Promise((done, fail) => {
      change.onabort = () => fail(change.error)
      request.onsuccess = () => {
        try {
          const result = work(request.result, table)
          change.oncomplete = () => done(result)
        } catch (error) {
          fail(error)
          change.abort()
        }
      }
    })
  },
}
