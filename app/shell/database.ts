/**
 * Opens a database of the browser that has one table. Returns a function that gives the connection. If that was refused or lost,
 * the next call opens it again.
 */
export function database(name: string, table: string): () => Promise<IDBDatabase> {
  let connection: Promise<IDBDatabase> | undefined
  const forget = () => (connection = undefined)
  return () =>
    (connection ??= new Promise<IDBDatabase>((done, fail) => {
      const request = indexedDB.open(name, 1)
      request.onupgradeneeded = () => request.result.createObjectStore(table)
      request.onsuccess = () => {
        request.result.onclose = forget
        request.result.onversionchange = () => {
          request.result.close()
          forget()
        }
        done(request.result)
      }
      request.onerror = () => fail(request.error)
    }).catch((error) => {
      forget()
      throw error
    }))
}

/** Deletes all databases of the app. */
export async function removeDatabases() {
  for (const { name } of await indexedDB.databases())
    if (name?.startsWith('tessaly'))
      await new Promise((onsuccess, onerror) => Object.assign(indexedDB.deleteDatabase(name), { onsuccess, onerror }))
}
