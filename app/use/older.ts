import { saveOf } from '@model/older'
import type { Editable } from '@model/edit'
import { nameOf } from '@/utils/requestNames'
import { useKept } from './useKept'

/* Goes once no editor needs it any more. */
export { saveOf }
export const bodyOf = <B extends object>(form: object, kind: Editable, before: { id?: number | string } | undefined, sent: B) =>
  saveOf(kind, before, before?.id ? sent : { ...sent, ...nameOf(form) })
export const keptOverReload = <F extends object>(form: F, isUnsaved?: (form: F) => boolean): F => useKept(form, { asks: !!isUnsaved })
export const named = <F extends object>(form: F) => ({ ...form, ...nameOf(form) })
