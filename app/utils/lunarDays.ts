import type * as Lunar from '@model/lunar'
import { shallowRef } from 'vue'

const lunar = shallowRef<typeof Lunar>()
const known = new Map<string, Lunar.LunarDay>()

/**
 * Looks up lunar days for texts under calendar days. The lunar calendar's tables are fetched with the
 * first call; until they are there, every day is undefined, and what was drawn with it is drawn again.
 */
export function lunarDays(): (day: string) => Lunar.LunarDay | undefined {
  if (!lunar.value) void import('@model/lunar').then((module) => (lunar.value = module)).catch(() => {})
  return (day) => {
    if (!lunar.value) return undefined
    const found = known.get(day) ?? lunar.value.lunarOf(day)
    known.set(day, found)
    return found
  }
}
