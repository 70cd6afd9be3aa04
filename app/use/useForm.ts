import { commaList } from '@model/commaList'
import { type Editable, editOf, saveOf } from '@model/edit'
import { formulaOf, isSame } from '@model/reckoned'
import { watch } from 'vue'
import type { Values } from '@/shell/handOver'
import { named } from '@/utils/requestNames'

export const copyOf = <T>(value: T): T => JSON.parse(JSON.stringify(value))

/** What a form saves that has no `useForm`: `sent` is what the server wants of it. Its new record gets a name, as below. */
export const bodyOf = <B extends object>(form: object, kind: Editable, before: { id?: number | string } | undefined, sent: B) =>
  saveOf(kind, before, before?.id ? sent : { ...sent, requestId: named(form).requestId })

interface Options<F, W> {
  /** The stored record that the form was filled from; none for a new one. */
  record?: { id?: number }
  /** The form as it was filled from that record, where it stands here with what was typed before a reload. */
  opened?: F
  /** What the server wants otherwise than the form holds it. */
  written?: (form: F) => W
}

/**
 * What a form knows of its record, on a screen or in a sheet: what stood there before, what the user has changed, and
 * what follows from that (the kind's `reckoned` fields show it until he gives it himself).
 *
 *     const form = reactive({ name: shift?.name ?? '', hours: String(shift?.hours || '') })
 *     const { body } = useForm(workShift, form, { record: shift })
 *     save({ send: () => $api.updateWorkShift(body()) })
 */
export function useForm<F extends object, W extends object = object>(
  kind: Editable,
  form: F,
  { record, opened = form, written = () => ({}) as W }: Options<F, W> = {},
) {
  const { fields } = kind
  const values = form as Values
  /** What only the form has stays in it, unless it is `written`. */
  const said = (form: F, more?: object) =>
    ({ ...Object.fromEntries(Object.entries(form).filter(([name]) => name in fields)), ...written(form), ...more }) as Values
  let [shown, stored] = [copyOf(opened), record as Values | undefined]
  /** What the form proposes by itself: nothing that the user could lose, and nothing that may replace another device's value. */
  let offered: Partial<F> = {}
  /** The form's fields that the user has changed since it was loaded or last saved. */
  const changes = () =>
    Object.fromEntries(
      Object.entries(form).filter(
        ([name, value]) => ![shown, offered].some((known) => name in known && isSame(fields[name], value, (known as Values)[name])),
      ),
    ) as Partial<F>

  // A reckoned field follows its formula while it says the same, or nothing; what the user gave before stays his.
  for (const name of Object.keys(kind.reckoned ?? {}).filter((name) => name in form))
    watch(
      () => formulaOf(kind, name, { ...stored, ...said(form) }),
      (value, before) => {
        const isGiven = commaList(stored?.given as string).includes(name) && isSame(fields[name], values[name], stored![name])
        if (value === undefined || isGiven || (values[name] && !isSame(fields[name], values[name], before))) return
        values[name] = typeof values[name] === 'string' ? String(value ?? '') : value
      },
      { flush: 'sync' },
    )

  return {
    /** The form is filled anew, from this record. */
    begin(from: object | undefined, fill: () => void) {
      stored = from as Values | undefined
      fill()
      ;[shown, offered] = [copyOf(form), {}]
    },
    /** For what the form proposes, at once or after a late reply, and for the tabs that it shows. What the user has typed stays. */
    offer(values: Partial<F>) {
      const typed = changes()
      const free = Object.fromEntries(Object.entries(values).filter(([name]) => !(name in typed)))
      Object.assign(form, free)
      Object.assign(offered, copyOf(free))
    },
    offered: () => offered,
    /** The form as it was loaded or last saved. */
    loaded: () => copyOf(shown),
    /** The server has these values now. */
    markSaved: (sent: Partial<F> = form) => void Object.assign(shown, copyOf(sent)),
    changes,
    /**
     * What to save: a new record whole, of a stored one only what the user has changed. The new one gets a name, which stays in
     * the form and is kept with it: should the reply get lost, the next save means the same record, also once it was corrected.
     */
    body(more?: object) {
      const typed = changes()
      const isOffered = (name: string) => name in form && !(name in typed)
      const sent = stored?.id
        ? { id: stored.id, ...editOf(kind, { ...stored, ...said(shown) }, said(form, more), isOffered) }
        : { ...said(form, more), requestId: named(form).requestId }
      return sent as Partial<F & W> & { id?: number }
    },
  }
}
