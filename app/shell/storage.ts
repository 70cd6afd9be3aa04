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

/** What is remembered of a user without his id. The next one shall not read his child's name. */
const OF_THE_USER = [
  'user',
  'tiles',
  'listMainScore',
  'loveTime',
  'lastPoopRecord',
  'modeltips',
  'grade_selected_person_id',
  'grade_selected_person_name',
] as const

/** Signs somebody in on this phone, or nobody. However a sign-in ends, it ends here. */
export function changeUser(user?: Keys['user']) {
  OF_THE_USER.forEach(storage.removeSync)
  if (user) storage.setSync('user', user)
  events.emit('accountChanged')
}

/** The signed-in account; undefined for a guest and for nobody. */
export function signedInUser() {
  const user = storage.getSync('user')
  return user && !user.isGuest ? user : undefined
}
