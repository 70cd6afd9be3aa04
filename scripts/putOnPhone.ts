import type { phoneRecords } from '../server/demo/phone'

/**
 * Stores the demo records of each book where `phoneStore` reads them, unless the phone already has some of that book. It runs in
 * the page and doesn't use anything outside itself, so that it can be passed to `page.evaluate`.
 */
export async function putOnPhone(books: ReturnType<typeof phoneRecords>) {
  const opening = indexedDB.open('tessaly-books', 1)
  opening.onupgradeneeded = () => opening.result.createObjectStore('kept')
  await new Promise((onsuccess, onerror) => Object.assign(opening, { onsuccess, onerror }))

  const change = opening.result.transaction('kept', 'readwrite')
  const table = change.objectStore('kept')
  const held = table.getAllKeys()
  held.onsuccess = () => {
    const missing = books.filter((book) => !book.some(({ key }) => held.result.includes(key)))
    for (const { key, text } of missing.flat()) if (text !== null) table.add(text, key)
  }
  await new Promise((oncomplete, onabort) => Object.assign(change, { oncomplete, onabort })).finally(() => opening.result.close())
}
