import type { InjectionKey } from 'vue'

/** Closes the sheet as the back key does. The user is asked first if something was typed or is being saved. */
export const leaveKey: InjectionKey<() => unknown> = Symbol('leave')
