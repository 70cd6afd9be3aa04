import { events } from './events'
import type { Keys } from './keys'

export type { Guest, User } from './keys'

/*
 * The browser's storage, where values keep their type. They are stored as JSON, and a prefix separates them from other data of
 * the origin.
 */
const PREFIX = 'tessaly:'

export const storage = {
  getSync<K extends keyof Keys>(key: K): Keys[K] | undefined {
    const text = localStorage.getItem(PREFIX + key)
    if (text === null) return undefined
    try {
      return JSON.parse(text)
    } catch {
      return undefined
    }
  },
  /** Throws if the browser refuses, because its storage is full or switched off. */
  setSync<K extends keyof Keys>(key: K, value: Keys[K]) {
    localStorage.setItem(PREFIX + key, JSON.stringify(value))
  },
  removeSync(key: keyof Keys) {
    localStorage.removeItem(PREFIX + key)
  },
  clearSync() {
    for (const key of storage.keys('')) localStorage.removeItem(PREFIX + key)
  },
  /** Returns the rest of each key that begins with `start`. */
  keys: (start: string): string[] =>
    Object.keys(localStorage).flatMap((key) => (key.startsWith(PREFIX + start) ? key.slice(PREFIX.length + start.length) : [])),
}

/**
 * Values that belong to a user, but aren't stored under the user's id. They are deleted on sign-out, so that the next user can't
 * see them, such as the name of a child.
 */
const OF_THE_USER = [
  'user',
  'tiles',
  'rings',
  'listMainScore',
  'loveTime',
  'lastPoopRecord',
  'modeltips',
  'grade_selected_person_id',
  'grade_selected_person_name',
] as const

/** Signs a user in or out on this phone. Every sign-in and sign-out ends here. */
export function changeUser(user?: Keys['user']) {
  OF_THE_USER.forEach(storage.removeSync)
  if (user) storage.setSync('user', user)
  events.emit('accountChanged')
}

/** The signed-in account. Undefined for a guest, or if nobody is signed in. */
export function signedInUser() {
  const user = storage.getSync('user')
  return user && !user.isGuest ? user : undefined
}
