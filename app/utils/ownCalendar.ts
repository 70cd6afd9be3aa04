import { hasNativePart } from '@/shell/plugins'
import { system } from '@/shell/system'

/** Which calendar the app can use on this device. Undefined in a browser, where the server stores the events. */
export function ownCalendar(): 'desktop' | 'ios' | 'android' | undefined {
  if (window.tessalyDesktop?.isDesktop && window.tessalyDesktop.calendar) return 'desktop'
  if (!hasNativePart()) return undefined
  return ({ ios: 'ios', mac: 'ios', android: 'android', browser: undefined } as const)[system.platform]
}
