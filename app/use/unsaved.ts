import { toRaw } from 'vue'

const known = new WeakMap<object, () => boolean>()

/** A sheet that gets this form asks this before it closes, because what a reload has restored counts as typed, too. */
export const tellUnsaved = (form: object, isUnsaved: () => boolean) => void known.set(toRaw(form), isUnsaved)
export const unsavedIn = (form: unknown) => (form && typeof form === 'object' ? known.get(toRaw(form)) : undefined)
