import { type InjectionKey, inject, onBeforeUnmount } from 'vue'
import type { Params } from '@/shell/handOver'
import { type LiveScreen, router, topScreen } from '@/shell/router'
import { visitNote } from '@/shell/visitNotes'

export const screenKey: InjectionKey<LiveScreen> = Symbol('screen')

/**
 * The screen that a component stands on: its parameters and its life. A screen is shown when it opens
 * and whenever it comes to the front again. A dialog belongs to the screen on which it was asked.
 */
export function useScreen() {
  const screen = inject(screenKey, () => topScreen.value!, true)
  const note = <T>(name: string) => visitNote<T>(screen.key, name)
  const leave = () => (screen.visible ? router.back() : void screen.shows.add(leave))
  return {
    /** After a reload or the forward key only the identifying values are left (`model/address.ts`). */
    query: screen.query as Readonly<Params>,
    /** What the opener gave, with its types and with `item` unpacked; undefined after a reload or the forward key. */
    handed: screen.handed,
    note,
    /** A parameter that can't be read anew and is no secret, such as a heading: it outlasts a reload. */
    lasting(name: string): string | undefined {
      const given = screen.handed?.[name]?.toString()
      if (given) note(name).write(given)
      return given ?? note<string>(name).read()
    },
    path: screen.path,
    /** Tells two visits to the same address apart; a reload is the same visit. */
    visit: screen.key,
    /** The address with the values that identify the screen. */
    place: `${screen.path}?${new URLSearchParams(Object.entries(screen.params).sort())}`,
    onShow: (hook: () => void) => void screen.shows.add(hook),
    onHide: (hook: () => void) => void screen.hides.add(hook),
    /** Once, for every way of leaving. Requests that start here still go out. */
    onUnload: (hook: () => void) => onBeforeUnmount(hook),
    /** For what saves on closing: a hidden app may never come back. It runs often, so send only what has changed. */
    onLeave(hook: () => void) {
      screen.hides.add(hook)
      onBeforeUnmount(() => screen.visible && screen.hides.delete(hook) && hook())
    },
    /** Reads the screen's records anew, also while it is covered. */
    onRefresh: (load: () => Promise<unknown>) => void screen.loads.add(load),
    /** Whoever leaves is asked first while this says so. It may name what would be lost, if that isn't what was typed. */
    asksWhile: (isUnsaved: () => boolean | string) => void screen.unsaved.add(isUnsaved),
    isSaving: screen.isSaving,
    /** The screen's form has been saved, and the screen is about to go. */
    onSaved: (hook: () => void) => void screen.saves.add(hook),
    tellSaved: () => screen.saves.forEach((hook) => hook()),
    /** Tells the screen that opened this one. */
    tellOpener: (event: string, data?: unknown) => (screen.listeners[event] as ((data: unknown) => void) | undefined)?.(data),
    isOnTop: () => screen.visible,
    /**
     * Ends this screen, and no other: whoever has left it meanwhile stays where he is. If it is covered by then, it goes as soon
     * as it is shown again.
     */
    goBack(afterMs = 0) {
      screen.isOver.value = true
      return afterMs ? void setTimeout(leave, afterMs) : leave()
    },
  }
}
