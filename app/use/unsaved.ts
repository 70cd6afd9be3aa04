import { toRaw } from 'vue'

const known = new WeakMap<object, () => boolean>()

/** A sheet that is given the form asks this before it closes: what a reload has brought back is typed, too. */
export const tellUnsaved = (form: object, isUnsaved: () => boolean) => void known.set(toRaw(form), isUnsaved)
export const unsavedIn = (form: unknown) => (form && typeof form === 'object' ? known.get(toRaw(form)) : undefined)
