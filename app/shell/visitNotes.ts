/** What a screen stores during one visit and restores after a reload. It is deleted with the browser's tab. Never use it for secrets. */
export function visitNote<T>(visit: string, name: string) {
  const key = `tessaly:visit:${visit}:${name}`
  return {
    read(): T | undefined {
      try {
        return JSON.parse(sessionStorage.getItem(key) ?? '')
      } catch {
        return undefined
      }
    },
    write(value: T) {
      try {
        sessionStorage.setItem(key, JSON.stringify(value))
      } catch {
        // If there is no room, it is better to have no note than an old one.
        sessionStorage.removeItem(key)
      }
    },
    drop: () => sessionStorage.removeItem(key),
  }
}
