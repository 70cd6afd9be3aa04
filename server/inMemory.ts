import type { Call } from './call'
import type { House } from './house'

/** A value that is only kept in memory. Each server has its own. */
export function inMemory<T>(make: () => T): (call: Pick<Call, 'house'>) => T {
  const all = new WeakMap<House, T>()
  return ({ house }) => {
    const kept = all.get(house) ?? make()
    all.set(house, kept)
    return kept
  }
}
