/** What one visit to a screen wants to find again after a reload. It goes with the browser's tab. Never for secrets. */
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
        // No room: better no note than an older one.
        sessionStorage.removeItem(key)
      }
    },
    drop: () => sessionStorage.removeItem(key),
  }
}
