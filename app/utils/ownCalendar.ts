import { hasNativePart } from '@/shell/plugins'
import { system } from '@/shell/system'

/** Which calendar of its own this device has for the app; none in a plain browser, for which the server keeps the events. */
export function ownCalendar(): 'desktop' | 'ios' | 'android' | undefined {
  if (window.tessalyDesktop?.isDesktop && window.tessalyDesktop.calendar) return 'desktop'
  if (!hasNativePart()) return undefined
  return ({ ios: 'ios', mac: 'ios', android: 'android', browser: undefined } as const)[system.platform]
}
