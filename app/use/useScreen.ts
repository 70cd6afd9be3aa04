import { type InjectionKey, inject, onBeforeUnmount } from 'vue'
import type { LiveScreen, Params } from '@/shell/router'

export const screenKey: InjectionKey<LiveScreen> = Symbol('screen')

/**
 * The screen that a component stands on: its parameters and its life. A screen is shown when it opens
 * and whenever it comes to the front again.
 */
export function useScreen() {
  const screen = inject(screenKey)!
  return {
    query: screen.params as Readonly<Params>,
    path: screen.path,
    onShow: (hook: () => void) => void screen.shows.add(hook),
    onHide: (hook: () => void) => void screen.hides.add(hook),
    /** Once, for every way of leaving. Requests that start here still go out. */
    onUnload: (hook: () => void) => onBeforeUnmount(hook),
    /** Tells the screen that opened this one. */
    tellOpener: (event: string, data?: unknown) => (screen.listeners[event] as ((data: unknown) => void) | undefined)?.(data),
    isOnTop: () => screen.visible,
  }
}
