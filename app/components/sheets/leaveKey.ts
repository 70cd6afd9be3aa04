import type { InjectionKey } from 'vue'

/** Closes the sheet as the back key does: what was typed, or is being saved, is asked about first. */
export const leaveKey: InjectionKey<() => unknown> = Symbol('leave')
