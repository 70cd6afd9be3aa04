import { events } from './events'
import type { Keys } from './keys'

export type { Guest, User } from './keys'

/*
 * Values keep their type. Everything is held as JSON in the browser's storage, apart from the rest of
 * the origin by a prefix.
 */
const PREFIX = 'tessaly:'

export const storage = {
  /** The value, or undefined. */
  getSync<K extends keyof Keys>(key: K): Keys[K] | undefined {
    const text = localStorage.getItem(PREFIX + key)
    if (text === null) return undefined
    try {
      return JSON.parse(text)
    } catch {
      return undefined
    }
  },
  /** Throws when the browser refuses: its space is full, or storage is switched off. */
  setSync<K extends keyof Keys>(key: K, value: Keys[K]) {
    localStorage.setItem(PREFIX + key, JSON.stringify(value))
  },
  removeSync(key: keyof Keys) {
    localStorage.removeItem(PREFIX + key)
  },
  clearSync() {
    for (const key of storage.keys('')) localStorage.removeItem(PREFIX + key)
  },
  /** What follows `start` in the keys that begin with it. */
  keys: (start: string): string[] =>
    Object.keys(localStorage).flatMap((key) => (key.startsWith(PREFIX + start) ? key.slice(PREFIX.length + start.length) : [])),
}

/** Signs somebody in on this phone, or nobody. */
export function changeUser(user?: Keys['user']) {
  storage.removeSync('tiles')
  if (user) storage.setSync('user', user)
  else storage.removeSync('user')
  events.emit('accountChanged')
}

/** The signed-in account; undefined for a guest and for nobody. */
export function signedInUser() {
  const user = storage.getSync('user')
  return user && !user.isGuest ? user : undefined
}
