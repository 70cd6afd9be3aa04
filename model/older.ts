import { type Editable, isSame } from './edit'
import type { Stored } from './fields'

/* Goes once no editor needs it any more. */
type Values = Record<string, unknown>
export const saveOf = <F extends object>(kind: Editable, before: { id?: number | string } | undefined, form: F) =>
  (before?.id
    ? { id: before.id, revision: (before as Values).revision, ...editOf(kind, before as Values, form as Values) }
    : form) as Partial<F> & { id?: number | string }
export const editOf = (kind: Editable, before: Values, now: Values): Values =>
  Object.fromEntries(Object.entries(now).filter(([name, value]) => !isSame(kind.fields[name], value, before[name])))
export const editedFields = (kind: Editable, values: Values, _own?: unknown): Record<string, Stored> =>
  Object.fromEntries(
    Object.entries(kind.fields).flatMap(([name, field]) => (values[name] === undefined ? [] : [[name, field.read(values[name])]])),
  )
