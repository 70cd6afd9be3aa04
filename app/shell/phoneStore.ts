import { database } from './database'

/* What exists on this phone only. Books reach it through `keptOnPhone` and `keepPicture`. */

const open = database('tessaly-books', 'kept')

/** Asks for what stands under a key. One that ends in "*" names all that begin so: their values come by the rest of their keys. */
function get(table: IDBObjectStore, key: string): [request: IDBRequest, stored: () => unknown] {
  if (!key.endsWith('*')) {
    const request = table.get(key)
    return [request, () => request.result]
  }
  const start = key.slice(0, -1)
  const range = IDBKeyRange.bound(start, `${start}\uffff`)
  const [keys, values] = [table.getAllKeys(range), table.getAll(range)]
  return [values, () => Object.fromEntries(keys.result.map((key, i) => [String(key).slice(start.length), values.result[i]]))]
}

export const phoneStore = {
  async read(key: string): Promise<unknown> {
    const [request, stored] = get((await open()).transaction('kept').objectStore('kept'), key)
    return new Promise((done, fail) => {
      request.onsuccess = () => done(stored())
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
    const [request, stored] = get(table, key)
    // Otherwise a browser that is short of space may clear it.
    navigator.storage?.persist?.().catch(() => {})
    return new Promise((done, fail) => {
      change.onabort = () => fail(change.error)
      request.onsuccess = () => {
        try {
          const result = work(stored(), table)
          change.oncomplete = () => done(result)
        } catch (error) {
          fail(error)
          change.abort()
        }
      }
    })
  },
}
