import { database } from './database'

/* Data that only exists on this phone. Books use it through `definePhoneStore` and `keepPicture`. */

const open = database('tessaly-books', 'kept')

const answered = <T>(request: IDBRequest<T>) =>
  new Promise<IDBRequest<T>>((done, fail) => {
    request.onsuccess = () => done(request)
    request.onerror = () => fail(request.error)
  })

/**
 * Reads the value of a key. "otome_*" reads all keys that begin like this, and "otome_*games,characters" only these two. Their
 * values are returned by the rest of their keys. The browser takes some time to unpack a long text, so it only does that when the
 * value is used.
 */
async function get(table: IDBObjectStore, key: string): Promise<unknown> {
  const [start = '', names] = key.split('*')
  if (names === undefined) return (await answered(table.get(key))).result
  const keys = names
    ? names.split(',').map((name) => start + name)
    : (await answered(table.getAllKeys(IDBKeyRange.bound(start, `${start}\uffff`)))).result
  const values = await Promise.all(keys.map((key) => answered(table.get(key))))
  const later = values.map((value, i) => [String(keys[i]).slice(start.length), { enumerable: true, get: () => value.result }])
  return Object.defineProperties({}, Object.fromEntries(later))
}

export const phoneStore = {
  async read(key: string): Promise<unknown> {
    return get((await open()).transaction('kept').objectStore('kept'), key)
  },
  /**
   * Passes the stored value to `work`, and the table to write to. No other tab can write in between. Resolves once everything is
   * on the disk, and rejects if nothing is.
   */
  async write<T>(key: string, work: (stored: unknown, table: IDBObjectStore) => T): Promise<T> {
    const change = (await open()).transaction('kept', 'readwrite', { durability: 'strict' })
    const table = change.objectStore('kept')
    // Without this a browser that is short of space may delete the data.
    navigator.storage?.persist?.().catch(() => {})
    return new Promise((done, fail) => {
      change.onabort = () => fail(change.error)
      get(table, key).then((stored) => {
        try {
          const result = work(stored, table)
          change.oncomplete = () => done(result)
        } catch (error) {
          fail(error)
          change.abort()
        }
      }, fail)
    })
  },
}
