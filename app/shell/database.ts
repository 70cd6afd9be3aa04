/**
 * One of the browser's databases, with its one table. Answers the function that gives the open connection;
 * one that was refused or lost is opened again at the next call.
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

/** Removes all of the app's, with all that they hold. */
export async function removeDatabases() {
  for (const { name } of await indexedDB.databases())
    if (name?.startsWith('tessaly'))
      await new Promise((onsuccess, onerror) => Object.assign(indexedDB.deleteDatabase(name), { onsuccess, onerror }))
}
