import { toRaw } from 'vue'

const known = new WeakMap<object, () => boolean>()

/**
 * Registers how to find out whether a form has unsaved changes. A sheet with this form asks that before it closes, because what
 * was restored after a reload is unsaved, too.
 */
export const registerUnsaved = (form: object, isUnsaved: () => boolean) => void known.set(toRaw(form), isUnsaved)
export const unsavedIn = (form: unknown) => (form && typeof form === 'object' ? known.get(toRaw(form)) : undefined)
