import { type InjectionKey, inject, onBeforeUnmount } from 'vue'
import type { Params } from '@/shell/handOver'
import { type LiveScreen, router, topScreen } from '@/shell/router'
import { signedInUser } from '@/shell/storage'
import { visitNote } from '@/shell/visitNotes'

export const screenKey: InjectionKey<LiveScreen> = Symbol('screen')

/**
 * The screen that a component is on, with its parameters and events. A screen is shown when it opens and whenever it comes to the
 * front again. A dialog belongs to the screen that opened it.
 */
export function useScreen() {
  const screen = inject(screenKey, () => topScreen.value!, true)
  const note = <T>(name: string) => visitNote<T>(screen.key, name)
  const leave = () => (screen.visible ? router.back() : void screen.shows.add(leave))
  return {
    /** After a reload or the forward key only the values that identify the screen are left (`model/address.ts`). */
    query: screen.query as Readonly<Params>,
    /** What the opener passed, with its types and with `item` unpacked. Undefined after a reload or the forward key. */
    handed: screen.handed,
    note,
    /** A parameter that can't be loaded again, such as a heading. It survives a reload, so it must not be a secret. */
    storedParam(name: string): string | undefined {
      const given = screen.handed?.[name]?.toString()
      if (given) note(name).write(given)
      return given ?? note<string>(name).read()
    },
    path: screen.path,
    /** Differs between two visits to the same address. A reload is the same visit. */
    visit: screen.key,
    /** The values in the address, which identify the screen. They change if the screen notes another one (`router.note`). */
    paramsNow: () => screen.params as Readonly<Params>,
    onShow: (hook: () => void) => void screen.shows.add(hook),
    onHide: (hook: () => void) => void screen.hides.add(hook),
    /** Runs once, however the screen is left. Requests that start here are still sent. */
    onUnload: (hook: () => void) => onBeforeUnmount(hook),
    /** Runs once when the user leaves the screen. It doesn't run if the screen closes because the sign-in has ended. */
    onLeft(hook: () => void) {
      const userId = signedInUser()?.id
      onBeforeUnmount(() => signedInUser()?.id === userId && hook())
    },
    /**
     * For what is saved on closing. It also runs when the app is hidden, since that may never come back. It runs often, so send
     * only what has changed.
     */
    onLeave(hook: () => void) {
      screen.hides.add(hook)
      onBeforeUnmount(() => screen.visible && screen.hides.delete(hook) && hook())
    },
    /** Reloads the screen's records, even while it is covered. */
    onRefresh: (load: () => Promise<unknown>) => void screen.loads.add(load),
    /**
     * While this returns true, the user is asked before leaving. If something other than typed text would be lost, it can return
     * a text that names it.
     */
    asksWhile: (isUnsaved: () => boolean | string) => void screen.unsaved.add(isUnsaved),
    isSaving: screen.isSaving,
    isOver: screen.isOver,
    /** Runs when the screen's form has been saved and the screen is about to close. */
    onSaved: (hook: () => void) => void screen.saves.add(hook),
    markSaved: () => screen.saves.forEach((hook) => hook()),
    /** Calls a listener of the screen that opened this one. */
    tellOpener: (event: string, data?: unknown) => (screen.listeners[event] as ((data: unknown) => void) | undefined)?.(data),
    isOnTop: () => screen.visible,
    /**
     * Closes this screen and no other. If the user has already left it, nothing happens. If it is covered, it closes as soon as
     * it is shown again.
     */
    goBack(afterMs = 0) {
      screen.isOver.value = true
      return afterMs ? void setTimeout(leave, afterMs) : leave()
    },
  }
}
